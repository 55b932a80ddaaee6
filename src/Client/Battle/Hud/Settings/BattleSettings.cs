namespace Larkfield;

/// <summary>A button or display that the battle scene wires: `Set` at the HUD's set-up and after each change of the
/// auto mode, `Init` once all units have loaded.</summary>
public abstract class XUIBattleSetting : XUIRoot
{
    public virtual void Set(KBattleScript script) { }
    public virtual void Init(KBattleScript script) { }
}

/// <summary>Shows its object when the HUD is set up: until then the buttons in it would do nothing.</summary>
public class XUIShownOnceSet : XUIBattleSetting
{
    public override void Set(KBattleScript script) => Object.SetActive(true);
}

/// <summary>Steps through the auto-attack modes, and shows the current one. While something leads the hero it shows that
/// instead, and a click ends it.</summary>
public class XUIBattleSettingAutoAttack : XUIBattleSetting
{
    const int Modes = 3;

    // Real seconds after a click has ended the hero's automatic way in which further clicks are ignored, so that a
    // double click doesn't switch the mode as well.
    const double DoubleClick = 0.5;

    public static PlayerAutoMode curMode;

    public SceneObject? MANUAL, HALF_AUTO, FULL_AUTO;

    /// <summary>`MODES` holds the displays of the three modes; `LED` is shown in their place while the hero is
    /// led.</summary>
    public SceneObject? MODES, LED;

    KBattleScript? scene;
    double endedLeadAt = double.NegativeInfinity;

    [ResetAt(Moment.Exit)]
    static void Reset() => curMode = PlayerAutoMode.MANUAL;

    protected override void OnUpdate()
    {
        var isLed = scene.OrNull()?.IsLed == true;
        Show(LED, isLed);
        Show(MODES, !isLed);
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
        if (script.TakeOver())
        {
            endedLeadAt = Clock.RealTime;
            curMode = PlayerAutoMode.MANUAL;
        }
        else if (FULL_AUTO.Alive())
            curMode = (PlayerAutoMode)(((int)curMode + 1) % Modes);
        KBattleScript.s_IsPlayerCommand = true;
        script.SetAutoAttack(curMode, true);
        script.TakeOver();   // ends the lead of a quest that was selected while he hunted by himself
        Active();
    }

    public override void Init(KBattleScript script)
    {
        if (curMode != script.getNowAttackMode())
            script.SetAutoAttack(curMode, true);
    }
}

/// <summary>Switches the lock-on: while it is on, the hero keeps a living target. The list of targets forces it
/// on.</summary>
public class XUIBattleSettingLockOn : XUIBattleSetting
{
    /// <summary>The lock-on as the player has set it, restored when the list of targets closes.</summary>
    public static bool wasLockOn;

    static XUIBattleSettingLockOn? instance;

    public SceneObject? ON, OFF;

    KBattleScript? _script;

    /// <summary>Whether the target is kept. The setting lasts across fields.</summary>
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

/// <summary>A press aims at the next foe nearby.</summary>
public class XUINextTarget : XUIBattleSetting
{
    public override void Set(KBattleScript script) => SetClick(script.FindAnotherTarget);
}

/// <summary>A toggle without an effect of its own.</summary>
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

/// <summary>Mounts and dismounts.</summary>
public class XUIRide : XUIBattleSetting
{
    const float TutorialIdleSeconds = 5;

    public override void Set(KBattleScript script) => SetClick(() => Click(script));

    static void Click(KBattleScript script)
    {
        if (MainDataProvider.getDisplayConditionProvider()?.RideTutorial() == true)
            script.ResetIdle(TutorialIdleSeconds);
        else if (MainDataManager.getUnitDataManager()?.HasRide() != true)
        {
            PopupManager.ToastAlert(L.T("장착중인 탈것이 없습니다."));
            return;
        }
        script.Send(new vq.CMsgRideSet());
    }
}

/// <summary>Keeps the battle in its cut-scene mode while it is on show. Two of them don't add up: the first one to be
/// hidden ends the mode.</summary>
public class XUICutscene : Component
{
    protected override void OnEnabled() => KBattleScript.SetCutSceneMode(true);
    protected override void OnDisabled() => KBattleScript.SetCutSceneMode(false);
}
