namespace Larkfield;

/// <summary>Base class of HUD controls that the battle scene sets up. It calls `Set` when the HUD is set up and after
/// each change of the auto mode, and `Init` once all units have loaded.</summary>
public abstract class XUIBattleSetting : XUIRoot
{
    public virtual void Set(KBattleScript script) { }
    public virtual void Init(KBattleScript script) { }
}

/// <summary>Shows its object when the HUD is set up. The buttons in it don't work before that.</summary>
public class XUIShownOnceSet : XUIBattleSetting
{
    public override void Set(KBattleScript script) => Object.SetActive(true);
}

/// <summary>Shows the auto-attack mode and switches to the next one on a click. While the hero goes on by himself, it shows that
/// instead, and a click ends it.</summary>
public class XUIBattleSettingAutoAttack : XUIBattleSetting
{
    const int Modes = 3;

    // Seconds of real time for which further clicks are ignored after one has stopped the hero's automatic movement.
    // Otherwise a double click would also switch the mode.
    const double DoubleClick = 0.5;

    public static PlayerAutoMode curMode;

    public SceneObject? MANUAL, HALF_AUTO, FULL_AUTO;

    /// <summary>`MODES` contains the displays of the three battle modes: manual, half automatic and automatic. `LED` is
    /// shown instead while the game moves the hero automatically.</summary>
    public SceneObject? MODES, LED;

    KBattleScript? scene;
    double endedLeadAt = double.NegativeInfinity;

    [ResetAt(Moment.Exit)]
    static void Reset() => curMode = PlayerAutoMode.MANUAL;

    protected override void OnUpdate()
    {
        var goesOn = scene.OrNull()?.GoesOn == true;
        Show(LED, goesOn);
        Show(MODES, !goesOn);
    }

    public void Active()
    {
        Show(MANUAL, curMode == PlayerAutoMode.MANUAL);
        Show(HALF_AUTO, curMode == PlayerAutoMode.SEMI_AUTO);
        Show(FULL_AUTO, curMode == PlayerAutoMode.AUTO);
    }

    public override void Set(KBattleScript script)
    {
        if (!this.Alive())
            return;
        scene = script;
        curMode = script.getNowAttackMode();
        Active();
        SetClick(() => Click(script));
    }

    void Click(KBattleScript script)
    {
        if (Clock.RealTime - endedLeadAt < DoubleClick)
            return;
        var goesOn = script.GoesOn;
        script.TakeOver();
        if (goesOn)
        {
            endedLeadAt = Clock.RealTime;
            curMode = PlayerAutoMode.MANUAL;
        }
        else if (FULL_AUTO.Alive())
            curMode = (PlayerAutoMode)(((int)curMode + 1) % Modes);
        KBattleScript.s_IsPlayerCommand = true;
        script.SetAutoAttack(curMode, true);
        script.TakeOver();   // The player has taken control, so a selected quest must no longer lead the hero.
        Active();
    }

    public override void Init(KBattleScript script)
    {
        if (curMode != script.getNowAttackMode())
            script.SetAutoAttack(curMode, true);
    }
}

/// <summary>Switches the lock-on, which keeps the hero's target selected while it lives. While the target list is open,
/// the lock-on is always on.</summary>
public class XUIBattleSettingLockOn : XUIBattleSetting
{
    /// <summary>The player's own lock-on setting, restored when the target list closes.</summary>
    public static bool wasLockOn;

    static XUIBattleSettingLockOn? instance;

    public SceneObject? ON, OFF;

    KBattleScript? _script;

    /// <summary>Whether lock-on is active, which keeps the hero's target selected while it lives.</summary>
    public static bool LockOn
    {
        get;
        set
        {
            field = value;
            instance.OrNull()?.Active();
        }
    }

    [ResetAt(Moment.Exit)]
    static void Reset()
    {
        instance = null;
        LockOn = wasLockOn = false;
    }

    protected override void OnCreated() => instance = this;

    public void Active()
    {
        if (!XUISwitchTarget.IsListOpen)
            wasLockOn = LockOn;
        _script.OrNull()?.SetLockOn(LockOn || XUISwitchTarget.IsListOpen, false);
        Show(ON, LockOn);
        Show(OFF, !LockOn);
    }

    public override void Set(KBattleScript script)
    {
        if (!this.Alive())
            return;
        _script = script;
        LockOn = CameraControl.targetCamera;
        Active();
        SetClick(() =>
        {
            if (XUISwitchTarget.IsListOpen)
                return;
            LockOn = !LockOn;
            Active();
        });
    }
}

/// <summary>Targets the next enemy nearby, on a click.</summary>
public class XUINextTarget : XUIBattleSetting
{
    public override void Set(KBattleScript script) => SetClick(script.FindAnotherTarget);
}

/// <summary>A toggle that changes nothing in the game: a click only switches its own display.</summary>
[UnusedHere]
public class XUIBattleSettingSingleTarget : XUIBattleSetting
{
    public override void Set(KBattleScript script)
    {
        if (GetComponent<Toggle>().Alive())
            SetClick(static () => { });
    }
}

/// <summary>Switches between the back view and the quarter view.</summary>
public class XUICameraModeToggle : XUIBattleSetting
{
    public SceneObject? BACK_VIEW, QUARTER_VIEW;

    public void Active()
    {
        Show(BACK_VIEW, CameraControl.isBackViewMode);
        Show(QUARTER_VIEW, !CameraControl.isBackViewMode);
    }

    public override void Set(KBattleScript script)
    {
        if (!this.Alive())
            return;
        Active();
        SetClick(() =>
        {
            CameraControl.isBackViewMode = !CameraControl.isBackViewMode;
            script.UpdateCameraMode(true);
            Active();
        });
    }

    public override void Init(KBattleScript script) => Active();
}

/// <summary>Marks the button that turns the camera back behind the hero. The battle scene wires it.</summary>
public class XUIRevertCamera : XUIRoot;

/// <summary>Button that mounts or dismounts the hero.</summary>
public class XUIRide : XUIBattleSetting
{
    const float TutorialIdleSeconds = 5;

    public override void Set(KBattleScript script) => SetClick(() => Click(script));

    static void Click(KBattleScript script)
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE is { IS_PVP: true } or { STAGE_TYPE: "GUILD_SIEGE" })
        {
            MainDataManager.Toast(L.T("현재 지역에서는 사용할 수 없습니다."));
            return;
        }
        if (MainDataProvider.getDisplayConditionProvider()?.RideTutorial() == true)
            script.ResetIdle(TutorialIdleSeconds);
        else if (MainDataManager.getUnitDataManager()?.HasRide() != true)
        {
            // A player who has no mount yet gets his first one from the story.
            var ownsOne = MainDataManager.itemMgr?.getItemList().Exists(owned => owned.Row.ITEM_TYPE == "RIDE") == true;
            if (ownsOne || !DisplayConditionProvider.TellIfLocked(MainDataProvider.getDisplayConditionProvider()?.getInfo("RIDE", 0)))
                PopupManager.ToastAlert(L.T("장착중인 탈것이 없습니다."));
            return;
        }
        script.Send(new vq.CMsgRideSet());
    }
}

/// <summary>Keeps the battle in cut-scene mode while this object is active. Don't show two at the same time: the first
/// one to be hidden ends the mode.</summary>
public class XUICutscene : Component
{
    protected override void OnEnabled() => KBattleScript.SetCutSceneMode(true);
    protected override void OnDisabled() => KBattleScript.SetCutSceneMode(false);
}
