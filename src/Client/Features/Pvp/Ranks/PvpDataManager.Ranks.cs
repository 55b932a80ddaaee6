using RC;

namespace Larkfield;

// Rankings and leagues of the arena ("ARENA") and the battlefield ("FIELD").
public partial class PvpDataManager
{
    // Seconds until the league reset by ranking type, as of the last reply.
    readonly Dictionary<string, double> resetLeftSeconds = [];
    rk.RankInfo? arenaRank, fieldRank;
    rk.UserPvpRecord? userPvPRecord;
    List<rk.RankInfo>? rank_list;
    bool isClaiming;

    public event EventManager.VoidDelegate? onUserArenaRankLoaded, onUserClassicRankLoaded;

    public rk.RankInfo? getUserArenaRank() => arenaRank;
    public rk.RankInfo? getUserFieldRank() => fieldRank;

    /// <summary>Returns the player's PvP record of the ranking type that was loaded last.</summary>
    public rk.UserPvpRecord? GetUserPvPRecord() => userPvPRecord;

    /// <summary>Loads the player's own rank. `cb` isn't called if the server has no record.</summary>
    public void GetUserPvPRankInfo(string rank_type, Action? cb)
        => pvp.get_user_pvp_record_info(Server, rank_type, OnReply<pvp.get_user_pvp_record_info_res>(reply =>
    {
        if (reply.result)
        {
            var line = reply.rankInfo ?? new();
            (line.REWARD_RANK_IDX, line.RECEIVED, line.RANK_TYPE) = (reply.rewardRankIdx, reply.received, rank_type);
            line.RESET_POINT = reply.recInfo?.SCORE ?? 0;
            if (rank_type == "ARENA")
                arenaRank = line;
            else if (rank_type == "FIELD")
                fieldRank = line;
            userPvPRecord = reply.recInfo;
            cb?.Invoke();
        }
        resetLeftSeconds[rank_type] = reply.resetLeftSeconds;
        TellRank(rank_type);
    }));

    void TellRank(string rank_type)
    {
        if (rank_type == "ARENA")
            onUserArenaRankLoaded.Raise();
        else if (rank_type == "FIELD")
            onUserClassicRankLoaded.Raise();
    }

    public void loadTotalRanking(string rank_type, Action? cb)
        => pvp.get_total_pvp_ranking(Server, rank_type, OnReply<pvp.get_total_pvp_ranking_res>(
            reply => Take(reply.result, reply.rankInfoList, cb)));

    public void loadFriendRanking(string rank_type, Action? cb)
        => pvp.get_friend_pvp_ranking(Server, rank_type, OnReply<pvp.get_friend_pvp_ranking_res>(
            reply => Take(reply.result, reply.rankInfoList, cb)));

    void Take(bool isValid, rk.RankInfo[]? lines, Action? cb)
    {
        if (!isValid)
            return;
        rank_list = [.. (lines ?? []).OrderByDescending(line => line.SCORE)];
        cb?.Invoke();
    }

    /// <summary>Returns the ranking that was loaded last, of all players or of friends, sorted by rank.</summary>
    public List<rk.RankInfo> getTotalRanking()
    {
        rank_list?.Sort((a, b) => a.GRADE.CompareTo(b.GRADE));
        return rank_list ?? [];
    }

    public bool IsLoadedRankTime(string rank_type) => resetLeftSeconds.ContainsKey(rank_type);

    /// <summary>Returns the seconds until the league ends. Negative while the server calculates its results.</summary>
    public double getLeagueEndTime(string rank_type)
    {
        if (!resetLeftSeconds.TryGetValue(rank_type, out var left))
            return 0;
        if (MainDataProvider.getPvpProvider()?.getInfoByType(rank_type) is { } mode)
            return left - mode.RESET_TIME_GAP;
        Log.Error("RankType Error");
        return 0;
    }

    public bool checkLeagueEnd(string rank_type) => getLeagueEndTime(rank_type) < 0;

    /// <summary>Returns the seconds until the current league ends or, after its end, until the next one
    /// begins.</summary>
    public double getRankTime(string rank_type)
        => getLeagueEndTime(rank_type) is >= 0 and var left ? left : resetLeftSeconds[rank_type];

    /// <summary>Claims the reward of the last league. It arrives by mail.</summary>
    public void getPvPRankReward(string rank_type, Action? cb)
    {
        if (isClaiming)
            return;
        isClaiming = true;
        MainDataManager.StartLoading(true, false);
        pvp.get_pvp_reward(Server, rank_type, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isClaiming = false;
            OnReply<pvp.get_pvp_reward_res>(claim => TakeReward(rank_type, claim, cb))(reply, error);
        });
    }

    void TakeReward(string rank_type, pvp.get_pvp_reward_res claim, Action? cb)
    {
        if (!claim.result)
        {
            PopupManager.ToastAlert(L.T("보상 수령 에러"), "ToastAlertPopup", 2);
            return;
        }
        if (claim.resetLeftSeconds != 0)
            resetLeftSeconds[rank_type] = claim.resetLeftSeconds;
        if ((rank_type == "ARENA" ? arenaRank : rank_type == "FIELD" ? fieldRank : null) is { } line)
            line.RECEIVED = claim.received;
        TellRank(rank_type);
        if (claim.rewardRankIdx == 0)
            PopupManager.showAlertPopup2(L.T("기간초과"), L.T("보상 수령 기간을 지났습니다."));
        else if (rank_type == "FIELD")
            PopupManager.ToastAlert(L.T("전장 보상이 우편으로 지급되었습니다."), "ToastAlertPopup", 2);
        else if (rank_type == "ARENA")
            PopupManager.ToastAlert(L.T("결투장 보상이 우편으로 지급되었습니다."), "ToastAlertPopup", 2);
        cb?.Invoke();
    }
}
