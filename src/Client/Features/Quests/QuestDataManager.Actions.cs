using RC;

namespace Larkfield;

// Requests that change the player's quests. Each one reloads all quests afterwards.
public partial class QuestDataManager
{
    const string Toast = "ToastAlertPopup";

    // A callback for calls whose reply isn't needed.
    static void Ignore<T>(T reply, APIError? error) { }

    void Reload(Action? cb = null) => loadUserQuest(cb, is_first_request: false, update_npc: true);

    // Creates a handler for a reply. It reloads the quests after an error, and otherwise runs `accepted`.
    Action<T, APIError?> Told<T>(Action accepted) => (reply, error) =>
    {
        if (MainDataManager.instance is { } hub && hub.Alive() && hub.IsError(error))
            Reload();
        else
            accepted();
    };

    // The quests that the player has accepted, but the server hasn't confirmed yet.
    readonly HashSet<int> accepting = [];

    public void receiveQuest(rk.Quest quest, Action? cb)
    {
        if (quest.QUEST_TYPE == "REPEAT" && !MayHoldAnotherRepeatQuest() || !accepting.Add(quest.QUEST_IDX))
            return;
        var take = Told<quest.recieve_quest_res>(() =>
        {
            Reload();
            cb?.Invoke();
        });
        RC.quest.recieve_quest(Server, quest.QUEST_IDX, quest.QUEST_ORDER, (reply, error) =>
        {
            accepting.Remove(quest.QUEST_IDX);
            take(reply, error);
        });
    }

