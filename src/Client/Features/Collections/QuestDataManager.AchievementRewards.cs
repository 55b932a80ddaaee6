using RC;

namespace Larkfield;

// Handles server pushes about achievements, and requests their rewards.
public partial class QuestDataManager
{
    // The latest progress of each achievement, kept until an open screen shows it.
    readonly Dictionary<int, long> temp_dic = [];

    // Whether the server's reply to a reward request is still pending, despite the name. Until it arrives, no other
    // reward is requested.
    bool isReceived;

    // --- Progress messages from the server

    public void checkAchivementUpdate(int achieve_idx, long now_value)
    {
        if (getUserAchievement(achieve_idx) is not { } record)
            return;
        record.NOW_VALUE = now_value;
        checkGoogleAchievement(record, isAchieve: false);
        if (IsOfThePast(record))
            UpdateResetMission(null);
        setTempAchievement(achieve_idx, now_value);
        onAchievementListUpdate.Raise();
    }

    public void checkAchivementDone(int achieve_idx, long now_value)
    {
        if (getUserAchievement(achieve_idx) is not { } record)
            return;
        record.NOW_VALUE = now_value;
        checkGoogleAchievement(record, isAchieve: true);
        if (!IsOfThePast(record))
        {
            FinishGoal(record);
            return;
        }
        // The missions have been reset since this record was loaded, so load the new records first.
        UpdateResetMission(() =>
        {
            if (record.ACHIEVE_STATUS == "DONE")
                AnnounceDone(record);
            else
                FinishGoal(record);
        });
    }

    void FinishGoal(rk.UserAchievement record)
    {
        if (record is not { ACHIEVE_STATUS: "DOING", ACHIEVEMENT: { } row } || record.NOW_VALUE < row.GOAL)
            return;
        record.ACHIEVE_STATUS = "DONE";
        if (record.ACHIEVEMENT_IDX == TraceUtil.HuntedFor && TraceUtil.IsUnderWay)
            TraceUtil.StopTrace(true, false);
        AnnounceDone(record);
    }

    // Whether the missions have been reset since this record was loaded.
    static bool IsOfThePast(rk.UserAchievement record)
        => record.RESET_AT > 0 && TimerUtil.getLeftToResetTime(record.RESET_AT) <= TimeSpan.Zero;

    // Tells the player that he has reached a goal. Doesn't set the record's status to "DONE", because the player may
    // already have taken the reward when the message appears.
    void AnnounceDone(rk.UserAchievement record)
    {
        if (record.ACHIEVEMENT is not { } row)
            return;
        var achieve_idx = record.ACHIEVEMENT_IDX;
        Announce(() =>
        {
            if (rk.Achievement.IsCollection(row.TYPE))
            {
                if (IsLocked("MAIN_COLLECT"))
                    return;
                setCollectionDoneList();
                VLLogUtil.SendCollectionDoneLog(achieve_idx);
            }
            else
            {
                setAchievementDoneList();
                VLLogUtil.SendAchievementDoneLog(achieve_idx);
            }
            TellDone(record);
        });
    }

    public void checkGuildAchivementDone(int achieve_idx, long now_value)
    {
        if (!userGuildAchieveDic.TryGetValue(achieve_idx, out var record))
            return;
        record.NOW_VALUE = now_value;
        if (record.ACHIEVEMENT is not { } row || now_value < row.GOAL)
            return;
        Announce(() =>
        {
            // the player may have taken the guild's reward before this announcement
            if (record.ACHIEVE_STATUS == "DOING")
                record.ACHIEVE_STATUS = "DONE";
            if (row.TYPE == "GUILD")
                setGuildAchievementDoneCnt(true);
            VLLogUtil.SendAchievementDoneLog(achieve_idx);
            TellDone(record);
        });
    }

    // Runs an announcement after one second, but not before the loading screen has closed.
    static void Announce(Action announcement) => After(1, () => LoadingController.AddLoadingDoneEvent(announcement));

    // Runs an action after a delay in seconds, unless the player has returned to the title screen by then.
    static void After(float seconds, Action action)
    {
        if (MainDataManager.instance is { } hub && hub.Alive())
            VLUtil.Invoke2(hub, action, seconds, "");
    }

    static bool IsLocked(string content)
        => MainDataProvider.getDisplayConditionProvider()?.getInfo(content, 0) is { IS_OPEN: false };

    void TellDone(rk.UserAchievement record)
    {
        if (!IsLocked("ACHIEVEMENT"))
            ShowDone(record);
        onAchievementDone.Raise();
    }

