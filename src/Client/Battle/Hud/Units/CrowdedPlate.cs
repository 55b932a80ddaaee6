using System.Numerics;

namespace Larkfield;

/// <summary>Marks a HUD widget over which no unit names may appear. Buttons and other controls don't need this
/// mark.</summary>
public class KeepsNamesOff : Component
{
    internal static readonly List<KeepsNamesOff> All = [];

    protected override void OnEnabled() => All.Add(this);
    protected override void OnDisabled() => All.Remove(this);
}

/// <summary>Hides a unit's name while it is behind a control of the HUD or the name of a nearer unit. Belongs on the
/// same object as the `OverWorld` that moves the name.</summary>
public class CrowdedPlate : Component
{
    const float LookEvery = 0.2f;

    // How far a unit's name may overlap a nearer one before it is hidden, in UI units.
    const float Tolerance = 3;

    static readonly List<CrowdedPlate> all = [];

    double nextLook;
    bool isHidden;
    Bounds place;

    // The names of nearer units are lower on the screen.
    bool IsNearerThan(CrowdedPlate other) => Transform.Position.Y < other.Transform.Position.Y;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    // Must not allocate memory, because it runs for up to a hundred name plates.
    protected override void OnLateUpdate()
    {
        if (Clock.GameTime < nextLook || GetComponentAbove<UIRoot>() is not { } root)
            return;
        nextLook = Clock.GameTime + LookEvery;
        var name = Bounds.OfWidgets(Object, Transform);
        if (name.IsNothing || GetComponent<Panel>() is { alpha: 0 })
        {
            place = Bounds.Nothing;
            return;
        }
        var at = root.Transform.ToLocal(Transform.Position);
        place = new() { Min = name.Min + at, Max = name.Max + at };
        isHidden = IsUnderControl(root) || IsUnderMark(root) || IsUnderNearerName();
        Transform.LocalScale = isHidden ? Vector3.Zero : Vector3.One;
    }

    bool IsUnderMark(UIRoot root)
    {
        foreach (var mark in KeepsNamesOff.All)
            if (IsOver(Bounds.OfWidgets(mark.Object, root.Transform)))
                return true;
        return false;
    }

    bool IsUnderNearerName()
    {
        foreach (var other in all)
            if (!other.isHidden && other.IsNearerThan(this) && IsOver(other.place))
                return true;
        return false;
    }

    bool IsOver(in Bounds other)
    {
        var common = Vector3.Min(place.Max, other.Max) - Vector3.Max(place.Min, other.Min);
        return common.X > Tolerance && common.Y > Tolerance;
    }

    bool IsUnderControl(UIRoot root)
        => IsControl(place.Min.X, root) || IsControl(place.Center.X, root) || IsControl(place.Max.X, root);

    // Whether a control, such as a button, is in front of the unit's name at this x position.
    bool IsControl(float x, UIRoot root)
    {
        var pixel = new Vector2(x, place.Center.Y) / root.PixelSizeAdjustment + Screen.Size / 2;
        return Pointers.ObjectAt(pixel).OrNull()?.GetComponentAbove<Control>().Alive() == true;
    }
}

/// <summary>During a fight, shows a unit's name only while it is the hero's target, because the names of a crowd would
/// hide the fight. While the hero is dead, no name is shown.</summary>
public class XUINamedAsTarget : XUIHeroElement
{
    public SceneObject? shown;
    ZUnitObject? unit;

    public override void OnSetHero(ZUnitObject x) => unit = x;

    protected override void OnUpdate()
    {
        var isOneOfMany = KBattleScript.getSelectedUnitObject() is { } hero
            && (hero.isDead || hero.isBattleMode && hero.target != unit && !IsUnmarkedRival(hero));
        shown.OrNull()?.SetActive(!isOneOfMany);
    }

    // In the wood of two sides, the small map doesn't show rivals. Their names warn a hero who hunts there.
    bool IsUnmarkedRival(ZUnitObject hero) => KBattleScript.CurrentStageType == "RVR" && unit?.x.CampIndex != hero.x.CampIndex;
}
