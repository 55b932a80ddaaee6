namespace Larkfield;

// Guide slots for the guild's battles and tree, for achievements, and for the end of a match.

/// <summary>A line below the quest list that shows how long the guild can still enter its realm battle. Pressing it
/// opens the screen for entering.</summary>
public class GuildRvrSlotController : Component
{
    public SceneObject? controller, FocusLayer;

    /// <summary>The name of the period in which players can enter the battle (table TIME_CONDITION).</summary>
    public string timeKey = "GUILD_RVR_ENTER";
    [State] public NewQuestManager? questMgr;

    static GuildDataManager? Guild => MainDataManager.getGuildDataManager();

    protected override void OnStarted()
    {
        if (!controller.Alive())
            return;
        Init();
        CheckGuildRvr();
    }

    // A screen that hid this line has also ended its countdown.
    protected override void OnEnabled()
    {
        if (questMgr.Alive())
            CheckGuildRvr();
    }

    public void Init()
    {
        questMgr = GetComponentAbove<NewQuestManager>();
        Show(false);
    }

    void Show(bool isShown)
    {
        FocusLayer.OrNull()?.SetActive(isShown);
        controller.OrNull()?.SetActive(isShown);
    }

    public void CheckGuildRvr()
    {
        if (MainDataProvider.getDisplayConditionProvider()?.getInfo("MAIN_GUILD", 0) is { IS_OPEN: false }
            || MainDataManager.getUserInfoDataManager()?.getUserInfo() is not { IN_GUILD: true })
        {
            Show(false);
            return;
        }
        if (GetComponent<TimerController>() is not { } timer || timeKey == "")
            return;
        TimerUtil.GetPeriodByKey(timeKey, out _, out var end);
        if (!TimerUtil.CheckKey(timeKey))
            Show(false);
        else if (Guild is { IS_CALL_APPLY_GUILD_RVR: true })
            ShowIfApplied();
        else
            Guild?.GetGuildRvrApplyInfo(() => this.OrNull()?.ShowIfApplied());
        timer.startTimer(Math.Max(0, (end - TimerUtil.getServerDateTime()).TotalSeconds));
        timer.AddOnTimerEnd(End, true);
        questMgr.OrNull()?.TableReposition();
    }

    void ShowIfApplied()
    {
        Show(Guild?.IS_APPLY_GUILD_RVR == true && MainDataProvider.getStageProvider()?.IsTraceableGuildRvR(
            MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE) == true);
        questMgr.OrNull()?.TableReposition();
    }

    // Hides the slot when the guild battle is over.
    void End()
    {
        Show(false);
        if (Guild is { } guild)
            guild.IS_CALL_APPLY_GUILD_RVR = guild.IS_APPLY_GUILD_RVR = false;
        questMgr.OrNull()?.TableReposition();
    }

    public void ShowGuildRvrUI()
    {
        PopupManager.close(true);
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_RVR");
        MainSceneItem.LoadScenes("UI_PVP2", true, null, true);
    }
}

/// <summary>The suggestion below the quest list that is shown in the guild's town when the guild tree needs care or has
/// a reward.</summary>
public class GuildTreeMgrController : GuideSlot
{
    bool hasStarted;

    protected override void OnStarted()
    {
        hasStarted = true;
        SetDisplay();
    }

    // Checks again whether to show the hint about the guild's tree, because the player may just have cared for the
    // tree.
    protected override void OnEnabled()
    {
        if (hasStarted)
            SetDisplay();
    }

    public void SetDisplay()
        => ShowAndCloseGap(MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN"
            && (IsLeft("GUILD_LOVE", checkReset: true) || IsLeft("GUILD_TREE_REWARD", checkReset: false)
                && MainDataManager.getGuildDataManager()?.IsJoinGuildToday() != true));

    static bool IsLeft(string key, bool checkReset)
    {
        if (MainDataProvider.getTryCountProvider()?.getInfoByKey(key) is not { } row)
            return false;
        var used = MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX);
        return used == null || used.CNT < row.CNT || checkReset && used.RESET_AT <= TimerUtil.getServerDateTime();
    }

    public void doQuest()
    {
        if (NPCManager.GuildTreeKeeper is not { } npc)
            return;
        MainDataManager.getQuestDataManager()?.CancelQuest(false);
        if (WorldmapStageController.GetStage() is { } stage)
        {
            NPCFactory.MoveToNpc(stage.STAGE_IDX, npc.NPC_IDX, Visit);
            UIOnOffManager.SetByTag("SET_MAP", true);
        }
        else
        {
            NPCFactory.MoveToNpc(npc.NPC_IDX, Visit);
        }

        void Visit(bool hasReached)
        {
            if (hasReached)
                PopupManager.showNpcPopup(npc);
        }
    }
}

/// <summary>The line below the field's quest list that reminds the player of unclaimed achievement rewards.</summary>
public class AchieveDoneQuestSlotController : GuideSlot
{
    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();
    static bool HasRewards => Quests?.getAchievementDoneList() is { Count: > 0 };