    static void ShowDone(rk.UserAchievement record)
    {
        var toast = PopupManager.ToastAlert("", "AchieveDoneToast", 2, false, noDuplicate: true);
        if (toast.Alive() && toast.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(record);
        AnnouncementTurn.DropUnless(toast, () => record.ACHIEVE_STATUS == "DONE");
    }

    /// <summary>Reports an achievement to the phone's game service. The row's `G_KEY` holds the service's achievement
    /// id and leaderboard id, separated by a comma; either may be empty.</summary>
    public void checkGoogleAchievement(rk.UserAchievement? record, bool isAchieve)
    {
        if (SDKManager.instance.OrNull() is not { } host || record?.ACHIEVEMENT?.G_KEY is not { Length: > 0 } key)
            return;
        var parts = key.Split(',');
        if (isAchieve && parts[0] != "")
            host.vlNativeMgr.OrNull()?.unlockAchivement(parts[0]);
        if (parts.Length > 1 && parts[1] != "")
            host.vlNativeMgr.OrNull()?.submitLeaderboard(parts[1], record.NOW_VALUE);
    }

    public void setTempAchievement(int achieve_idx, long value) => temp_dic[achieve_idx] = value;

    /// <summary>Returns the achievement's progress that the server reported last, and forgets it. Returns -1 if there
    /// is none.</summary>
    public long getTempAchievement(int achieve_idx) => temp_dic.Remove(achieve_idx, out var value) ? value : -1;

    // --- Rewards

    /// <summary>Requests the reward of an achievement. Returns false and calls neither callback if another request is
    /// still waiting for its reply.</summary>
    public bool ReceiveAchievement(int achievement_idx, Action? cb, Action? err_cb)
        => Receive(achievement_idx, _ => cb?.Invoke(), err_cb, isAtOnce: false);

    /// <summary>Requests the reward of an achievement, and passes the updated achievement to `cb`. Also shows how the
    /// reward has changed the main hero's battle power.</summary>
    public bool ReceiveAchievement2(int achievement_idx, Action<rk.UserAchievement?>? cb, Action? err_cb)
        => Receive(achievement_idx, record => cb?.Invoke(record), err_cb, isAtOnce: true);

    bool Receive(int achievement_idx, Action<rk.UserAchievement?> cb, Action? err_cb, bool isAtOnce)
    {
        if (isReceived)
            return false;
        isReceived = true;
        MainDataManager.StartLoading(true, false);
        quest.receive_achievement_reward(Server, achievement_idx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isReceived = false;
            if (error != null || !reply.ret)
            {
                err_cb?.Invoke();
                MainDataManager.instance.OrNull()?.IsError(error);
                return;
            }
            var record = getUserAchievement(achievement_idx);
            if (record != null)
                Take(record, reply, isAtOnce);
            if (record?.ACHIEVEMENT?.TYPE == "COLLECTION_F")
                setCollectionDoneList();
            else
                setAchievementDoneList();
            cb(record);
            onAchievementDone.Raise();
        });
        return true;
    }

    void Take(rk.UserAchievement record, quest.receive_achievement_reward_res reply, bool isAtOnce)
    {
        (record.ACHIEVE_STATUS, record.ACHIEVE_ORDER, record.NOW_VALUE) = (reply.status, reply.order, reply.now_value);
        record.ACHIEVEMENT = MainDataProvider.getAchievementProvider()?.getAchievementInfo(record.ACHIEVEMENT_IDX, reply.order);
        record.ResetAchievementRewardList();
        if (record.ACHIEVEMENT is not { } row)
            return;
        var topKey = row.TYPE switch
        {
            "DAILY" => "D_CLEAR_DAILY",
            "WEEKLY" => "W_CLEAR_WEEKLY",
            "MONTHLY" => "M_CLEAR_MONTHLY",
            "COLLECTION_F" when isAtOnce || row.SORT_IDX >= 0 => row.TOTAL_CLEAR_KEY,
            _ => null,
        };
        if (!string.IsNullOrEmpty(topKey))
            UpdateTopAchieveInfo(topKey, reply.summary_cnt);
        if (isAtOnce || row is { TYPE: "COLLECTION_F", SORT_IDX: < 0 })
            Guard.Run(() => MainDataManager.getUnitDataManager()?.SetBattlePower2(reply.newBattlePower));
    }

    public void ReceiveGuildAchievement(int achievement_idx, Action? cb, Action? err_cb)
    {
        MainDataManager.StartLoading(true, false);
        quest.receive_achievement_reward(Server, achievement_idx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false || !reply.ret)
            {
                err_cb?.Invoke();
                return;
            }
            MainDataManager.getUnitDataManager()?.SetBattlePower2(reply.newBattlePower);
            if (userGuildAchieveDic.TryGetValue(achievement_idx, out var record))
            {
                (record.ACHIEVE_STATUS, record.ACHIEVE_ORDER) = (reply.status, reply.order);
                // Clear the cached table row, which belongs to the previous step.
                record.ACHIEVEMENT = null;
                record.ResetAchievementRewardList();
            }
            setGuildAchievementDoneCnt(true);
            cb?.Invoke();
            onAchievementDone.Raise();
        });
    }

    // Updates the achievement that counts how many rewards of a category the player has taken.
    void UpdateTopAchieveInfo(string summary_key, int value)
    {
        if (userAchieveList?.Find(record => record.ACHIEVEMENT?.SUMMARY_KEY == summary_key) is not { ACHIEVEMENT: { } row } top)
        {
            Log.Error("topAchv is null");
            return;
        }
        top.NOW_VALUE = value;
        if (value >= row.GOAL && top.ACHIEVE_STATUS != "REWARD_DONE")
            top.ACHIEVE_STATUS = "DONE";
    }
}
