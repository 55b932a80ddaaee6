-- Leads the player to the goal of a quest step of the type "ALL". `This` is the quest's slot in the list; it can be a
-- different one in each call.

local modes = {DUNGEON = true, HERO_DUNGEON = true, RAID = true, HERO_RAID = true}
local hunts = {MOB = true, MOB_CATEGORY = true, ITEM = true}

-- The quest steps that the player completes on a screen or in a popup, with the tabs to select there.
local screens = {
  EQUIPPED = {screen = "UI_Hero_Equip"},
  FORGED = {screen = "UI_Make"},
  BREWED = {screen = "UI_Compose", COMPOSE = "CRYSTAL"},
  CRYSTAL_SET = {screen = "UI_Hero_Equip", HERO = "EQUIP"},
  FILLED_CODEX_PAGE = {screen = "UI_Collection"},
  OFFERED = {screen = "UI_Trade", TRADE = "MY_ITEM", TRADE_BAG = "MATERIAL"},
  JOINED_GUILD = {screen = "UI_GUILD"},
  ATTENDED_GUILD = {screen = "UI_GUILD"},
  USED_GUILD_SKILL = {popup = "GuildSkillPopup"},
  BECAME_FRIENDS = {popup = "FriendsInfo", FRIENDS = "SEARCH"},
  DONATED_TO_GUILD = {screen = "UI_GUILD"},
  RETRIEVED = {popup = "RetrievePopup"},
  FOUNDED_GUILD = {screen = "UI_GUILD", GUILD = "MEMBERS", GUILD_FIND = "FOUND"},
  PVP_SCORED = {screen = "UI_PVP2", BATTLE_LIST = "ARENA"},
  SEAL_MADE = {screen = "UI_Hero_Seal"},
  STONE_LIT = {popup = "AwStonePopup"},
  CHANGED_SET = {screen = "UI_Hero_Equip", HERO = "EQUIP"},
  FORGED_TRANSMISSION = {screen = "UI_Make", SMELT = "TRANSMISSION"},
  FORGED_CHANGE = {screen = "UI_Make", SMELT = "CHANGE"},
  FORGED_MASTERPIECE = {screen = "UI_Make", SMELT = "MASTERPIECE"},
  FORGED_FUSION = {screen = "UI_Make", SMELT = "FUSION"},
  JOINED_PARTY = {popup = "FriendsInfo", FRIENDS = "PARTY", PARTY_PAGE = "REQUEST"},
}

-- The screen from which the player enters a stage that isn't on the map, by stage type.
local doors = {
  RVR = {screen = "UI_Conflict"},
  GUILD_WAR = {screen = "UI_PVP2", BATTLE_LIST = "GUILD_WAR"},
  GUILD_RVR = {screen = "UI_PVP2", BATTLE_LIST = "GUILD_RVR"},
  GUILD_SIEGE = {screen = "UI_GuildSiege"},
  CLASH_ROYAL = {screen = "UI_NPC_Function", NPC_FUNCTION = "CLASH_ROYAL"},
}

local function open(place)
  for group, tab in pairs(place) do
    if group ~= "screen" and group ~= "popup" then VLTabManager.setTabMenu(group, tab) end
  end
  if place.screen then This:LoadScene(place.screen) else PopupManager.showPopup(place.popup, false, false) end
end

-- Steps that are done at an NPC, who is given in PROCESS_TARGET_IDX.
local visits = {GAVE_GIFTS = true, SUB_QUEST_HAVE = true, ADMITTED = true, SLEPT = true, CARED_FOR_TREE = true}

-- Selects the tab for an item. Mounts, pets and skins have separate tabs.
local function turnTo(itemIdx)
  local item = MainDataProvider.getItemProvider():getInfo(itemIdx)
  if item and (item.ITEM_TYPE == "RIDE" or item.ITEM_TYPE == "PET") then
    VLTabManager.setTabMenu("HERO", "COLLECTION")
    VLTabManager.setTabMenu("COLLECTION_INVEN", item.ITEM_TYPE)
  elseif item and (item.ITEM_TYPE or ""):find("^SKIN") then
    VLTabManager.setTabMenu("HERO", "COLLECTION")
    VLTabManager.setTabMenu("COLLECTION_INVEN", "SKIN")
  else
    VLTabManager.setTabMenu("HERO", "EQUIP")
  end
end

local function isChallenge(stageIdx)
  local stage = MainDataProvider.getStageProvider():getInfo(stageIdx)
  return stage and stage.IS_CHALLENGE_STAGE == "Y"
end