    static (int Used, int Allowed, int Key) RepeatTries()
        => MainDataProvider.getTryCountProvider()?.getInfoByKey("REPEAT_QUEST") is { } row
            ? (MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX)?.CNT ?? 0, row.CNT, row.TRY_CNT_IDX)
            : (0, int.MaxValue, 0);

    static int MostRepeatQuests => SettingProvider.GlobalSetting.MAX_OWN_REPEAT_QUEST_CNT;

    bool MayHoldAnotherRepeatQuest()
    {
        var (used, allowed, _) = RepeatTries();
        if (getRepeatQuestCount() >= MostRepeatQuests)
            return Refuse(rk.Texts.Fill("지역 퀘스트는 동시에 {0}개 만 보유할 수 있습니다.", MostRepeatQuests));
        return used + getRepeatQuestCount() < allowed
            || Refuse(rk.Texts.Fill("지역 퀘스트는 하루에 최대 {0}개까지 수행할 수 있습니다.", allowed));
    }

    static bool Refuse(string? text)
    {
        PopupManager.ToastAlert(text, Toast, 2, false, false);
        return false;
    }

    /// <summary>Whether the player can accept a quest from a quest board now. If not, shows the reason.</summary>
    public bool CheckRepeatQuestAvail()
    {
        if (MainDataProvider.getDisplayConditionProvider()?.getInfo("REPEAT_QUEST", 0) is { IS_OPEN: false } locked
            && locked.LOCKED_STRING_DP is { Length: > 0 } text)
            return Refuse(text);
        if (CurrentStage == null)
        {
            Log.Info("No Stage Error");
            return false;
        }
        if (CurrentStage.STAGE_TYPE is not ("NORMAL" or "GUILD_TOWN"))
            return Refuse(L.T("현재 지역에서는 이용할 수 없습니다."));
        if (getRepeatQuestCount() >= MostRepeatQuests)
            return Refuse(L.T("지역 퀘스트는 동시에 _CNT_개 만 보유할 수 있습니다.")!.Replace("_CNT_", $"{MostRepeatQuests}"));
        var (used, allowed, _) = RepeatTries();
        return used < allowed || Refuse(L.T("금일 수행 가능 횟수를 모두 사용하였습니다."));
    }

    public void QuestDone(int quest_idx, int quest_order, Action? cb) => QuestDone(quest_idx, quest_order, cb, null);

    /// <summary>Tells the server that a quest step is done. If the step is still open afterwards, runs `refused`
    /// instead of `cb`, so that it can be tried again.</summary>
    public void QuestDone(int quest_idx, int quest_order, Action? cb, Action? refused)
        => quest.quest_done(Server, quest_idx, quest_order, (_, error) =>
        {
            Reload(() =>
            {
                if (error != null && getUserQuestInfo(quest_idx, quest_order)?.QUEST_STATUS == "OPEN")
                {
                    MainDataManager.instance.OrNull()?.IsError(error);
                    refused?.Invoke();
                    return;
                }
                if (MainSceneItem.IsHome())
                    // gives urgent messages time to appear before the next step opens a screen
                    AnnouncementTurn.ExpectUrgentNews(0);
                cb?.Invoke();
                TellOpened(quest_idx, quest_order);
            });
            if (error == null)
                LogDone(quest_idx, quest_order);
        });

    static void LogDone(int quest_idx, int quest_order)
    {
        if (Rows?.getQuestInfo(quest_idx, quest_order) is not { } step)
            Log.Info("No Quest Error");
        else if (step is { REQUIRE_LV: <= 7, DP_TYPE: "1", QUEST_TYPE: "MAIN" })
            VLLogUtil.SendQuestDoneLog(step.QUEST_SEQ);
    }

    /// <summary>Tells the player what the reward of a quest's step has opened.</summary>
    internal void TellOpened(int quest_idx, int quest_order)
    {
        onDisplayConditionUpdate.Raise();
        MainDataProvider.getDisplayConditionProvider()?.CheckNewContents("QUEST", quest_idx, quest_order);
    }

    /// <summary>Claims a quest's reward. `cb` runs when the server replies, `cb2` when the quests have been
    /// reloaded.</summary>
    public void receiveQuestReward(rk.Quest quest, Action? cb, Action? cb2)
    {
        MainDataManager.StartLoading(true, false);
        RC.quest.quest_receive_reward(Server, quest.QUEST_IDX, quest.QUEST_ORDER, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) == true || !reply.ret)
                return;
            Reload(cb2);
            cb?.Invoke();
            if (quest.QUEST_TYPE == "REPEAT" && RepeatTries().Key is > 0 and var key)
                MainDataManager.getTryCountDataManager()?.LoadTryCount(key, false, null, null);
        });
    }

    public void giveUpQuest(rk.Quest quest, Action? cb)
    {
        var uncover = Cover();
        RC.quest.give_up_quest(Server, quest.QUEST_IDX, OnReply<quest.give_up_quest_res>(
            _ => loadUserQuest(uncover + cb, is_first_request: false, update_npc: true, uncover), uncover + (() => Reload())));
    }

    public void sendShareQuestDone(rk.Quest quest, Action? cb)
        => RC.quest.send_share_quest_done(Server, quest.QUEST_IDX, quest.QUEST_ORDER, Ignore);

    /// <summary>Requests the progress of a quest. The server answers with one push message for each
    /// condition.</summary>
    public void loadQuestCondition(rk.UserQuest uq) => quest.load_quest_condition(Server, uq.QUEST_IDX, uq.QUEST_ORDER, Ignore);
    public void CheckHaveQuest(rk.Quest quest) => RC.quest.check_have_quest(Server, quest.QUEST_IDX, quest.QUEST_ORDER, Ignore);

    // --- Quests that restart when the player leaves their stage

    static bool IsReset(rk.UserQuest held) => held.QUEST?.RESET_TYPE == "A";

    /// <summary>Resets the quests that restart when the player leaves this stage, then calls `cb`. Called before
    /// entering the lobby.</summary>
    public void ExitCheck(Action? cb)
    {
        var here = CurrentStage;
        if (here == null || !OpenQuests.Exists(held => (held.QUEST_TYPE == "MAIN" || IsOwnHeroQuest(held))
            && held.QUEST?.LOC_TARGET_IDX == here.STAGE_IDX && IsReset(held)))
        {
            cb?.Invoke();
            return;
        }
        quest.reset_quest_by_stage_exit(Server, here.STAGE_IDX, OnReply<quest.reset_quest_by_stage_exit_res>(_ =>
        {
            Reload();
            cb?.Invoke();
        }));
    }

    public void UpdateResetATypeQuest()
    {
        if (QuestManagerObj.Alive())
            foreach (var held in getAllOpenQuestList().FindAll(held => IsReset(held) && held.QUEST!.QUEST_ORDER >= 2))
                GetNewQuestManager().OrNull()?.EndQuest(held);
    }

    public void CheckDialogueQuestDone(rk.UserQuest? uq, Action? cb) { }
}
