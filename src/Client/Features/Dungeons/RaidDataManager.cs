using RC;

namespace Larkfield;

/// <summary>Lists the raids, keeps the selected one, and sends the requests with which the player enters it.</summary>
public partial class RaidDataManager : DataManager
{
    rk.Raid? selectedRaid;

    // Whether a match request is waiting for its reply.
    bool isDoing;

    // Whether the player entered alone, and therefore needs no voice chat room.
    bool soloPlay;

    // The ids of the players who have finished loading the stage.
    HashSet<string>? ready_dic;

    public event EventManager.VoidDelegate? onRaidListLoad, onRaidListUpdated, onSelectedRaidChanged, onRaidStatusChanged,
        onReadyToFight;

    static MatchDataManager? Matches => MainDataManager.getMatchDataManager();
    static PartyDataManager? Parties => MainDataManager.getPartyDataManager();

    public override Type getDataType() => typeof(rk.Raid);

    public static rk.Raid? SELECTED_RAID
    {
        get => MainDataManager.raidMgr?.selectedRaid;
        set
        {
            if (MainDataManager.raidMgr is not { } raids)
                return;
            raids.selectedRaid = value;
            raids.onSelectedRaidChanged.Raise();
        }
    }

    static List<rk.Raid>? userRaidList => MainDataProvider.getRaidProvider()?.getList();

    /// <summary>Returns the raids with this stage type, or null before the tables are loaded.</summary>
    public List<rk.Raid>? getRaidList(string? filter)
        => userRaidList?.FindAll(raid => raid.STAGE is { } stage && stage.STAGE_TYPE == filter?.ToUpperInvariant());

    /// <summary>Returns one dungeon for each type of dungeon, and one raid for each type of raid, as choices for the
    /// mode selector.</summary>
    public List<rk.Mode> getModeSelectList() =>
    [
        .. (MainDataProvider.getDungeonProvider()?.getDungeonSelectList() ?? [])
            .Select(row => new rk.Mode(row.MODE_TYPE, row.DUNGEON_IDX, row.TYPE)),
        .. (MainDataProvider.getRaidProvider()?.getRaidSelectList() ?? [])
            .Select(row => new rk.Mode(row.MODE_TYPE, row.RAID_IDX, row.TYPE)),
    ];

    // --- Waiting for a raid and entering it

    public void waitRaid(bool isDirect)
    {
        if (selectedRaid is not { RAID_IDX: var idx })
        {
            Log.Error("No Selected Raid");
            return;
        }
        var isAlone = Parties?.CURRENT_PARTY == null;
        if (!isAlone && Server.userInfo?.IS_PARTY_MANAGER != true)
            MainDataManager.Toast(L.T("파티장만 신청할 수 있습니다."));
        else if (Parties?.getCountInviting() >= 1)
            MainDataManager.Toast(L.T("파티에 초대중일 때에는 신청할 수 없습니다."));
        else if (isDirect)
            raid.direct_raid(Server, idx, OnCoveredReply<raid.direct_raid_res>(reply =>
            {
                if (!reply.result)
                {
                    TellRefusal();
                    return;
                }
                MatchDataManager.TellDirectEntry();
                soloPlay |= isAlone;
            }));
        else if (!isDoing)
            AskForMatch(idx);
    }

    void AskForMatch(int idx)
    {
        isDoing = true;
        raid.wait_raid(Server, idx, (reply, error) =>
        {
            isDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) == false && !reply.result)
                TellRefusal();
        });
    }

    static void TellRefusal() => MainDataManager.Toast(L.T("파티 또는 본인의 입장 조건을 확인하세요."));

    public void cancelRaid(int raid_idx) => raid.cancel_raid(Server, raid_idx, OnReply<raid.cancel_raid_res>(_ => { }));

    /// <summary>Tells the server that the player is ready to enter the raid. He enters when the server sends him
    /// there.</summary>
    public void _enterRaid(SceneObject? MatchingPopup)
    {
        MainDataManager.getQuestDataManager()?.CancelQuest(true);
        raid.enter_raid(Server, OnReply<raid.enter_raid_res>(reply =>
        {
            if (!reply.result)   // the match was cancelled
                Matches?.GiveUpEntry(MatchingPopup);
        }, () => Matches?.GiveUpEntry(MatchingPopup)));
    }

    public void beginRaid()
    {
        PopupManager.close(true);
        if (Matches is not { } matches)
            return;
        if (matches.MATCHED_MODE is not { } mode)
            matches.FailEntry("Matched is null");
        else if (MainDataProvider.getRaidProvider()?.getInfo(mode.MODE_IDX) is not { } row)
            matches.FailEntry("RAID Info is null");
        else if (row.STAGE is not { } stage)
            matches.FailEntry("RAID stage info is null");
        else
        {
            SELECTED_RAID = null;
            matches.EnterMatchedStage(stage, soloPlay ? null : VoiceTalkType.Party);
            soloPlay = false;
            IntroduceBoss(stage);
        }
    }

    // --- Loading

    public void sendLoadingDoneMsg() => raid.ready_raid(Server, OnReply<raid.ready_raid_res>(_ => { }));

    public void setReadyToFight(string? user_seq_str)
    {
        ready_dic = [.. user_seq_str?.Split(',') ?? []];
        onReadyToFight.Raise();
    }

    public bool readyUser(long user_seq) => ready_dic?.Contains($"{user_seq}") == true;

    /// <summary>Loads the players who damaged the boss, most damage first, and the rewards of this player. The rewards
    /// are grouped by their reason, such as "RANK_REWARD".</summary>
    public void getFieldBossResult(int bossIdx, Action<List<rk.UserDamageInfo>, Dictionary<string, rk.DiceReward[]>?>? cb)
        => raid.get_field_boss_result(Server, bossIdx, OnReply<raid.get_field_boss_result_res>(
            reply => cb?.Invoke([.. reply.list ?? []], reply.rewards)));

    // --- For development

    /// <summary>For development: makes the server start the raid for which the player is waiting. Returns true if he
    /// isn't waiting for one, otherwise false.</summary>
    public bool CheatMatching()
    {
        if (Matches?.getWaitings().Find(wait => wait.MODE_TYPE == "RAID") is not { MODE_IDX: not 0 } wait)
            return true;
        raid.cheat_raid(Server, wait.MODE_IDX, OnReply<raid.cheat_raid_res>(_ => { }));
        return false;
    }
}
