-- Opens the screen where the player can work on an achievement. ACTION_TYPE in the achievement table selects the entry
-- in `ways`. Without an entry, shows the achievement's description; if the content is still locked, tells the player
-- how to unlock it.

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

-- Leads the player to the monster that the achievement requires. If it requires no particular one, leads to any that is
-- near.
local function toMonster(achievement)
  local monster = MainDataProvider.getAchievementProvider():GetMonster(achievement)
    or MainDataProvider.getStageMonsterProvider():GetAnyMonster()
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
  -- Quests are another tab of the same screen, so only switches the tab.
  QUEST = function() VLTabManager.changeTabMenu("QUEST", "Quest") end,
  -- The NPCs who accept gifts are listed on a page of the hero's details popup.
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
