using System.Numerics;

namespace Larkfield;

/// Follows somebody at a distance and never through a wall; smaller things that come between fade. The right mouse button or Q and E turn it, the wheel brings it nearer.
/// When he runs to the side it comes round by itself, unless it was turned by hand a moment ago.
public sealed class FollowCamera : Component
{
    public Transform? target;

    /// What it looks at, above the target's place: from near and from afar.
    public float nearHeight = 1.2f, height = 1.6f;

    /// Metres from there, and how near and far the wheel can bring it.
    public float distance = 5.6f, nearest = 2, farthest = 14;

    /// Degrees: from above, and where it looks, north being 0.
    public float pitch = 8, yaw;
    public float lowest = -8, steepest = 68;

    /// How quickly it comes round by itself; 0 leaves it where it is.
    public float comesRound = 55;

    /// Degrees for a way across the whole screen.
    const float DragTurn = 240;
    const float KeyTurn = 130, FreeAfter = 2.5f;

    /// What it keeps from walls.
    const float Skin = 0.28f;

    readonly SeeThrough seeThrough = new();
    Camera view = null!;
    Vector3 pivot, pivotSpeed;
    float yawNow, yawSpeed, pitchNow, pitchSpeed, distanceNow, distanceSpeed, free = FreeAfter;
    bool isPlaced;

    public Camera Camera => view;

    /// Where it looks right now, in degrees.
    public float Yaw => yawNow;

    protected override void OnCreated() => view = Object.GetOrAddComponent<Camera>();

    protected override void OnDisabled() => seeThrough.End();

    /// Is behind its target at once, wherever it was.
    public void Place(float towards)
    {
        yaw = towards;
        isPlaced = false;
    }

    protected override void OnUpdate()
    {
        var turned = 0f;
        for (var i = 0; i < Input.Touches.Count; i++)
            if (Input.Touches[i] is { FingerId: 1, Phase: TouchPhase.Moved } touch)
            {
                turned += touch.Delta.X / Screen.Width * DragTurn;
                pitch -= touch.Delta.Y / Screen.Width * DragTurn;
                free = 0;
            }
        if (Screen.TextInput == null)
            turned += ((Input.IsHeld(Key.E) ? 1 : 0) - (Input.IsHeld(Key.Q) ? 1 : 0)) * KeyTurn * Clock.RealDelta;
        if (turned != 0)
            free = 0;
        yaw += turned;
        pitch = Math.Clamp(pitch, lowest, steepest);
        if (Input.Wheel.Y != 0 && !Pointers.Hovered.Alive())
            distance = Math.Clamp(distance * MathF.Exp(-Input.Wheel.Y * 0.14f), nearest, farthest);
    }

    protected override void OnLateUpdate()
    {
        if (!target.Alive())
            return;
        var seconds = Clock.GameDelta;
        var goal = target.Position + new Vector3(0, float.Lerp(nearHeight, height, Math.Clamp((distance - nearest) / 4, 0, 1)), 0);
        if (!isPlaced)
            (pivot, pivotSpeed, yawNow, pitchNow, distanceNow, isPlaced) = (goal, default, yaw, pitch, distance, true);
        ComeRound(seconds);
        pivot = Damping.Follow(pivot, ref pivotSpeed, goal, 0.04f + 0.018f * distance, seconds);
        yawNow = Damping.FollowAngle(yawNow, ref yawSpeed, yaw, 0.13f, seconds);
        pitchNow = Damping.Follow(pitchNow, ref pitchSpeed, pitch, 0.13f, seconds);
        var turn = Angles.ToRotation(new(pitchNow, yawNow, 0));
        var back = Vector3.Transform(-Vector3.UnitZ, turn);
        var room = FindRoom(back, turn);
        distanceNow = Damping.Follow(distanceNow, ref distanceSpeed, Math.Min(distance, room), room < distanceNow ? 0.06f : 0.35f, seconds);
        distanceNow = Math.Min(distanceNow, room);
        Transform.Position = pivot + back * distanceNow;
        Transform.Rotation = turn;
        seeThrough.Update(Transform.Position, pivot, Vector3.Transform(Vector3.UnitX * 0.2f, turn), seconds);
    }

    /// With somebody who runs past, as one turns one's head; not with who comes towards it.
    void ComeRound(float seconds)
    {
        free += seconds;
        if (free < FreeAfter)
            return;
        var side = pivotSpeed with { Y = 0 };
        var (sin, cos) = MathF.SinCos(yawNow * MathF.PI / 180);
        var across = side.X * cos - side.Z * sin;
        yaw += comesRound * Math.Clamp(across / 4, -1, 1) * Math.Min(1, (free - FreeAfter) * 2) * seconds;
    }

    /// How far back it can go until something stands between it and the one it follows.
    float FindRoom(Vector3 back, Quaternion turn)
    {
        var room = distance;
        var (right, up) = (Vector3.Transform(Vector3.UnitX, turn) * Skin, Vector3.Transform(Vector3.UnitY, turn) * Skin);
        for (var i = 0; i < 5; i++)
        {
            var aside = i switch { 0 => default, 1 => right, 2 => -right, 3 => up, _ => -up };
            if (Scenery.Raycast(new(pivot + aside, back), out var hit, room + Skin, SeeThrough.MostWidth))
                room = Math.Min(room, Math.Max(0.4f, Vector3.Distance(hit, pivot + aside) - Skin));
        }
        return room;
    }
}
