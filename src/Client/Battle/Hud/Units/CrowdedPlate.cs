using System.Numerics;

namespace Larkfield;

/// <summary>Hides a name over a head while it lies under a control of the HUD, or over the name of a nearer unit. It stands
/// beside the OverWorld that moves the name.</summary>
public class CrowdedPlate : Component
{
    const float LookEvery = 0.2f;

    // Units by which two names may overlap: the letters' outlines.
    const float Tolerance = 3;

    static readonly List<CrowdedPlate> all = [];

    double nextLook;
    bool isHidden;
    Bounds place;

    // Nearer units stand lower on the screen.
    bool IsNearerThan(CrowdedPlate other) => Transform.Position.Y < other.Transform.Position.Y;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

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
        isHidden = IsUnderControl(root) || all.Exists(other => !other.isHidden && other.IsNearerThan(this) && IsOver(other));
        Transform.LocalScale = isHidden ? Vector3.Zero : Vector3.One;
    }

    bool IsOver(CrowdedPlate other)
    {
        var common = Vector3.Min(place.Max, other.place.Max) - Vector3.Max(place.Min, other.place.Min);
        return common.X > Tolerance && common.Y > Tolerance;
    }

    bool IsUnderControl(UIRoot root)
    {
        var middle = new Vector2(place.Center.X, place.Center.Y) / root.PixelSizeAdjustment + Screen.Size / 2;
        return Pointers.ObjectAt(middle).OrNull()?.GetComponentAbove<Control>().Alive() == true;
    }
}

/// <summary>In a fight it shows a foe's name only while the hero aims at him: the names of a crowd would hide it.</summary>
public class XUINamedAsTarget : XUIHeroElement
{
    public SceneObject? shown;
    ZUnitObject? unit;

    public override void OnSetHero(ZUnitObject x) => unit = x;

    protected override void OnUpdate()
        => shown.OrNull()?.SetActive(KBattleScript.getSelectedUnitObject() is not { isBattleMode: true } hero || hero.target == unit);
}
