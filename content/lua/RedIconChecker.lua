-- Decides which red dots are visible. A red dot means that something is waiting for the player there. CheckType in the
-- dot's layout selects the rule; without a rule, the dot stays hidden. `This` is the dot being checked.

local function hasCount(name) return CountChecker.getCount(name) > 0 end

local function isOpen(content)
  local conditions = MainDataProvider.getDisplayConditionProvider()
  return conditions and conditions:getDisplayConditionResult(content, 0)
end

-- Without data tables, nothing counts as locked.
local function isLocked(content)
  local conditions = MainDataProvider.getDisplayConditionProvider()
  return conditions and not conditions:getDisplayConditionResult(content, 0)
end

-- Compares with `== true`, because reading a missing member returns a function, which would also count as true.

local function canPlay(tab)
  if not isOpen("MAIN_RAID") then return false end
  for _, mode in ipairs(MainDataManager.getMatchDataManager():getAvailModes(tab)) do
    if mode.IS_OPEN == true and mode.HAVE_TRY_COUNT == true then return true end
  end
  return false
end

local function canFight(kind, rank)
  if not isOpen("MAIN_PVP") then return false end
  local pvp = MainDataProvider.getPvpProvider():getInfoByType(kind)
  return pvp and pvp.HAVE_TRY_COUNT == true or rank and rank.HAVE_REWARD == true
end

local function hasFreeSummon(market)
  local markets = MainDataProvider.getMarketProvider()
  local shop = markets and markets:getMarketInfo(market)
  local product = shop and MainDataProvider.getProductProvider():getFreeProductByMarketIdx(shop.MARKET_IDX)
  local condition = product and MainDataProvider.getDisplayConditionProvider():getInfo("SUMMON_FREE", product.PRODUCT_IDX)
  if not condition or condition.IS_OPEN ~= true then return false end
  local used = MainDataManager.getTryCountDataManager():GetInfo(product.TRY_CNT_IDX)
  local allowed = MainDataProvider.getTryCountProvider():getInfo(product.TRY_CNT_IDX)
  return not used or allowed and used.CNT < allowed.CNT
end

local rules = {}

local function any(...)
  local names = {...}
  return function()
    for _, name in ipairs(names) do
      if rules[name]() then return true end
    end
  end
end

rules.MISSIOIN = function() return not isLocked("ACHIEVEMENT") and hasCount("MISSION_CNT") end
rules.GUILD_ACHV = function() return hasCount("GUILD_ACHV_CNT") end
rules.ACHIEVEMENT = function()
  if isLocked("ACHIEVEMENT") then return false end
  if hasCount("ACHIEVE_CNT") then return true end
  if not isOpen("ACHIEVEMENT") then return false end
  local me = MainDataManager.getUserInfoDataManager():getUserInfo()
  return me and me.IS_ACHIEVE_LEVEL_UP == true
end
rules.QUEST_MENU = any("ACHIEVEMENT", "MISSIOIN")

for _, tab in ipairs({"DUNGEON_NORMAL", "DUNGEON_HARD", "RAID_NORMAL", "RAID_HARD"}) do
  rules[tab] = function() return canPlay(tab) end
end
rules.RAID = any("DUNGEON_NORMAL", "DUNGEON_HARD", "RAID_NORMAL", "RAID_HARD")

rules.ARENA = function() return canFight("ARENA", MainDataManager.getPvpDataManager():getUserArenaRank()) end
rules.FIELD = function() return canFight("FIELD", MainDataManager.getPvpDataManager():getUserFieldRank()) end
rules.GUILDWAR = function() return canFight("GUILD_WAR", MainDataManager.getGuildDataManager():getUserGuildRank()) end
rules.ARENA_ALL = any("ARENA", "FIELD", "GUILDWAR")

-- Whether there is an unclaimed reward from the last league. It expires after a week.
local function hasLeagueReward(rank) return isOpen("MAIN_PVP") and rank and rank.HAVE_REWARD == true end

rules.ARENA_REWARD = function() return hasLeagueReward(MainDataManager.getPvpDataManager():getUserArenaRank()) end
rules.FIELD_REWARD = function() return hasLeagueReward(MainDataManager.getPvpDataManager():getUserFieldRank()) end
rules.WAR_REWARD = function() return hasLeagueReward(MainDataManager.getGuildDataManager():getUserGuildRank()) end
rules.LEAGUE_REWARD = any("ARENA_REWARD", "FIELD_REWARD", "WAR_REWARD")

