-- The screen on which the player exchanges items for rewards. The server checks whether he has the required items.

local offers = {}
local asked = 0

local function part(name) return ObjectLinker:GetGameObject(name) end

function OnEnable() Ask() end

function Ask() DataManager:SendLuaCall("user.get_user_change_event", json.serialize({"ITEM_CHANGE"}), "Show") end

local function bind(slot, line)
  slot:SetActive(line ~= nil)
  if line then slot:GetComponent("DataMapper"):setDataJson(json.serialize(line)) end
end

function Show(answer)
  if not answer or not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end
  offers = json.parse(answer)
  Update()
end

-- Also runs each second, because the hero may be hunting for what is still missing.
function Update()
  for number = 1, 3 do
    local card, offer = part("Cards"):Find("Card" .. number), offers[number]
    card:SetActive(offer ~= nil)
    if offer then
      local costs, rewards = {}, {}
      for _, line in ipairs(offer.REWARDS) do table.insert(line.GOAL == 0 and costs or rewards, line) end
      card:Find("Name"):GetComponent("Label").text = offer.EVENT_INFO.EVENT_NAME
      bind(card:Find("Reward"), rewards[1])
      bind(card:Find("Costs/Cost1"), costs[1])
      bind(card:Find("Costs/Cost2"), costs[2])
      card:Find("Costs"):GetComponent("UIGrid"):RepositionForExecute()
      local left = offer.EVENT_INFO.MAX_VALUE - offer.USER_EVENT.RECEIVE_GOAL
      card:Find("Left"):GetComponent("Label").text = left > 0 and "앞으로 " .. left .. "번 바꿀 수 있습니다." or "모두 바꿨습니다."
      local hasAll = left > 0
      for _, slot in ipairs({"Costs/Cost1", "Costs/Cost2"}) do
        local mapper = card:Find(slot):GetComponent("DataMapper")
        if card:Find(slot).ActiveSelf and mapper.data.IS_MAKABLE ~= true then hasAll = false end
      end
      card:Find("Go"):SetActive(hasAll)
      card:Find("Lack"):SetActive(left > 0 and not hasAll)
    end
  end
end

local function change(number)
  if offers[number] then
    asked = offers[number].EVENT_INFO.EVENT_SEQ
    DataManager:SendLuaCall("user.receive_item_change_event", json.serialize({offers[number].EVENT_INFO.EVENT_SEQ}), "Changed")
  end
end

function Change1() change(1) end
function Change2() change(2) end
function Change3() change(3) end

function Changed(answer)
  if answer then
    MainDataManager.getItemDataManager():updateUserEventItemChange(asked)
    PopupManager.ToastAlert("바꿨습니다. 자리가 없으면 우편으로 옵니다.")
    MainDataManager.getUserInfoDataManager():ResultItemChangeEvent()
  else
    PopupManager.ToastAlert("바꾸지 못했습니다. 잠시 뒤에 다시 해 주세요.")
  end
  Ask()
end
