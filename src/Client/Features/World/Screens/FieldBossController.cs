namespace Larkfield;

/// <summary>The announced field boss: who it is, how long it stays, and the way to it. It stands in the quest list of
/// the field, where it is seen only while such a boss lives, and in the notice that tells of it.</summary>
public partial class FieldBossController : Component
{
    /// <summary>Holds everything visible of the slot in the quest list.</summary>
    public SceneObject? controller;

    /// <summary>Shows the monster.</summary>
    public DataMapper? bossInfo;
    public SceneObject? huntButton;

    /// <summary>Shown while the hero is on the way.</summary>
    public SceneObject? FocusLayer;

    /// <summary>Shows the boss's health while the hero is in its stage. It has an XUIFieldBossTarget.</summary>
    public SceneObject? HpLayer;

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

    /// <summary>Starts the countdown again, which ended when the HUD was hidden.</summary>
    protected override void OnEnabled()
    {
        if (hasBegun)
            CheckFieldBoss();
    }

    /// <summary>Shows the boss's health once it is in view, which may be some time after it was announced.</summary>
    protected override void OnUpdate()
    {
        if (!hasBegun || (sinceLook += Clock.GameDelta) < 1 || controller is not { ActiveSelf: true })
            return;
        sinceLook = 0;
        ShowLife();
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

    // Forgets a boss whose time is over. Called at the end of the countdown, which also ends when its object is hidden:
    // a boss whose time isn't over stays, and so does the news of a kill.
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

    // --- The hunt

    public void StopHunt()
    {
        if (!FocusLayer.Alive())
            return;
        if (FocusLayer.ActiveSelf)
            TraceUtil.StopTrace(init: true, ignoreOnCancel: false);
        FocusLayer.SetActive(false);
    }

    /// <summary>Sends the hero to the field boss, or stops a hero who is on the way there.</summary>
    public void GoHunt() => TraceUtil.Toggle(TraceUtil.CheckTrace(mobIdx), BeginHunt, StopHunt);

    void BeginHunt()
    {
        if (Object.Parent.Alive())
            MainDataManager.getQuestDataManager()?.CancelQuest(false);
        FocusLayer.OrNull()?.SetActive(true);
        if (Areas is { FIELD_BOSS_STAGE: { } stage, CURRENT_STAGE: not null } areas)
        {
            GetComponent<ToastAlertMsg>().OrNull()?.InvokeImmediately();
            if (areas.FIELD_BOSS is { } boss)
                TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX], explicitCancel: true, isWithFighting: false,
                    cancelQuest: false);
        }
        if (!FocusLayer.Alive())
            Areas?.Fire("onFieldBossUpdate");   // so that the slot in the list marks the hunt, which has begun by now
    }
}
