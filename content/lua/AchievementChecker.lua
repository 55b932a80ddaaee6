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

function Check(achievement)
  local way = ways[achievement.ACTION_TYPE or ""]
  if not way then
    PopupManager.ToastAlert(achievement.SUB_TITLE or "")
    return
  end
  if way.tab then VLTabManager.setTabMenu(way.group, way.tab) end
  VLLuaUtil.OpenScreen(way.screen)
end
