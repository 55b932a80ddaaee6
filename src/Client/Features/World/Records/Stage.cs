using Larkfield;

namespace rk;

// What the client derives from a stage's data: whether the player can enter it, its game mode, and what happens on
// death.
public partial class Stage
{
    static AreaNpcDataManager? Place => MainDataManager.getAreaNpcDataManager();

    public bool IS_CURRENT_STAGE => Place?.CURRENT_STAGE?.STAGE_IDX == STAGE_IDX;

    /// <summary>Whether the player can travel to this stage now.</summary>
    public bool IS_CURRENT_STAGE_CHANGE_AVAIL
        => (STAGE_TYPE == "GUILD_TOWN" || FIELD_TYPE != "MMO" || DEFAULT_CHANNEL_COUNT != 0) && Gate?.IS_OPEN != false;

    // The display condition that unlocks the stage. The guild town is unlocked together with guilds.
    DisplayCondition? Gate => STAGE_TYPE == "GUILD_TOWN"
        ? MainDataProvider.getDisplayConditionProvider()?.getInfo("MAIN_GUILD", 0)
        : MainDataProvider.getDisplayConditionProvider()?.getInfo("MAP", STAGE_IDX);

    public bool IS_QUEST_ENABLE => false;
    public bool IS_MMO_ONLY => FIELD_TYPE is "MMO" or "LOBBY" && DEFAULT_CHANNEL_COUNT > 0;

    // --- Modes

    // The index by which the mode tables refer to this stage. A variant uses that of its base stage.
    int ModeKey => BASE_STAGE_IDX >= 1 ? BASE_STAGE_IDX : STAGE_IDX;

    public Pvp? PVP_INFO => MainDataProvider.getPvpProvider()?.getStagePvpInfo(ModeKey);
    public Dungeon? DUNGEON_INFO => MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(ModeKey);
    public Raid? RAID_INFO => MainDataProvider.getRaidProvider()?.getStageRaidInfo(ModeKey);
    public Challenge? CHALLENGE_INFO => MainDataProvider.getChallengeProvider()?.getInfoByStageIdx(ModeKey);

    public bool IS_PVP => MainDataProvider.getPvpProvider()?.getStagePvpInfo(STAGE_IDX) != null;
    public bool IS_RAID => RAID_INFO != null;
    public bool IS_DUNGEON => DUNGEON_INFO != null;

    public string IS_MODE_STAGE => HasMode(STAGE_IDX) || HasMode(ModeKey) ? "Y" : "N";
    public string IS_CHALLENGE_STAGE => HasChallenge(STAGE_IDX) || HasChallenge(ModeKey) ? "Y" : "N";
    public bool IS_QUEST_STAGE => IS_MODE_STAGE == "Y" || IS_CHALLENGE_STAGE == "Y";

    static bool HasMode(int stageIdx)
        => MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(stageIdx) != null
            || MainDataProvider.getRaidProvider()?.getStageRaidInfo(stageIdx) != null
            || MainDataProvider.getPvpProvider()?.getStagePvpInfo(stageIdx) != null;

    static bool HasChallenge(int stageIdx) => MainDataProvider.getChallengeProvider()?.hasChallengeStage(stageIdx) == true;

    /// <summary>Whether the HUD lists all heroes on the player's side in this stage, not only those of the
    /// party.</summary>
    public bool LISTS_CAMP => FIELD_TYPE == "ID" && MainDataManager.areaNpcMgr?.IsTotalRewardStage() != true;

    public bool HAVE_NEXT_FLOOR => MainDataProvider.getChallengeProvider() is { } challenges
        && challenges.getInfoByStageIdx(STAGE_IDX) is { } floor && challenges.getInfiniteNextFloor(floor.DP_ORDER) != null;

    public string MAX_UNIT => $"{MainDataProvider.getSettingProvider()?.getTeamTypeMaxUnit(TEAM_TYPE ?? "") ?? 3}";
    public string PARTY_GRID_TYPE => MainDataProvider.getStageProvider()?.GetPartyGridType(STAGE_TYPE) ?? "";

    public int MY_CAMP => MainDataManager.getMatchDataManager()?.GetMyCamp() ?? 0;
    public int OPP_CAMP => MainDataManager.getMatchDataManager()?.GetOppCamp() ?? 0;
    public string MY_CAMP_NAME => PvpProvider.GetCampName(MY_CAMP);
    public string OPP_CAMP_NAME => PvpProvider.GetCampName(OPP_CAMP);

    // --- Death

    /// <summary>Whether a dead hero can choose between a free and a paid revival.</summary>
    public bool HAS_BOTH_REBIRTH => ON_DEAD == "REBIRTH_FREE" && ON_DEAD_OPT == "REBIRTH_PAID";
    public bool IS_REBIRTH_PAID => OffersOnDeath("REBIRTH_PAID");
    public bool IS_RETRY => OffersOnDeath("RETRY") || OffersOnDeath("RETRY_ONLY");

    bool OffersOnDeath(string action) => ON_DEAD == action || ON_DEAD_OPT == action;

    // --- The world map

    public Area AREA_INFO
        => MainDataProvider.getAreaProvider()?.getAreaByStageIdx(LOCATION_IDX, STAGE_IDX, BASE_STAGE_IDX) ?? AreaProvider.EMPTY;

    /// <summary>The stage's index in the selected area's list of stages, or -1 if it isn't listed.</summary>
    public int ORDER => MainDataProvider.getAreaProvider()?.SELECTED_WORLD_AREA?.STAGE_IDX is { Length: > 0 } stages
        ? Array.IndexOf(stages.Split(','), $"{STAGE_IDX}") : 0;

    // --- The result of the last battle. Only the stage object in `CURRENT_STAGE` has it.

    /// <summary>Sets the result of the last battle: 1 for a win, -1 for a defeat, any other value for a draw.</summary>
    public int SET_CLEAR_INFO { set => clearInfo = value; }
    public string CLEAR_INFO => clearInfo switch { 1 => "WIN", -1 => "LOSE", _ => "DRAW" };
    public bool HAVE_STATISTICS => MainDataManager.getUserInfoDataManager()?.getDamageStatistics() is { Count: > 0 };
}
