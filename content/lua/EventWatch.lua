-- Regularly asks the server whether an event has a reward for the player. Updates the red dots of the menu and of the
-- event window's tabs.

function Ask() DataManager:SendLuaCall("user.get_all_access_event_info", json.serialize({""}), "Show") end

function Show(answer)
  if not answer or not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end
  local events = json.parse(answer)
  local waiting = 0
  for _, event in ipairs({"ATTEND_28", "ITEM_CHANGE", "LVUP_PKG", "FLATRATE_1"}) do
    local count = events[event .. "_REWARD"] == "Y" and 1 or 0
    CountChecker.setCount(event .. "_CNT", count)
    waiting = waiting + count
  end
  CountChecker.setCount("EVENT_CNT", waiting)
  gameObject:GetComponent("VLDotChecker"):CheckDotLua()
  MainDataManager.Fire("EVENTS_COUNTED")
end

function Update()
  Ask()
  return 300
end
