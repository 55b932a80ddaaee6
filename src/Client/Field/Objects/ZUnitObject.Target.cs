using System.Numerics;

namespace Larkfield;

// A unit's target, the units that target it, and the camera settings for targets of different sizes.
public partial class ZUnitObject
{
    /// <summary>The camera parameters of one camera view: the default, and one set for each size of target, from small
    /// to very large.</summary>
    public struct CameraXXX
    {
        public ICameraParam? defaultUnitCameraOption;
        public ICameraParam? cameraOptionForSmall, cameraOptionForNoraml, cameraOptionForBig, cameraOptionForBigger;
    }

    const byte Small = 0, Normal = 1, Big = 2, Bigger = 3;

    // Maximum distance in metres at which the camera keeps a target in view.
    const float FocusDistance = 30;

    // Seconds from the end of a fight until the unit leaves its battle stance.
    const float StanceDelay = 0.1f;

    /// <summary>The unit's previous target, which it had until the game time `prevTargetTime`.</summary>
    public ZUnitObject? prevTarget;
    public double prevTargetTime;

    /// <summary>The camera uses special parameters for a large target that is closer than this, in metres.</summary>
    public float bossDistance = 50;
    public UnitSettingByHeight? BVunitSetting, QVunitSetting, BVRideunitSetting, QVRideunitSetting;

    readonly HashSet<ZUnitObject> aimMe = [];
    ZUnitObject? _target;
    CameraXXX backView, quarterView, backViewRide, quarterViewRide;

    // The camera parameters for the current target or, during a fight, for the last one.
    ICameraParam? last;

    // The effects that mark the current target belong to this context. It ends when the target changes.
    IXContext? targettingContext;
    IXContext? currentMainTargetedContext;

    public event evt? eventTargetChanged, eventAimedChanged;
    public event eventChangedZ_t? eventMainTargetedChanged;

    /// <summary>The unit's target. To change it, use `SetTarget`, which also updates the camera and the
    /// effects.</summary>
    public ZUnitObject? target
    {
        get => _target;
        set
        {
            if (value == _target)
                return;
            _target?.SetAimedBy(this, false);
            value?.SetAimedBy(this, true);
            if (value == null)
            {
                prevTarget = _target;
                prevTargetTime = Clock.GameTime;
            }
            _target = value;
        }
    }

    public bool IsAimMe => aimMe.Count > 0;
    public bool isBattleMode => x.BattleMode;

    public HashSet<ZUnitObject> GetAimedMe() => aimMe;

    void SetAimedBy(ZUnitObject attacker, bool isAiming)
    {
        if (isAiming)
            aimMe.Add(attacker);
        else
            aimMe.Remove(attacker);
        eventAimedChanged?.Invoke();
    }

    /// <summary>Marks this unit as the target of the player's hero. The mark disappears when `context` ends.</summary>
    public void SetMainTargeted(IXContext context)
    {
        currentMainTargetedContext = context;
        eventMainTargetedChanged?.Invoke();
    }

    public bool IsMainTargetted() => currentMainTargetedContext is { isEnd: false };

    /// <summary>Changes the target and updates the camera and effects. Call it with the current target to update the
    /// camera after a change of view or mount.</summary>
    public void SetTarget(ZUnitObject? t)
    {
        targettingContext?.setEnd();
        targettingContext = null;

        var isNew = t != null && t != target;
        target = t;
        if (isNew && testXB is KBattleScript scene)
            scene.NotifySetTrackingOnoffChanged();

        if (!x.BattleMode || t != null && !CameraControl.battleCamera)
            last = null;
        else if (t != null)
            last = BattleCameraFor(t, currentView.cameraOptionForNoraml);
        currentCameraParam = last ?? currentView.defaultUnitCameraOption;
        eventTargetChanged?.Invoke();

        if (t != null && jobConfigSet.AGGRO_EFFECTS is { Length: > 0 } effects)
            PlayAggroEffects(effects, t);
    }

    void PlayAggroEffects(ushort[] effects, ZUnitObject t)
    {
        targettingContext = Derive();
        foreach (var id in effects)
            if (KBattleScript.GetSkillPreset(id) is { } preset)
                preset.OnInvoke(testXB, t, targettingContext);
    }

