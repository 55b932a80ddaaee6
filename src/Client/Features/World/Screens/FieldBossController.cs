namespace Larkfield;

/// <summary>Shows the announced field boss, its remaining time and a button to walk there. Used in the field's quest
/// list, where it is visible only while a boss is alive, and in the announcement.</summary>
public class FieldBossController : Component
{
    /// <summary>The root object of the field boss's entry in the quest list.</summary>
    public SceneObject? controller;

    /// <summary>Displays the data of the boss, a row of the table MONSTER.</summary>
    public DataMapper? bossInfo;
    public SceneObject? huntButton;

    /// <summary>Shown while the hero is walking to the boss.</summary>
    public SceneObject? FocusLayer;

    /// <summary>Shows the boss's health while the hero is in the same stage.</summary>
    public SceneObject? HpLayer;

    /// <summary>The text that takes the place of the health in other stages.</summary>
    public SceneObject? GoalLayer;

    [State] public NewQuestManager? questMgr;
    [State] public int mobIdx;
    bool hasBegun;
    float sinceLook;

    static AreaNpcDataManager? Areas => MainDataManager.getAreaNpcDataManager();

    protected override void OnStarted()
    {
        if (!controller.Alive())
            return;
        Init();
        hasBegun = true;
        CheckFieldBoss();
    }

    /// <summary>Updates the boss's state and countdown when the HUD is shown again.</summary>
    protected override void OnEnabled()
    {
        if (hasBegun)
            CheckFieldBoss();
    }

    /// <summary>Checks once a second whether the boss has come into view, to show its health, and whether its time is
    /// over.</summary>
    protected override void OnUpdate()
    {
        if (!hasBegun || (sinceLook += Clock.GameDelta) < 1 || controller is not { ActiveSelf: true })
            return;
        sinceLook = 0;
        ShowLife();
        ForgetGoneBoss();   // The countdown may end a moment too early for that.
    }

    public void Init()
    {
        questMgr = GetComponentAbove<NewQuestManager>();
        FocusLayer.OrNull()?.SetActive(false);
        controller.OrNull()?.SetActive(false);
    }

    public void CheckFieldBoss()
    {
        if (Areas is not { } areas || !controller.Alive())
            return;
        if (areas.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN")
        {
            controller.SetActive(false);
            return;
        }
        var isThere = areas.CheckFieldBoss(checkDead: true);
        controller.SetActive(isThere);
        if (isThere)
            Refresh();
        else
            StopHunt();
        questMgr.OrNull()?.TableReposition();
    }

    void Refresh()
    {
        if (Areas?.FIELD_BOSS is not { } boss)
            return;
        SetInfo(boss.BOSS_IDX, boss.IS_ALIVE);
        if (GetComponent<TimerController>() is { } timer)
        {
            timer.startTimer((boss.UNTIL - TimerUtil.getServerDateTime().ToUniversalTime()).TotalSeconds);
            timer.ClearOnTimeEnd(all: false);
            timer.AddOnTimerEnd(ForgetGoneBoss, isInstant: true);
        }
        if (TraceUtil.CheckTrace(boss.BOSS_IDX))
            FocusLayer.OrNull()?.SetActive(true);
        ShowLife();
    }

    // Called when the boss's countdown ends or is hidden. Forgets the boss only if its time is really over.
    static readonly Action ForgetGoneBoss = () =>
    {
        if (Areas is { FIELD_BOSS: { IS_KILLED: false } boss } areas && boss.UNTIL <= TimerUtil.getServerDateTime().ToUniversalTime())
            areas.FIELD_BOSS = null;
    };

    void ShowLife()
    {
        if (!HpLayer.Alive())
            return;
        var isHere = Areas?.FIELD_BOSS_STAGE?.STAGE_IDX == Areas?.CURRENT_STAGE?.STAGE_IDX;
        HpLayer.SetActive(isHere);
        GoalLayer.OrNull()?.SetActive(!isHere);
        if (isHere)
            HpLayer.GetComponent<XUIFieldBossTarget>().OrNull()?.Refresh();
    }

    public void SetInfo(int m, bool isAlive)
    {
        mobIdx = m;
        if (bossInfo.Alive() && MainDataProvider.getMonsterProvider()?.getInfo(m) is { } monster)
            bossInfo.setData(monster);
        huntButton.OrNull()?.SetActive(isAlive);
    }

    // --- Walking to the boss

    public void StopHunt()
    {
        if (!FocusLayer.Alive())
            return;
        if (FocusLayer.ActiveSelf)
            TraceUtil.StopTrace(init: true, ignoreOnCancel: false);
        FocusLayer.SetActive(false);
    }

    /// <summary>Sends the hero to the field boss, or stops the hero if it is already on the way.</summary>
    public void GoHunt() => TraceUtil.Toggle(TraceUtil.CheckTrace(mobIdx), BeginHunt, StopHunt);

    void BeginHunt()
    {
        if (Object.Parent.Alive())
            MainDataManager.getQuestDataManager()?.CancelQuest(false);
        FocusLayer.OrNull()?.SetActive(true);
        if (Areas is not { FIELD_BOSS_STAGE: { } stage, CURRENT_STAGE: not null } areas)
            return;
        GetComponent<ToastAlertMsg>().OrNull()?.InvokeImmediately();
        if (areas.FIELD_BOSS is { } boss)
            TraceUtil.TravelTo(stage.STAGE_IDX, () =>
            {
                TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX], explicitCancel: true, isWithFighting: false,
                    cancelQuest: false);
                if (!FocusLayer.Alive())
                    // Tells the field boss's slot in the quest list to show that the hero is now on the way to the boss.
                    Areas?.Fire("onFieldBossUpdate");
            });
    }
}