    bool hasStarted;

    protected override void OnStarted()
    {
        Show(false);
        hasStarted = true;
        CheckAchievementDone();
    }

    // Checks again for unclaimed achievement rewards, because the player may have claimed them on a screen that hid
    // this slot.
    protected override void OnEnabled()
    {
        if (hasStarted && MainDataManager.instance.Alive())
            CheckAchievementDone();
    }

    public void CheckAchievementDone()
    {
        var condition = MainDataProvider.getDisplayConditionProvider()?.getInfo("ACHIEVEMENT", 0);
        if (IsTutorialStage || condition is { IS_OPEN: false })
            return;
        var isDone = HasRewards;
        Show(isDone);
        var key = $"ACHIEVEMENT_{MainHero?.UNIT_SEQ}";
        if (isDone && !KeyValueStore.Has(key))
            TellOnce(key, condition);
        CloseGap();
    }

    static void TellOnce(string key, rk.DisplayCondition? condition)
    {
        if (condition == null)
        {
            Log.Error("No DisplayCondition");
            return;
        }
        KeyValueStore.Set(key, condition.IS_OPEN.ToString());
        AnnouncementTurn.DropUnless(PopupManager.ToastAlert("", "AchieveDoneStaticToast", 2, false, true), () => HasRewards);
    }

    public void doQuest()
    {
        if (Quests?.getAchievementDoneList() is not { Count: > 0 } done)
            return;
        if (done.Find(held => held.ACHIEVEMENT != null)?.ACHIEVEMENT is not { } row)
        {
            Log.Error("해당 업적 없음");
            return;
        }
        var (group, tab, node, screen) = row.TYPE switch
        {
            "ACHIEVEMENT" => ("QUEST", "Achieve", row.SUB_CATEGORY_IDX, "UI_Quest"),
            { } type when type.Contains("COLLECTION_", StringComparison.Ordinal)
                => ("COLLECTION", type, row.SUB_CATEGORY_IDX, "UI_Collection"),
            _ => ("QUEST", "Mission", row.CATEGORY_IDX, "UI_Quest"),
        };
        Quests!.IS_ACHIEVE_ALL = false;
        Quests.setSelectedAchieve(row, "");
        VLTabManager.setTabMenu(group, tab);
        VLTreeview.setFirst(node);
        MainSceneItem.LoadScenes(screen, true, null, true);
    }
}

/// <summary>While this object is visible, the server sends every change of achievement progress.</summary>
public class AchievePushStatucController : Component
{
    protected override void OnEnabled()
    {
        MainDataManager.getQuestDataManager()?.setAchievementPushStatus(true);
        MainDataManager.getQuestDataManager()?.loadUserAchievement(null, false);
    }

    protected override void OnDisabled() => MainDataManager.getQuestDataManager()?.setAchievementPushStatus(false);
}

/// <summary>A line below the quest list that appears when a battle of a game mode is over.</summary>
public abstract class ModeEndSlot : GuideSlot
{
    protected override void OnStarted() => Show(false);

    public void onStageChanged() => ShowAndCloseGap(false);
    public void onModeEnd() { }
    public void showSlot() => ShowAndCloseGap(true);
}

/// <summary>A line below the quest list. It appears after a battle of a game mode, and lets the player leave the
/// mode.</summary>
public class ModeQuitController : ModeEndSlot
{
    public void doQuest()
    {
        if (MainDataManager.getAreaNpcDataManager()?.getNowNpcList().FindLast(npc => npc.NPC_TYPE == "WARP_PORTAL") is not { } portal)
        {
            MainDataManager.getUserInfoDataManager()?.EnterLobby(null);
            return;
        }
        NPCFactory.MoveToNpc(portal.NPC_IDX, hasReached =>
        {
            if (hasReached)
                PopupManager.showConfirmPopup(L.T("차원 이동석"), "나가시겠습니까?", Leave);
        });
    }

    static void Leave()
    {
        MainDataManager.getMatchDataManager()?.ReturnModeLoadUI();
        MainDataManager.getUserInfoDataManager()?.EnterFirst(false, null, true);
    }
}

/// <summary>A line below the quest list that appears when a battle is over. It opens the battle's player
/// statistics.</summary>
public class ModeResultQuestController : ModeEndSlot
{
    public void doQuest()
    {
        TraceUtil.StopTrace(true, false);
        if (PopupManager.showPopup("RaidStatisticsPopup").OrNull()?.GetComponent<PopupConfirmHandler>() is { } answer)
            answer.setOKNoClose(() => PopupManager.close(false));
    }
}

/// <summary>Notes in a layout for which kind of field a part of the quest list is meant. No code reads it.</summary>
[UnusedHere]
public class QuestFieldTypeConfig : Component
{
    public string FIELD_TYPE = "";
}
