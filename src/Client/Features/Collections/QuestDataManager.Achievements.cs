using RC;

namespace Larkfield;

/// <summary>The achievements, missions and collection goals of the player and the guild. All lists, maps and indexes
/// share the same records. After the first load the server sends only changes to the player's records, which are merged
/// into them. The guild's records are replaced at each load.</summary>
public partial class QuestDataManager
{
    public event EventManager.VoidDelegate? onAchievementListUpdate, onAchievementDone, onAchievementSelected,
        onGuildAchvRedIconUpdate, onResetMissionUpdate;

    // The player's progress on each achievement; null before the first load.
    List<rk.UserAchievement>? userAchieveList;
    readonly Dictionary<int, rk.UserAchievement> userAchieveDic = [];
    List<rk.UserAchievement> doneUserAchieveList = [], doneUserCollectionList = [], rewardDoneCollectionList = [];

    // The player's achievement records by category, by category and sub-category, and by type and category.
    readonly Dictionary<int, List<rk.UserAchievement>> cateAchieve_dic = [];
    readonly Dictionary<int, Dictionary<int, List<rk.UserAchievement>>> catesubAchieve_dic = [];
    readonly Dictionary<string, List<rk.UserAchievement>> typeCateAchieve_dic = [];

    // The time of the newest achievement change that the client knows; 0 makes the server send all records.
    long ts_last_load;
    int top_collection_cnt;

    List<rk.UserAchievement>? userGuildAchieveList;
    Dictionary<int, rk.UserAchievement> userGuildAchieveDic = [];
    bool is_first = true;

    static bool IsCollection(rk.UserAchievement held) => rk.Achievement.IsCollection(held.ACHIEVE_TYPE);

    // --- Loading the player's achievements and sorting them into lists

    public void loadUserAchievement(Action? cb, bool force_reload_all)
    {
        if (ts_last_load == 0 || force_reload_all)
            quest.get_user_achievement(Server, OnReply<quest.get_user_achievement_res>(reply => Take(reply.list, cb)));
        else
            quest.get_update_user_achievement(Server, ts_last_load,
                OnReply<quest.get_update_user_achievement_res>(reply => Take(reply.list, cb)));
    }

    internal void Take(rk.UserAchievement[]? received, Action? cb)
    {
        setAchievementInfo(Merge(received ?? []));
        setUserAchievement(cb);
    }

    // Updates the player's achievement records with those that the server sent, and returns the changed ones. The first
    // reply fills the list; later ones only update known records.
    List<rk.UserAchievement> Merge(rk.UserAchievement[] received)
    {
        if (userAchieveList == null)
            return userAchieveList = [.. received];
        List<rk.UserAchievement> changed = [];
        var held = userAchieveList.DistinctBy(record => record.ACHIEVEMENT_IDX).ToDictionary(record => record.ACHIEVEMENT_IDX);
        foreach (var news in received)
        {
            if (!held.TryGetValue(news.ACHIEVEMENT_IDX, out var record))
                continue;
            (record.ACHIEVE_ORDER, record.NOW_VALUE, record.ACHIEVE_STATUS, record.U_AT, record.LAST_AT, record.RESET_AT,
                record.NOW_TIME) = (news.ACHIEVE_ORDER, news.NOW_VALUE, news.ACHIEVE_STATUS, news.U_AT, news.LAST_AT,
                news.RESET_AT, news.NOW_TIME);
            changed.Add(record);
        }
        return changed;
    }

    /// <summary>Gives each progress record its row of the achievement table, if it has none yet. Reads all rows in a
    /// single query.</summary>
    public void setAchievementInfo(List<rk.UserAchievement> records)
    {
        var lacking = records.FindAll(record => record.IS_ACHIEVEMENT_NULL);
        if (lacking.Count > 0)
            GiveRows(lacking);
    }

    static void GiveRows(List<rk.UserAchievement> records)
    {
        var rows = (MainDataProvider.getAchievementProvider()
                ?.getAchievementListByIdxOrder(records.Select(record => $"{record.ACHIEVEMENT_IDX}_{record.ACHIEVE_ORDER}")) ?? [])
            .ToLookup(row => (row.ACHIEVEMENT_IDX, row.ORDER));
        foreach (var record in records)
            if (rows[(record.ACHIEVEMENT_IDX, record.ACHIEVE_ORDER)].LastOrDefault() is { } row)
                record.ACHIEVEMENT = row;
    }

