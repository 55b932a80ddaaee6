using RC;

namespace Larkfield;

// Entry into a dungeon: this class requests a match, and the server's push starts the entry.
public partial class DungeonDataManager
{
    public event EventManager.VoidDelegate? onReadyToFight;

    // Whether a match request is waiting for its reply.
    bool isDoing;

    // Whether the player entered alone, and therefore needs no voice chat room.
    bool soloPlay;

    // The ids of the players who have finished loading the stage.
    HashSet<string>? ready_dic;

    static MatchDataManager? Matches => MainDataManager.getMatchDataManager();
    static PartyDataManager? Parties => MainDataManager.getPartyDataManager();

    public void waitDungeon(int mode_idx, bool isDirect)
    {
        var isAlone = Parties?.CURRENT_PARTY == null;
        if (!isAlone && Server.userInfo?.IS_PARTY_MANAGER != true)
        {
            MainDataManager.Toast(L.T("파티장만 신청할 수 있습니다."));
            return;
        }
        if (Parties?.getCountInviting() >= 1)
        {
            MainDataManager.Toast(L.T("파티에 초대중일 때에는 신청할 수 없습니다."));
            return;
        }
        if (isDirect)
        {
            dungeon.direct_dungeon(Server, mode_idx, OnCoveredReply<dungeon.direct_dungeon_res>(reply =>
            {
                if (!reply.result)
                {
                    TellRefusal();
                    return;
                }
                MatchDataManager.TellDirectEntry();
                soloPlay |= isAlone;
            }));
            return;
        }
        if (isDoing)
            return;
        isDoing = true;
        dungeon.wait_dungeon(Server, mode_idx, (reply, error) =>
        {
            isDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) == false && !reply.result)
                TellRefusal();
        });
    }

    static void TellRefusal() => MainDataManager.Toast(L.T("파티 또는 본인의 입장 조건을 확인하세요."));

    public void cancelDungeon(int dungeon_idx)
        => dungeon.cancel_dungeon(Server, dungeon_idx, OnReply<dungeon.cancel_dungeon_res>(_ => { }));

    /// <summary>Confirms the entry after the match countdown. The players enter together when the server sends its
    /// push.</summary>
    public void _enterDungeon(SceneObject? MatchingPopup)
    {
        MainDataManager.getQuestDataManager()?.CancelQuest(true);
        dungeon.enter_dungeon(Server, OnReply<dungeon.enter_dungeon_res>(reply =>
        {
            if (!reply.result)   // the match was cancelled
                Matches?.GiveUpEntry(MatchingPopup);
        }, () => Matches?.GiveUpEntry(MatchingPopup)));
    }

    public void beginDungeon()
    {
        PopupManager.close(true);
        var isSolo = soloPlay;
        soloPlay = false;
        if (Matches is not { } matches)
            return;
        if (matches.MATCHED_MODE is not { } mode)
            matches.FailEntry("Matched is null");
        else if (MainDataProvider.getDungeonProvider()?.getInfo(mode.MODE_IDX) is not { } row)
            matches.FailEntry("Dungeon Info is Null");
        else if (row.STAGE is not { } stage)
            matches.FailEntry("Stage Info is null");
        else
            matches.EnterMatchedStage(stage, isSolo ? null : VoiceTalkType.Party);
    }

    // --- Which players have loaded the dungeon and are ready to fight

    public void sendLoadingDoneMsg() => dungeon.ready_dungeon(Server, OnReply<dungeon.ready_dungeon_res>(_ => { }));

    public void setReadyToFight(string? user_seq_str)
    {
        ready_dic = [.. user_seq_str?.Split(',') ?? []];
        onReadyToFight.Raise();
    }

    public bool readyUser(long user_seq) => ready_dic?.Contains($"{user_seq}") == true;

    /// <summary>A developer command that makes the server start the awaited match at once. Returns true if the player
    /// isn't waiting for a dungeon.</summary>
    public bool CheatMatching()
    {
        if (Matches?.getWaitings().Find(wait => wait.MODE_TYPE == "DUNGEON") is not { MODE_IDX: not 0 } wait)
            return true;
        dungeon.cheat_dungeon(Server, wait.MODE_IDX, (_, error) =>
        {
            if (error != null)
                Log.Error($"{error.ErrorCode} {error.ErrorMsg}");
        });
        return false;
    }
}
