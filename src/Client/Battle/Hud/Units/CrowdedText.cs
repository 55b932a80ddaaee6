using System.Numerics;

namespace Larkfield;

/// <summary>Moves a floating text down until it covers none that has just appeared at the same place. Otherwise, nobody could
/// read the numbers of a blow and a burn, or of several attackers.</summary>
public class CrowdedText : Component
{
    // The part of a line's height that digits cover.
    const float Digits = 0.8f;

    // How far a text may move, in UI units. In a hail of blows, numbers would otherwise leave the picture.
    const float Farthest = 110;

    static readonly List<CrowdedText> all = [];

    /// <summary>For how many seconds later texts leave the place of this one free.</summary>
    public float time = 0.3f;

    Vector3 place;
    Vector2 size;
    double freeFrom;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    protected override void OnStarted()
    {
        if (GetComponentAbove<UIRoot>() is not { } root || GetComponentBelow<Label>() is not { } label)
            return;
        var own = root.Transform.ToLocal(Transform.Position) + (GetComponentBelow<TweenPosition>().OrNull()?.to ?? default);
        (place, size) = (own, label.LocalSize * new Vector2(1, Digits));
        while (own.Y - place.Y < Farthest && all.Find(IsUnder) is { } other)
            place.Y = other.place.Y - (size.Y + other.size.Y) / 2;
        if (own.Y - place.Y >= Farthest)
            place = own;
        Transform.LocalPosition += place - own;
        freeFrom = Clock.GameTime + time;
    }

    bool IsUnder(CrowdedText other)
    {
        const float tolerance = 0.1f;
        var apart = Vector3.Abs(place - other.place);
        return other.freeFrom > Clock.GameTime && apart.X < (size.X + other.size.X) / 2
            && apart.Y < (size.Y + other.size.Y) / 2 - tolerance;
    }
}