local function doorOf(condition)
  if (condition.CONDITION_TYPE or ""):upper() ~= "ADMITTED" then return nil end
  local stage = MainDataProvider.getStageProvider():getInfo(condition.CONDITION_IDX)
  return stage and doors[stage.STAGE_TYPE]
end

-- Leads the player to his camp's leader on the battlefield. Elsewhere, opens the screen for going there.
local function askLeader()
  if MainDataManager.getAreaNpcDataManager().CURRENT_STAGE.STAGE_TYPE == "RVR" then
    local leader = MainDataManager.getUnitDataManager().MAIN_UNIT.CAMP_ID == 1001 and 3031 or 3032
    This:findNpc(leader, false, MainDataProvider.getNpcProvider():getInfo(leader))
  else
    open(doors.RVR)
  end
end

-- Whether the quest asks the player to care for the guild's tree, but he isn't in the guild's town.
local function isGuildAway(kind)
  return kind == "CARED_FOR_TREE" and MainDataManager.getAreaNpcDataManager().CURRENT_STAGE.STAGE_TYPE ~= "GUILD_TOWN"
end

-- Whether the quest asks for something that only members of a guild can do, but the player has left his.
local function isGuildGone(kind)
  return (kind == "USED_GUILD_SKILL" or kind == "CARED_FOR_TREE")
    and MainDataManager.getUserInfoDataManager():getUserInfo().GUILD_SEQ == 0
end

-- Whether the quest asks for a companion, but none of the player's friends is online.
local function areFriendsAway(kind)
  return kind == "JOINED_PARTY" and MainDataManager.getFriendDataManager():getOnlineFriendCnt() == 0
end

-- Makes the next screen open with the tab of the dungeon or raid that the quest requires.
local function turnToMode(condition)
  local isRaid = condition.CHECK_TYPE:find("RAID") ~= nil
  local mode
  if isRaid then
    mode = MainDataProvider.getRaidProvider():getStageRaidInfo(condition.CONDITION_IDX)
  else
    mode = MainDataProvider.getDungeonProvider():getStageDungeonInfo(condition.CONDITION_IDX)
  end
  if mode then VLTabManager.setTabMenu("MODE_LIST", (isRaid and "RAID_" or "DUNGEON_") .. mode.TYPE) end
end

-- Makes the codex open at a page on which a reward waits.
local function turnToReward()
  local quests = MainDataManager.getQuestDataManager()
  for _, page in ipairs(quests:getCollectionDoneList()) do
    quests:setSelectedAchieve(page.ACHIEVEMENT, "")
    return
  end
end

-- Returns the first unfinished condition of the step, which may have several.
local function firstOpen(condition)
  for _, wanted in ipairs(This.quest_info.CONDITIONS) do
    if not wanted.CHECK_CONDITION then return wanted end
  end
  return condition
end

function Check(condition)
  condition = firstOpen(condition)
  local kind = (condition.CONDITION_TYPE or ""):upper()
  -- Closes the popup in which the player may have completed the previous step.
  if PopupManager.isPopupOn() then PopupManager.close(true) end
  if modes[condition.CHECK_TYPE or ""] then
    This:SetMode(condition)
    turnToMode(condition)
    This:LoadScene("UI_Raid")
  elseif kind == "STAGE" and isChallenge(condition.CONDITION_IDX) then
    MainDataManager.getAreaNpcDataManager():MoveToChallenge(MainDataProvider.getStageProvider():getInfo(condition.CONDITION_IDX))
  elseif hunts[kind] then
    This:chaseQuestTarget()
  elseif isGuildGone(kind) then
    open(screens.JOINED_GUILD)
  elseif screens[kind] then
    if kind == "EQUIPPED" then turnTo(condition.CONDITION_IDX) end
    if kind == "FILLED_CODEX_PAGE" then turnToReward() end
    local needsFriend = areFriendsAway(kind)
    if needsFriend then kind = "BECAME_FRIENDS" end
    -- For the task to make a friend, opens the received friend requests or, if there are none, the search for players.
    if kind == "BECAME_FRIENDS" then
      screens[kind].FRIENDS = CountChecker.getCount("FRIEND_REQUESTED_CNT") > 0 and "REQUESTED" or "SEARCH"
    end
    open(screens[kind])
    if needsFriend then PopupManager.ToastAlert("접속 중인 친구가 없습니다. 새 친구를 사귀어 보세요.") end
  elseif doorOf(condition) then
    open(doorOf(condition))
  elseif kind == "DAILY_QUEST_HAVE" then
    askLeader()
  elseif isGuildAway(kind) then
    This:EnterGuildTown()
  elseif visits[kind] then
    This:findNpc()
  else
    This:directMoveToStage()
  end
end
