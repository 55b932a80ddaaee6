-- Asks the server now and then whether an event has something for the player, and lights the menu's dot.

function Ask() DataManager:SendLuaCall("user.get_all_access_event_info", json.serialize({""}), "Show") end

function Show(answer)
  if not answer or not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end
  local events = json.parse(answer)
  local waiting = 0
  for _, reward in ipairs({events.ATTEND_28_REWARD, events.ITEM_CHANGE_REWARD}) do
    if reward == "Y" then waiting = waiting + 1 end
  end
  CountChecker.setCount("EVENT_CNT", waiting)
  gameObject:GetComponent("VLDotChecker"):CheckDotLua()
end

function Update()
  Ask()
  return 300
end
