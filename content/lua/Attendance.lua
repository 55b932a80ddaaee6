-- The attendance calendar. The server counts the days and stores which presents the player has taken.

local function part(name) return ObjectLinker:GetGameObject(name) end

function Ask() DataManager:SendLuaCall("user.get_event_reward_info", json.serialize({"ATTEND_28"}), "Show") end
function Take() DataManager:SendLuaCall("user.receive_event_reward", json.serialize({"ATTEND_28"}), "ShowTaken") end

function ShowTaken(answer)
  Show(answer)
  PopupManager.ToastAlert(answer and "오늘의 선물을 받았습니다." or "선물을 받지 못했습니다. 잠시 뒤에 다시 눌러 주세요.")
end

function Show(answer)
  if not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end   -- the popup may be closed by now
  if not answer then return end
  local event = json.parse(answer)
  local taken, days = event.USER_EVENT.RECEIVE_GOAL, event.USER_EVENT.INT_VALUE
  for _, reward in ipairs(event.REWARDS) do
    local day = part("Days"):Find("Day" .. reward.GOAL)
    day:GetComponent("DataMapper"):setDataJson(json.serialize(reward))
    day:Find("Stamp"):SetActive(reward.GOAL <= taken)
    day:Find("Today"):SetActive(reward.GOAL > taken and reward.GOAL <= days)
  end
  part("Count"):GetComponent("Label").text = days .. "일째 저녁"
  part("Take"):SetActive(taken < days)
  part("Taken"):SetActive(taken >= days)
end

-- Also asks again while the calendar is open, because a new day may begin.
function Update()
  Ask()
  return 60
end
