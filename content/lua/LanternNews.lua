-- Shows the town's news, one item at a time.

local news = {number = 0}

local function show(name, text)
  ObjectLinker:GetGameObject(name):GetComponent("Label").text = text
end

function Start() Next() end

function Next()
  DataManager:SendLuaCall("news.next", json.serialize({news.number}), "Show")
end

function Show(answer)
  if not answer or not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end   -- the popup may be closed by now
  news = json.parse(answer)
  news.at = os.time() - news.age   -- the world's clock may be ahead of this one
  show("Title", news.title)
  show("Text", news.text)
  Update()
end

-- Updates the age of the news item, such as "3분 전" (3 minutes ago), while it is displayed.
function Update()
  if news.at then
    local minutes = math.floor((os.time() - news.at) / 60)
    show("Age", minutes < 1 and "방금" or minutes < 60 and minutes .. "분 전" or minutes < 1440 and math.floor(minutes / 60) .. "시간 전" or math.floor(minutes / 1440) .. "일 전")
  end
  return 10
end
