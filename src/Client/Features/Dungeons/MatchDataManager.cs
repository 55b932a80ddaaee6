namespace Larkfield;

/// <summary>Manages matchmaking. The server reports changes by push messages: MATCH_START adds a mode to the player's
/// match queue, MATCH_CANCEL removes it, MATCH_DONE reports a found match, and MATCH_CANCELED that this match was
/// cancelled.</summary>
public partial class MatchDataManager : DataManager
{
    public static rk.Mode EMPTY { get; } = new();

    // The game modes in the player's match queue, oldest first. The same mode can occur twice.
    readonly List<rk.Mode> waitings = [];

    // All dungeons and raids; null until first loaded.
    List<rk.Mode>? avails;

    rk.PartyInfo? matchedParty;
    rk.Mode? matchedMode;

    public event EventManager.VoidDelegate? onWaitingsUpdate, onMatchingDone, onOppPartyUpdate;

    public rk.PartyInfo? MATCHED_PARTY { get => matchedParty; set => matchedParty = value; }

    public rk.Mode? MATCHED_MODE
    {
        get => matchedMode;
        set
        {
            matchedMode = value;
            if (value != null)
                onMatchingDone.Raise();
        }
    }

    /// <summary>Whether the last match request was to enter without waiting for other players.</summary>
    public bool IS_DIRECT { get; set; }

    static PartyDataManager? Parties => MainDataManager.getPartyDataManager();

    public override Type getDataType() => typeof(rk.Mode);

    // --- The dungeons and other modes for which the player is waiting in a match queue

    public List<rk.Mode> getWaitings() => waitings;
    public bool IsWaiting(string? modeType, int modeIdx) => GetMatchingInfo(modeType, modeIdx) != null;

    public rk.Mode? GetMatchingInfo(string? modeType, int modeIdx)
        => string.IsNullOrEmpty(modeType) ? null : waitings.Find(wait => wait.MODE_TYPE == modeType && wait.MODE_IDX == modeIdx);

    public DateTime GetOldestAt() => waitings.Select(wait => wait.S_AT).Append(DateTime.Now).Min();

    /// <summary>Clears the match queue. Called when the player enters a stage that needs no match.</summary>
    public void ClearMatching()
    {
        waitings.Clear();
        onWaitingsUpdate.Raise();
    }

    static string NameOf(string? modeType, int modeIdx)
    {
        switch (modeType)
        {
            case "DUNGEON":
                return MainDataProvider.getDungeonProvider()?.getInfo(modeIdx)?.DUNGEON_NAME ?? "";
            case "RAID":
                return MainDataProvider.getRaidProvider()?.getInfo(modeIdx)?.RAID_NAME ?? "";
            case "PVP":
                return MainDataProvider.getPvpProvider()?.getInfo(modeIdx)?.PVP_NAME ?? "";
            default:
                Log.Error("unknown Mode Type");
                return "";
        }
    }

    public void loadAvailModes()
    {
        if (avails != null)
            return;
        avails = [];
        var stages = MainDataProvider.getStageProvider();
        foreach (var dungeon in MainDataProvider.getDungeonProvider()?.getList() ?? [])
            if (stages?.getDungeonStageList().Find(stage => stage.STAGE_IDX == dungeon.STAGE_IDX) is { } stage)
            {
                dungeon.STAGE = stage;
                avails.Add(new(dungeon.MODE_TYPE, dungeon.DUNGEON_IDX, dungeon.TYPE));
            }
        foreach (var raid in MainDataProvider.getRaidProvider()?.getList() ?? [])
            if (stages?.getRaidStageList().Find(stage => stage.STAGE_IDX == raid.STAGE_IDX) is { } stage)
            {
                raid.STAGE = stage;
                avails.Add(new(raid.MODE_TYPE, raid.RAID_IDX, raid.TYPE));
            }
    }

    /// <summary>Returns the game modes of one tab in display order. `filter` is their type and grade, such as
    /// "DUNGEON_NORMAL".</summary>
    public List<rk.Mode> getAvailModes(string filter)
    {
        loadAvailModes();
        return [.. avails!.Where(mode => mode.KEY == filter).OrderBy(mode => mode.DP_ORDER)];
    }

    // --- The player's party

    /// <summary>Returns the lowest level among the main heroes of the party members.</summary>
    public int getBaseLevel()
    {
        var own = Server.userInfo?.LEADER_UNIT_INFO?.LEVEL ?? 0;
        return (Parties?.CURRENT_PARTY?.MEMBERS ?? []).Select(member => member.LEADER_UNIT?.LEVEL ?? own).Append(own).Min();
    }

    public void ApplyParty()
    {
        if (Parties is { } parties)
            parties.MODE_PARTY = matchedParty;
    }

    public void ResetParty()
    {
        matchedParty = null;
        LeaveParty();
    }

    // Returns to the player's own party. Also leaves the match's voice chat, no matter how the player left the match.
    void LeaveParty()
    {
        Parties?.MODE_PARTY = null;
        MainDataManager.voiceTalkMgr?.LeaveTalkRoomInstant(VoiceTalkType.Mode);
    }

    /// <summary>Whether a player with this name is in the current party. In a game mode, that is the party that was
    /// formed for the match.</summary>
    public bool isMyPartyMember(string? userName)
        => Parties?.getMemberList()?.Any(member => member.USER_INFO?.USER_NAME == userName) == true;
}
