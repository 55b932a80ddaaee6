-- A notice from those who run the world: stays for so many seconds (IntValue), then makes room for the next.

local isRead = false

function Start()
  -- The server may name no slot: then the script stands on a bare one, and brings the banner itself.
  local banner = gameObject:Find("Body") and gameObject or PopupManager.getSlotWithParent("NoticeBanner", transform)
  banner:Find("Body/Text"):GetComponent("Label").text = StringValue2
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
