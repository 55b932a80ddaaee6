using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Moves an object to a target, starting fast and slowing down towards the end. The target can be changed
/// during the movement.</summary>
public abstract class Spring : Component
{
    [State] public Vector3 target;
    public float strength = 10;
    public bool ignoreTimeScale;

    /// <summary>Called at the end of the current movement. Starting a new movement removes it.</summary>
    public Action? onFinished;

    public bool IsMoving { get; private set; }

    private protected static T Begin<T>(SceneObject o, Vector3 target, float strength) where T : Spring, new()
    {
        var spring = o.GetOrAddComponent<T>();
        (spring.target, spring.strength, spring.onFinished, spring.IsMoving) = (target, strength, null, true);
        if (!spring.IsActiveAndEnabled)
            spring.Arrive();   // An inactive object isn't updated, so move it to the target at once.
        return spring;
    }

    public void Stop() => IsMoving = false;

    void Arrive()
    {
        IsMoving = false;
        MoveTo(target);
        onFinished?.Invoke();
    }

    private protected abstract void MoveTo(Vector3 position);

    protected override void OnLateUpdate()
    {
        if (!IsMoving)
            return;
        var offset = target - Transform.LocalPosition;
        if (offset.LengthSquared() < 0.05f)
            Arrive();
        else
            MoveTo(Transform.LocalPosition
                + offset * (1 - MathF.Exp(-strength * (ignoreTimeScale ? Clock.RealDelta : Clock.GameDelta))));
    }

    /// <summary>Slows down a movement, and returns the distance moved in the given time.</summary>
    public static Vector3 Dampen(ref Vector3 momentum, float strength, float seconds)
    {
        var rest = MathF.Exp(-strength * seconds);
        var moved = momentum * ((1 - rest) / strength);
        momentum *= rest;
        return moved;
    }
}

public sealed class SpringPosition : Spring
{
    /// <summary>Whether each movement also updates the scroll bars of the surrounding scroll view.</summary>
    public bool updateScrollView;

    public static SpringPosition Begin(SceneObject o, Vector3 localPosition, float strength)
        => Begin<SpringPosition>(o, localPosition, strength);

    private protected override void MoveTo(Vector3 position)
    {
        Transform.LocalPosition = position;
        if (updateScrollView && GetComponentAbove<ScrollView>() is { } view)
            view.UpdateScrollBars();
    }
}

/// <summary>Scrolls the panel on the same object smoothly to a target position.</summary>
public sealed class SpringPanel : Spring
{
    public static SpringPanel Begin(SceneObject panel, Vector3 localPosition, float strength)
    {
        var at = panel.Transform.LocalPosition;
        if (panel.GetComponent<ScrollView>() is { } view)
            localPosition = new(view.CanMoveHorizontally ? localPosition.X : at.X,
                view.CanMoveVertically ? localPosition.Y : at.Y, at.Z);
        var spring = Begin<SpringPanel>(panel, localPosition, strength);
        spring.ignoreTimeScale = true;
        return spring;
    }

    private protected override void MoveTo(Vector3 position)
    {
        var offset = position - Transform.LocalPosition;
        if (Object.GetComponent<ScrollView>() is { } view)
        {
            view.Glide(offset);
            return;
        }
        Transform.LocalPosition = position;
        if (Object.GetComponent<Panel>() is { } panel)
            panel.clipOffset -= new Vector2(offset.X, offset.Y);
    }
}
