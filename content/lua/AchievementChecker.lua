-- Leads the player to where a goal is reached: the column ACTION_TYPE of the achievements names one of these ways.
-- A goal without one says once more what it asks for. One whose content is still locked says what opens it.

local ways = {
  DUNGEON = {content = "MAIN_RAID", screen = "UI_Raid", group = "MODE_LIST", tab = "DUNGEON_NORMAL"},
  RAID = {content = "MAIN_RAID", screen = "UI_Raid", group = "MODE_LIST", tab = "RAID_NORMAL"},
  HERO = {screen = "UI_Hero"},
  EQUIP = {screen = "UI_Hero_Equip"},
  MAKE = {content = "MAIN_FORGE", screen = "UI_Make"},
  COMPOSE = {content = "MAIN_COMPOSE", screen = "UI_Compose"},
  COLLECTION = {content = "MAIN_COLLECT", screen = "UI_Collection"},
  STORE = {content = "MAIN_STORE", screen = "UI_Store"},
  TRADE = {content = "MAIN_TRADE", screen = "UI_Trade"},
  GUILD = {content = "MAIN_GUILD", screen = "UI_GUILD"},
}

-- to the monster that the goal names, else to the first one that the player knows
local function toMonster(achievement)
  local monster = MainDataProvider.getAchievementProvider():GetMonster(achievement)
    or MainDataProvider.getStageMonsterProvider():getMobByMobIdx(2001)
  MainDataProvider.getStageMonsterProvider():MobTraceHelper(monster)
end

local function isLocked(content)
  local condition = content and MainDataProvider.getDisplayConditionProvider():getInfo(content, 0)
  if not condition or condition.IS_OPEN == true then return false end
  PopupManager.ToastAlert(condition.LOCKED_STRING_DP)
  return true
end

local special = {
  MOB = toMonster,
  FIELDBOSS = toMonster,
  EVENT = function()
    if not isLocked("MAIN_EVENT") then PopupManager.showPopup("EventPopup", false, false) end
  end,
  -- a tab of the screen on which the goals stand
  QUEST = function() VLTabManager.changeTabMenu("QUEST", "Quest") end,
  -- the people who take presents stand on a page of the hero's card
  GIFT = function() VLLuaUtil.Send(PopupManager.showPopup("MyDetailPopup", false, false), "ShowNeighbours") end,
}

function Check(achievement)
  if special[achievement.ACTION_TYPE or ""] then return special[achievement.ACTION_TYPE](achievement) end
  local way = ways[achievement.ACTION_TYPE or ""]
  if not way then
    PopupManager.ToastAlert(achievement.SUB_TITLE or "")
    return
  end
  if isLocked(way.content) then return end
  if way.tab then VLTabManager.setTabMenu(way.group, way.tab) end
  VLLuaUtil.OpenScreen(way.screen)
end
