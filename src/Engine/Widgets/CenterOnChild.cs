using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Scrolls a view so that one child of this object is centred: the closest one after a drag, or the one that
/// code selects.</summary>
public sealed class CenterOnChild : Component
{
    public float springStrength = 8;

    /// <summary>Called when the view starts to scroll to a child, with that child.</summary>
    public Action<SceneObject>? onCenter;

    /// <summary>Called when the view has finished scrolling to `CenteredObject`.</summary>
    public Action? onFinished;

    ScrollView? view;

    public SceneObject? CenteredObject { get; private set; }

    protected override void OnEnabled()
    {
        view = GetComponentAbove<ScrollView>();
        if (view.Alive())
            view.onDragFinished += Recenter;
    }

    protected override void OnDisabled()
    {
        if (view.Alive())
            view.onDragFinished -= Recenter;
    }

    /// <summary>Centres the child that would be closest to the centre when the current scrolling ends.</summary>
    public void Recenter()
    {
        if (!view.Alive())
            return;
        var momentum = view.currentMomentum;
        var corners = view.Panel.WorldCorners;
        var aim = (corners[0] + corners[2]) * 0.5f - Spring.Dampen(ref momentum, 9, 2) * view.momentumAmount;
        var best = float.MaxValue;
        SceneObject? nearest = null;
        foreach (var child in Object.Children)
        {
            var distance = (child.Transform.Position - aim).LengthSquared();
            if (child.ActiveSelf && distance < best)
                (best, nearest) = (distance, child);
        }
        if (nearest.Alive())
            CenterOn(nearest);
    }

    public void CenterOn(SceneObject child)
    {
        if (!view.Alive())
            view = GetComponentAbove<ScrollView>();
        if (!view.Alive())
            return;
        CenteredObject = child;
        view.StopMoving();
        var region = view.Panel.FinalClipRegion;
        var offset = new Vector3(region.X, region.Y, 0) - child.Transform.MatrixTo(view.Transform).Translation;
        if (!view.CanMoveHorizontally)
            offset.X = 0;
        if (!view.CanMoveVertically)
            offset.Y = 0;
        var spring = SpringPanel.Begin(view.Object, view.Transform.LocalPosition + offset with { Z = 0 }, springStrength);
        if (spring.IsMoving)
            spring.onFinished = onFinished;
        onCenter?.Invoke(child);
    }
}
