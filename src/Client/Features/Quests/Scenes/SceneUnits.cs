namespace Larkfield;

/// <summary>Helpers for the classes that play quest scenes. A step's position is a named spot of the field or, if none
/// is given, the local position of the step's object.</summary>
static class SceneUnits
{
    public const string NoUnit = "NO UNIT : ";

    // Seconds to wait for a unit's model before the scene continues without it.
    const float Patience = 4;

    static readonly int vertical = Animator.StringToHash("Vertical"), loop = Animator.StringToHash("Loop");

    public static int IndexOf(string key) => MainDataProvider.getGuidProvider()?.getInfoByKey2(key) ?? 0;

    public static vq.GPoint PointOf(Transform step)
    {
        var at = step.LocalPosition;
        return new((int)(at.X * 1000), (int)(at.Z * 1000), (int)(at.Y * 1000));
    }

    /// <summary>Returns the position of the field's spot with this name, or null if there is none. If `spot` is empty,
    /// returns the position of the cut scene's step.</summary>
    public static vq.GPoint? PointOf(Component step, string spot)
        => spot == "" ? PointOf(step.Transform)
            : KBattleScript.GetSpotPos(spot) is { } found ? new vq.GPoint(found.X, found.Y, found.Z) : null;

    /// <summary>Moves a unit to the named spot of the field, or to the step itself if `spot` is empty. If the field has
    /// no such spot, the unit stays where it is.</summary>
    public static void Place(NPCUnitObject unit, Component step, string spot)
    {
        if (spot == "")
        {
            unit.SetPosition(PointOf(step.Transform));
            unit.mgo.SetRotation3(step.Transform.LocalRotation);
        }
        else if (KBattleScript.GetSpotPos(spot) is { } found)
        {
            unit.SetPosition(new(found.X, found.Y, found.Z));
            unit.mgo.SetRotation3(Angles.ToRotation(new(0, found.DAngle / -10f + 90, 0)));
        }
        else
        {
            Log.Error($"The field has no spot {spot} for {step.Object.Path}");
        }
    }

    public static void Show(NPCUnitObject unit, bool on)
    {
        if (unit.mgo.rt.Alive())
            unit.mgo.rt.Object.SetActive(on);
    }

    /// <summary>Shows a unit that an earlier step created, and resets its animation.</summary>
    public static void ShowAgain(NPCUnitObject unit)
    {
        Show(unit, true);
        unit.mgo.SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
    }

    /// <summary>Runs `ready` once: when the unit's model has loaded, or after a timeout.</summary>
    public static void WhenReady(Component host, NPCUnitObject unit, Action ready)
    {
        var isDone = false;
        unit.mgo.AddOnRealizedChanged(() =>
        {
            if (unit.mgo.IsRealized)
                Finish();
        });
        if (!isDone)
            VLUtil.Invoke2(host, () =>
            {
                if (isDone)
                    return;
                Log.Error($"The model of {unit.mgo.rt.OrNull()?.Object.Name} doesn't come");
                Finish();
            }, Patience, "");

        void Finish()
        {
            if (isDone)
                return;
            isDone = true;
            ready();
        }
    }

    /// <summary>Makes the unit always show its most detailed model, for close-up shots.</summary>
    public static void KeepDetail(NPCUnitObject unit)
    {
        if (unit.mgo.gameObject.OrNull()?.GetComponentBelow<LODGroup>(includeInactive: true) is not { } group)
            return;
        if (group.Levels is [var finest, _, ..])
            group.Levels = [new() { height = 0.01f, renderers = finest.renderers }];
        foreach (var skin in (string[])["Skin1", "Skin2"])
            group.Object.Find(skin).OrNull()?.SetActive(false);
    }

    /// <summary>Turns the unit towards a point and makes it walk there. Runs `arrived` once, even if the unit can't
    /// walk.</summary>
    public static void Walk(NPCUnitObject unit, vq.GPoint to, float seconds, float pace, Action arrived)
    {
        var at = unit.mgo.rt.Alive() ? PointOf(unit.mgo.rt) : default;
        var yaw = MathF.Atan2(to.Y - at.Y, to.X - at.X) * (-180 / MathF.PI) + 90;
        unit.mgo.SetRotation3(Angles.ToRotation(new(0, yaw, 0)));
        unit.SetMove(to, seconds);
        if (!unit.move)
        {
            arrived();   // a unit without a model doesn't walk but is moved there immediately
            return;
        }
        unit.OnMoveEnd(() =>
        {
            unit.SetAnimFloat(vertical, 0, 0);
            arrived();
        });
        unit.SetAnimFloat(vertical, pace, seconds);
    }

    public static void Emote(NPCUnitObject unit, string emotion, float seconds, bool isLoop)
    {
        unit.SetAnimState(Animator.StringToHash(emotion));
        unit.SetAnimBool(loop, isLoop);
        if (seconds > 0 && MainDataManager.instance.OrNull() is { } hub)
            VLUtil.Invoke2(hub, () =>
            {
                if (unit.mgo.gameObject.Alive())
                    unit.SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
            }, seconds, "");
    }

    /// <summary>Shows or hides a unit's weapons.</summary>
    public static void ShowWeapons(NPCUnitObject unit, bool on)
    {
        foreach (var item in unit.mgo.gameObject.OrNull()?.GetComponentBelow<ShortCutListPreset>().OrNull()?.GetItems() ?? [])
            if (item.atName is "WEAPON_R" or "WEAPON_L" && item.tr.Alive())
                item.tr.Object.SetActive(on);
    }
}
