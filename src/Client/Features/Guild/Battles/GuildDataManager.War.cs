using RC;

namespace Larkfield;

// The guild war: the guild's rank in its league, the ranking list, and the reward for the previous league.
public partial class GuildDataManager
{
    double resetLeftSeconds;
    List<rk.RankInfo>? rank_list;
    bool doingGuildwarReward;

    public event EventManager.VoidDelegate? onGuildWarInfoLoaded;

    public rk.RankInfo getUserGuildRank() => userGuild.GUILD_WAR_RANK;

    /// <summary>Loads the guild's rank in its league, then raises `onGuildWarInfoLoaded`. `cb` runs only if the reply's
    /// `result` is true.</summary>
    public void GetGuildWarInfo(Action? cb) => guild.get_guild_war_record_info(Server, userGuild.GUILD_SEQ,
        OnReply<guild.get_guild_war_record_info_res>(reply =>
    {
        if (reply.result)
        {
            myGuildMember.GUILD_MEMBER_RECORD = reply.recInfo;
            var rank = userGuild.GUILD_WAR_RANK = reply.rankInfo ?? new();
            (rank.REWARD_RANK_IDX, rank.RECEIVED) = (reply.rewardRankIdx, reply.received);
            rank.RESET_POINT = reply.recInfo?.TOTAL_SCORE ?? 0;
            cb?.Invoke();
        }
        resetLeftSeconds = reply.resetLeftSeconds;
        onGuildWarInfoLoaded.Raise();
    }));

    // --- Rankings of all guilds, and of the members of the player's guild. Loading one replaces the other

    public List<rk.RankInfo> getGuildWarRanking() => rank_list ?? [];

    public void loadGuildWarRanking(Action? cb)
        => guild.get_guild_war_ranking(Server, OnReply<guild.get_guild_war_ranking_res>(reply =>
    {
        if (!reply.result)
            return;
        rank_list = [.. (reply.rankInfoList ?? []).OrderBy(line => line.GRADE)];
        cb?.Invoke();
    }));

    public void loadGuildMemberRanking(Action? cb) => guild.get_guild_member_ranking(Server, userGuild.GUILD_SEQ,
        OnReply<guild.get_guild_member_ranking_res>(reply =>
    {
        if (!reply.result)
            return;
        rank_list = [.. reply.rankInfoList ?? []];
        cb?.Invoke();
    }));

    // --- Claiming the rewards of guild wars

    public void getGuildWarRankReward(Action? cb)
    {
        if (doingGuildwarReward)
            return;
        doingGuildwarReward = true;
        MainDataManager.StartLoading(true, false);
        guild.get_guild_war_reward(Server, userGuild.GUILD_SEQ, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            doingGuildwarReward = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) != false || !reply.result)
            {
                MainDataManager.Toast(L.T("보상 수령 에러"));
                return;
            }
            if (reply.resetLeftSeconds != 0)
                resetLeftSeconds = reply.resetLeftSeconds;
            userGuild.GUILD_WAR_RANK.RECEIVED = reply.received;
            onGuildWarInfoLoaded.Raise();
            if (reply.rewardRankIdx != 0)
                MainDataManager.Toast(L.T("길드대전 보상이 우편으로 지급되었습니다."));
            else
                PopupManager.showAlertPopup2(L.T("기간초과"), L.T("보상 수령 기간을 지났습니다."));
            cb?.Invoke();
        });
    }

    /// <summary>Only logs an error: guild wars have no seasons.</summary>
    public void getSeasonGuildWarReward(Action? cb)
    {
        Log.Error("아직 구현되지 않음");
        cb?.Invoke();
    }

    public rk.PointChangeInfo? GetGuildWarPointChangeInfo(rk.Reward reward, string defaultPointType) => null;

    // --- The end of the league. `resetLeftSeconds` is the time until the next league begins, and `RESET_TIME_GAP` the
    // pause before it.

    double getLeagueEndTime(string rank_type)
    {
        if (MainDataProvider.getPvpProvider()?.getInfoByType(rank_type) is { } mode)
            return resetLeftSeconds - mode.RESET_TIME_GAP;
        Log.Error("RankType Error");
        return 0;
    }

    public bool checkLeagueEnd(string rank_type) => getLeagueEndTime(rank_type) < 0;

    /// <summary>Seconds until the current league ends or, during the pause, until the next one begins.</summary>
    public double getRankTime(string rank_type) => getLeagueEndTime(rank_type) is >= 0 and var left ? left : resetLeftSeconds;
}
