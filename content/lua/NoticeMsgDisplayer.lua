-- A notice from those who run the world: stays for so many seconds (IntValue), then makes room for the next.

local isRead = false

function Start()
  ObjectLinker:GetGameObject("Text"):GetComponent("Label").text = StringValue2
end

function Update()
  if isRead then
    VLLuaUtil.DestroyLuaObject(gameObject)
    return 0
  end
  isRead = true
  local seconds = tonumber(IntValue)
  return seconds > 0 and seconds or 8
end
