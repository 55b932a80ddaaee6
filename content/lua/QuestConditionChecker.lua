-- Leads the player to what a quest step of the kind "ALL" asks for. "This" is the quest's slot; it changes with each call.

local modes = {DUNGEON = true, HERO_DUNGEON = true, RAID = true, HERO_RAID = true}
local hunts = {MOB = true, MOB_CATEGORY = true, ITEM = true}

function Check(condition)
  if modes[condition.CHECK_TYPE or ""] then
    This:SetMode(condition)
    This:LoadScene("UI_Raid")
  elseif hunts[(condition.CONDITION_TYPE or ""):upper()] then
    This:chaseQuestTarget()
  else
    This:directMoveToStage()
  end
end
