-- Leads the player to where a goal is reached: the column ACTION_TYPE of the achievements names one of these ways.
-- A goal without one says once more what it asks for.

local ways = {
  DUNGEON = {screen = "UI_Raid", group = "MODE_LIST", tab = "DUNGEON_NORMAL"},
  RAID = {screen = "UI_Raid", group = "MODE_LIST", tab = "RAID_NORMAL"},
  HERO = {screen = "UI_Hero"},
  EQUIP = {screen = "UI_Hero_Equip"},
  MAKE = {screen = "UI_Make"},
  COMPOSE = {screen = "UI_Compose"},
  QUEST = {screen = "UI_Quest"},
  COLLECTION = {screen = "UI_Collection"},
  STORE = {screen = "UI_Store"},
  TRADE = {screen = "UI_Trade"},
  GUILD = {screen = "UI_GUILD"},
}

-- to the monster that the goal names, else to the first one that the player knows
local function toMonster(achievement)
  local monster = MainDataProvider.getAchievementProvider():GetMonster(achievement)
    or MainDataProvider.getStageMonsterProvider():getMobByMobIdx(2001)
  MainDataProvider.getStageMonsterProvider():MobTraceHelper(monster)
end

local special = {
  MOB = toMonster,
  FIELDBOSS = toMonster,
  EVENT = function() PopupManager.showPopup("EventPopup", false, false) end,
}

function Check(achievement)
  if special[achievement.ACTION_TYPE or ""] then return special[achievement.ACTION_TYPE](achievement) end
  local way = ways[achievement.ACTION_TYPE or ""]
  if not way then
    PopupManager.ToastAlert(achievement.SUB_TITLE or "")
    return
  end
  if way.tab then VLTabManager.setTabMenu(way.group, way.tab) end
  VLLuaUtil.OpenScreen(way.screen)
end