    public void SetBattleMode(bool on)
    {
        x.BattleMode = on;
        ShowNamePlate();
        if (on)
            mgoUnit.SetAnimFloat(MotiveConst.ANIM_FLOAT_BATTLE_MODE, 1, 0);
        else
            mgoUnit.SetAnimFloatDelay(MotiveConst.ANIM_FLOAT_BATTLE_MODE, 0, StanceDelay);
        if (!CameraControl.battleCamera)
            return;

        var view = currentView;
        if (!on)
        {
            currentCameraParam = view.defaultUnitCameraOption;
            last = null;
        }
        else if (target == null)
            currentCameraParam = view.cameraOptionForNoraml;
        else
            currentCameraParam = last = BattleCameraFor(target, view.defaultUnitCameraOption);
    }

    // --- Choosing the settings of the camera that follows this unit

    public ICameraParam? currentCameraParam { get; set; }

    public IVObjectForCamera? focusTarget => target is { isDead: false } t && DistanceTo(t) <= FocusDistance ? t : null;

    public UnitSettingByHeight? unitSetting => CameraControl.isBackViewMode ? BVunitSetting : QVunitSetting;

    public IUserCameraControlParam? userCameraControlParam => x.BattleMode && CameraControl.battleCamera
        ? unitSetting?.inBattleControlParam
        : unitSetting?.nonBattleControlParam;

    public CameraXXX currentView => x.RIDING != 0
        ? CameraControl.isBackViewMode ? backViewRide : quarterViewRide
        : CameraControl.isBackViewMode ? backView : quarterView;

    public ICameraParam? GetBackViewRideCamera() => backViewRide.defaultUnitCameraOption;

    /// <summary>Returns the distance between the display positions in metres.</summary>
    public float DistanceTo(IDisplayPosition other) => Vector3.Distance(displayPosition, other.displayPosition);

    // Returns the camera settings for a fight against a target of this size, or `otherwise` if there are none.
    ICameraParam? BattleCameraFor(ZUnitObject t, ICameraParam? otherwise) => t.jobConfigSet.HEIGHT_TYPE switch
    {
        Small => currentView.cameraOptionForSmall,
        Normal => currentView.cameraOptionForNoraml,
        Big when DistanceTo(t) < bossDistance => currentView.cameraOptionForBig,
        Bigger when DistanceTo(t) < bossDistance => currentView.cameraOptionForBigger,
        _ => otherwise,
    };

    void ChooseUnitSettings(FieldSetting f)
    {
        if (jobConfigSet.HEIGHT_TYPE > Bigger)
            Log.Error("Unknown Type");
        (BVunitSetting, QVunitSetting, BVRideunitSetting, QVRideunitSetting) = jobConfigSet.HEIGHT_TYPE switch
        {
            Small => (f.BVsmallUnitSetting, f.QVsmallUnitSetting, f.BVRidesmallUnitSetting, f.QVRidesmallUnitSetting),
            Big => (f.BVbigUnitSetting, f.QVbigUnitSetting, f.BVRidebigUnitSetting, f.QVRidebigUnitSetting),
            Bigger =>
                (f.BVbiggerUnitSetting, f.QVbiggerUnitSetting, f.BVRidebiggerUnitSetting, f.QVRidebiggerUnitSetting),
            _ => (f.BVnormalUnitSetting, f.QVnormalUnitSetting, f.BVRidenormalUnitSetting, f.QVRidenormalUnitSetting),
        };
    }

    public void InitCamera()
    {
        backView = InitCamera2(BVunitSetting?.cameraOption, jobConfigSet.CAMERA_WALK_BACK_VIEW);
        quarterView = InitCamera2(QVunitSetting?.cameraOption, jobConfigSet.CAMERA_WALK_QUARTER_VIEW);
        backViewRide = InitCamera2(BVRideunitSetting?.cameraOption, jobConfigSet.CAMERA_WALK_BACK_VIEW);
        quarterViewRide = InitCamera2(QVRideunitSetting?.cameraOption, jobConfigSet.CAMERA_WALK_QUARTER_VIEW);
        currentCameraParam = currentView.defaultUnitCameraOption;
    }

    public static CameraXXX InitCamera2(ICameraParam? def, vq.CameraWalkForHeight? walk)
    {
        return new()
        {
            defaultUnitCameraOption = def,
            cameraOptionForSmall = OverDefault(walk?.SMALL_TARGET),
            cameraOptionForNoraml = OverDefault(walk?.NORMAL_TARGET),
            cameraOptionForBig = OverDefault(walk?.BIG_TARGET),
            cameraOptionForBigger = OverDefault(walk?.BIGGER_TARGET),
        };

        ICameraParam? OverDefault(ushort? id) => KBattleScript.worldParam.GetCameraOptionOverrideDefault(id ?? 0, def);
    }
}