rules.FREE_SUMMON_WEAPON = function() return hasFreeSummon("SUMMON_WEAPON") end
rules.FREE_SUMMON_ARMOR = function() return hasFreeSummon("SUMMON_ARMOR") end
rules.FREE_SUMMON = any("FREE_SUMMON_WEAPON", "FREE_SUMMON_ARMOR")

local function items() return MainDataManager.getItemDataManager() end

-- Whether the player has bought items on the market that he hasn't collected yet.
rules.TRADE_BUY = function() return items().purchaseCnt > 0 end

for _, tab in ipairs({"WEAPON", "ARMOR", "ACCESSORY", "MATERIAL", "CRYSTAL", "RUNE", "SKIN", "PET", "RIDE"}) do
  rules[tab] = function() return items():haveNewItemByTabType(tab) end
end
for _, kind in ipairs({"RUNE_ATTACK", "RUNE_DEFENCE"}) do
  rules[kind] = function() return items():haveNewItemByItemType(kind) end
end
for _, bag in ipairs({"EQUIP", "COLLECTION"}) do
  rules[bag] = function() return items():haveNewItemByBigTabType(bag) end
end
rules.CRYSTAL_RUNE = any("CRYSTAL", "RUNE")
rules.BAG = any("EQUIP", "COLLECTION")
rules.BETTER_GEAR = function() return not items():isEquipedBestItem() end

rules.VIP_REWARD = function() return MainDataManager.getUserInfoDataManager():CheckVipReward() end
rules.STORE_GIFT = function() return isOpen("MAIN_STORE") and (rules.FREE_SUMMON() or rules.VIP_REWARD()) end

rules.CODEX_THINGS = function() return isOpen("SKIN_COLLECTION") and hasCount("COLLECTION_C_CNT") end
rules.CODEX_REGIONS = function() return isOpen("MAIN_COLLECT") and hasCount("COLLECTION_F_CNT") end
rules.CODEX = any("CODEX_THINGS", "CODEX_REGIONS")

for _, event in ipairs({"ATTEND_28", "LVUP_PKG", "FLATRATE_1"}) do
  rules[event] = function() return hasCount(event .. "_CNT") end
end
rules.EVENT = function() return isOpen("MAIN_EVENT") and hasCount("EVENT_CNT") end

rules.MAIL = function() return hasCount("POST_CNT") end
rules.FRIEND_REQUEST = function() return hasCount("FRIEND_REQUESTED_CNT") end

local function guilds() return isOpen("MAIN_GUILD") and MainDataManager.getGuildDataManager() end

rules.GUILD_REQUEST = function()
  local own = guilds()
  return own and own:checkGuildInviteInfo() == true
end
-- Yesterday's reward waits only for those who attended yesterday, and only if enough members did.
rules.GUILD_ATTEND = function()
  local own = guilds()
  return own and (own:isAttendancable() == true or own:isAttReceivable() == true
    and own:getCurAttInfo().PAST_ATT == "Y" and own:getUserGuild().RECEIVE_GUILD_ATT_REWARD ~= nil)
end
rules.GUILD_SKILL = function()
  local own = guilds()
  return own and own:checkSkillUpgrade() == true
end
rules.GUILD_TREE = function()
  local own = guilds()
  return own and own:isTreeReceivable() == true
end
rules.GUILD = any("GUILD_REQUEST", "GUILD_ATTEND", "GUILD_TREE")

-- Whether the gift of the book for newcomers is still waiting.
rules.GUIDE_GIFT = function()
  local guides = MainDataProvider.getGameGuideProvider()
  local book = guides and guides:getInfoByKey("FIRST_STEPS")
  return book and book.HAVE_TRY_COUNT == true
end

-- Whether the player can buy back rewards missed yesterday.
rules.RETRIEVE = function() return isOpen("MAIN_RETRIEVE") and MainDataManager.getDungeonDataManager():CheckRetrieve() == true end

-- The dot on the menu button. Visible if any entry of the menu but the growth page has a dot.
rules.MENU = any("QUEST_MENU", "CODEX", "EVENT", "BAG", "MAIL", "FRIEND_REQUEST", "GUILD", "STORE_GIFT", "TRADE_BUY", "RETRIEVE",
  "LEAGUE_REWARD")

function Check(checkType)
  local rule = rules[checkType]
  This:ShowDotLayer(rule ~= nil and rule() == true)
end
