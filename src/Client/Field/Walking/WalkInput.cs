using System.Numerics;

namespace Larkfield;

/// Lets the player lead a walker: a click sends him there, a button held down draws him after the pointer, and the arrow keys or
/// W, A, S and D lead him as the camera sees it (with Shift at a walk). A marker shows where he was sent.
public sealed class WalkInput : Component
{
    public Walker? walker;
    public FollowCamera? view;
    public ClickMarker? marker;

    /// Seconds after which a held button draws him along.
    const double Held = 0.22;

    double pressedAt;
    bool isPressed;

    protected override void OnUpdate()
    {
        if (!walker.Alive() || !view.Alive() || !view.Camera.Sees(walker.Object.Layer))
            return;   // behind a screen that covers the field he stands still
        if (Screen.TextInput == null)
            LeadByKeys();
        for (var i = 0; i < Input.Touches.Count; i++)
            if (Input.Touches[i].FingerId == 0)
                LeadByPointer(Input.Touches[i]);
    }

    void LeadByKeys()
    {
        var way = new Vector2(Axis(Key.Right, Key.D) - Axis(Key.Left, Key.A), Axis(Key.Up, Key.W) - Axis(Key.Down, Key.S));
        if (way == Vector2.Zero)
            return;
        var (sin, cos) = MathF.SinCos(view!.Yaw * MathF.PI / 180);
        way = Vector2.Normalize(new(way.X * cos + way.Y * sin, way.Y * cos - way.X * sin));
        walker!.Steer(Input.IsHeld(Key.Shift) ? way * (walker.walkSpeed / walker.runSpeed) : way);
        Hide();
    }

    static float Axis(Key one, Key other) => Input.IsHeld(one) || Input.IsHeld(other) ? 1 : 0;

    void LeadByPointer(in Touch touch)
    {
        if (touch.Phase == TouchPhase.Began)
        {
            isPressed = !Pointers.ObjectAt(touch.Position).Alive();
            pressedAt = Clock.RealTime;
            if (isPressed && FindGround(touch.Position, out var place) && walker!.GoTo(place) && marker.Alive())
                marker.Show(walker.Goal!.Value);
            return;
        }
        if (!isPressed || Clock.RealTime - pressedAt < Held)
            return;
        if (touch.Phase >= TouchPhase.Ended)
        {
            isPressed = false;
            return;
        }
        Hide();
        if (FindGround(touch.Position, out var ahead) && new Vector2(ahead.X - walker!.Transform.Position.X, ahead.Z - walker.Transform.Position.Z) is var way && way.Length() > 0.4f)
            walker.Steer(way * Math.Min(1, 0.3f / way.Length() + 0.25f));
    }

    void Hide()
    {
        if (marker.Alive())
            marker.Hide();
    }

    /// What is seen at this pixel.
    bool FindGround(Vector2 pixel, out Vector3 place) => Scenery.Raycast(view!.Camera.ScreenRay(pixel), out place, 120);
}
