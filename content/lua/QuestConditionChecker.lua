-- Leads the player to what a quest step of the kind "ALL" asks for. "This" is the quest's slot; it changes with each call.

local modes = {DUNGEON = true, HERO_DUNGEON = true, RAID = true, HERO_RAID = true}
local hunts = {MOB = true, MOB_CATEGORY = true, ITEM = true}

-- What is done on a screen.
local screens = {
  EQUIPPED = "UI_Hero_Equip",
  FORGED = "UI_Make",
}

-- What is done with an NPC: the step's PROCESS_TARGET_IDX.
local visits = {GAVE_GIFTS = true, SUB_QUEST_HAVE = true}

-- Rides, pets and skins lie on a page of their own.
local function turnTo(itemIdx)
  local item = MainDataProvider.getItemProvider():getInfo(itemIdx)
  if item and (item.ITEM_TYPE == "RIDE" or item.ITEM_TYPE == "PET") then
    VLTabManager.setTabMenu("HERO", "COLLECTION")
    VLTabManager.setTabMenu("COLLECTION_INVEN", item.ITEM_TYPE)
  else
    VLTabManager.setTabMenu("HERO", "EQUIP")
  end
end

local function isChallenge(stageIdx)
  local stage = MainDataProvider.getStageProvider():getInfo(stageIdx)
  return stage and stage.IS_CHALLENGE_STAGE == "Y"
end

function Check(condition)
  local kind = (condition.CONDITION_TYPE or ""):upper()
  if modes[condition.CHECK_TYPE or ""] then
    This:SetMode(condition)
    This:LoadScene("UI_Raid")
  elseif kind == "STAGE" and isChallenge(condition.CONDITION_IDX) then
    MainDataManager.getAreaNpcDataManager():MoveToChallenge(MainDataProvider.getStageProvider():getInfo(condition.CONDITION_IDX))
  elseif hunts[kind] then
    This:chaseQuestTarget()
  elseif screens[kind] then
    if kind == "EQUIPPED" then turnTo(condition.CONDITION_IDX) end
    This:LoadScene(screens[kind])
  elseif visits[kind] then
    This:findNpc()
  else
    This:directMoveToStage()
  end
end
