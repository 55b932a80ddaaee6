-- Decides where a red dot shows. Layouts ask with a check type; "This" is the dot that asks. It is hidden before.

-- Types that only look at counters: the dot shows while one of them is above 0.
local counters = {
  ACHIEVEMENT = { "ACHIEVE_CNT" },
  MISSIOIN = { "MISSION_CNT" },
  QUEST_MENU = { "ACHIEVE_CNT", "MISSION_CNT" },
  GUILD_ACHV = { "GUILD_ACHV_CNT" },
}

function Check(type)
  for _, name in ipairs(counters[type] or {}) do
    if CountChecker.getCount(name) > 0 then
      This:ShowDotLayer(true)
      return
    end
  end
end