    /// <summary>Sorts the player's achievement records into the lists by category and type.</summary>
    public void setUserAchievement(Action? cb)
    {
        userAchieveDic.Clear();
        cateAchieve_dic.Clear();
        catesubAchieve_dic.Clear();
        typeCateAchieve_dic.Clear();
        top_collection_cnt = 0;
        foreach (var record in userAchieveList ?? [])
        {
            userAchieveDic[record.ACHIEVEMENT_IDX] = record;
            if (IsCollection(record) && record.ORDER_BY_SORT_IDX < 0)
                top_collection_cnt++;
            catesubAchieve_dic.TryAdd(record.CATEGORY_IDX, []);
            if (record.SUB_CATEGORY_IDX > 0)
                VLUtil.AddDicDicList(catesubAchieve_dic, record.CATEGORY_IDX, record.SUB_CATEGORY_IDX, record);
            VLUtil.AddDicList(cateAchieve_dic, record.CATEGORY_IDX, record);
            VLUtil.AddDicList(typeCateAchieve_dic, record.TYPE_CATEGORY_KEY, record);
            ts_last_load = Math.Max(ts_last_load, record.LAST_AT);
        }
        setAchievementDoneList();
        setCollectionDoneList();
        getCollectionRewardDoneList();
        cb?.Invoke();
        onAchievementListUpdate.Raise();
    }

    /// <summary>Fetches the missions that the server has reset for a new period.</summary>
    public void UpdateResetMission(Action? cb) => quest.get_user_reset_update_achievement(Server,
        OnReply<quest.get_user_reset_update_achievement_res>(reply =>
        {
            if (reply.result)
                loadUserAchievement(cb, false);
            else
                cb?.Invoke();
        }));

    public void setAchievementPushStatus(bool push) => quest.set_achieve_push_status(Server, push, (_, _) => { });

    /// <summary>Discards the calculated rewards of all records. Their formulas use the main hero's level, so they must
    /// be calculated again when it changes.</summary>
    public void UserAchiveRewardListReset()
    {
        foreach (var record in userAchieveList ?? [])
            record.ResetAchievementRewardList();
    }

    // --- Rewards that can be taken, and the counters on the red dots

    void setAchievementDoneList()
    {
        doneUserAchieveList = Held(record => record.ACHIEVE_STATUS == "DONE" && record.ACHIEVE_TYPE != "STAGE" && !IsCollection(record));
        CountChecker.setCount("MISSION_CNT", doneUserAchieveList.Count(record => rk.Achievement.IsMission(record.ACHIEVE_TYPE)));
        CountChecker.setCount("ACHIEVE_CNT", doneUserAchieveList.Count(record => record.ACHIEVE_TYPE == "ACHIEVEMENT"));
    }

    void setCollectionDoneList()
    {
        doneUserCollectionList = Held(record => record.ACHIEVE_STATUS == "DONE" && IsCollection(record));
        foreach (var kind in (string[])["COLLECTION_F", "COLLECTION_D", "COLLECTION_R"])
            CountChecker.setCount(kind + "_CNT", doneUserCollectionList.Count(record => record.ACHIEVE_TYPE == kind));
    }

    List<rk.UserAchievement> Held(Predicate<rk.UserAchievement> isWanted) => userAchieveList?.FindAll(isWanted) ?? [];

    public List<rk.UserAchievement> getAchievementDoneList()
    {
        setAchievementDoneList();
        return doneUserAchieveList;
    }

    public List<rk.UserAchievement> getCollectionDoneList()
    {
        setCollectionDoneList();
        return doneUserCollectionList;
    }

    public List<rk.UserAchievement> getCollectionRewardDoneList()
        => rewardDoneCollectionList = Held(record => record.ACHIEVE_STATUS == "REWARD_DONE" && IsCollection(record));

    // --- Loading the guild's achievements and counting those whose reward can be taken

    public void loadGuildUserAchievement(Action? cb)
        => quest.get_guild_achievement(Server, OnReply<quest.get_guild_achievement_res>(reply =>
        {
            userGuildAchieveList = [.. reply.list ?? []];
            userGuildAchieveDic = [];
            foreach (var record in userGuildAchieveList)
                userGuildAchieveDic[record.ACHIEVEMENT_IDX] = record;
            if (is_first)
                // Reads the table rows of all records in one query. Without this, each record reads its own row.
                GiveRows(userGuildAchieveList);
            is_first = false;
            setGuildAchievementDoneCnt(false);
            cb?.Invoke();
        }));

    public List<rk.UserAchievement> getGuildUserAchievement() => userGuildAchieveList ?? [];

    void setGuildAchievementDoneCnt(bool isForced)
    {
        const string Counter = "GUILD_ACHV_CNT";
        var (before, now) = (CountChecker.getCount(Counter),
            getGuildUserAchievement().Count(record => record.GUILD_ACHIEVE_STATUS == "DONE"));
        CountChecker.setCount(Counter, now);
        if (isForced || now == 0 || now != before)
            onGuildAchvRedIconUpdate.Raise();
    }
}
