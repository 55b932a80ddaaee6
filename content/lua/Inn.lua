-- Lets the player sleep at the inn. The server then ends the session, or returns the reason why no time has passed.

local function sleep(wakeAt)
  DataManager:SendLuaCall("inn.sleep", json.serialize({wakeAt}), "Answer")
end

function SleepADay() sleep(60) end
function SleepUntilBoss() sleep(15) end

function Answer(answer)
  if not answer or not VLLuaUtil.CheckLuaObjectLive2(gameObject) then return end
  local refusal = json.parse(answer).refusal
  if refusal then ObjectLinker:GetGameObject("Words"):GetComponent("Label").text = refusal end
end
