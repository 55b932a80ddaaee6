-- Displays a notice from the server's operators for `IntValue` seconds. Then the next one is shown.

local isRead = false
local longest = 48   -- letters that fit into the line
local passage = 0    -- seconds that a longer text takes to run through it

function Start()
  -- The server chooses the layout of this notice. If the layout has no "Body" for the text, add the standard banner.
  local banner = gameObject:Find("Body") and gameObject or PopupManager.getSlotWithParent("NoticeBanner", transform)
  if #StringValue2 <= longest then
    banner:Find("Body/Text"):GetComponent("Label").text = StringValue2
    return
  end
  local ticker = banner:Find("Body/View/Ticker")
  ticker:GetComponent("Label").text = StringValue2
  ticker:SetActive(true)
  passage = 6 + #StringValue2 * 0.15
end

function Update()
  if isRead then
    VLLuaUtil.DestroyLuaObject(gameObject)
    return 0
  end
  isRead = true
  local seconds = tonumber(IntValue)
  return math.max(seconds > 0 and seconds or 8, passage)
end
