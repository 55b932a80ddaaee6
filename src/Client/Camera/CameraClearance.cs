using System.Numerics;

namespace Larkfield;

/// <summary>Keeps the camera out of walls and hills, and out of the unit's head. An obstacle pulls the camera in front
/// of it. Where that would leave too little room, the camera climbs and looks down over the obstacle. It moves in at
/// once and out slowly, so that it doesn't swing along a row of houses.</summary>
public sealed class CameraClearance
{
    /// <summary>Scenery at least this wide holds the camera off; narrower things fade.</summary>
    public const float NarrowestWall = 6.5f;

    // Metres of free room between the head and the camera: the camera climbs to get the first, and never has less than
    // the second while it can climb.
    const float Comfortable = 3.2f, Least = 1.5f;

    // Half the width of the camera: its near plane must stay out of the wall, too.
    const float Radius = 0.3f;

    const float SteepestPitch = 86, ClimbStep = 8;

    // How far the camera has risen around the head, in degrees, and how much closer it has come, in metres.
    float climb, climbSpeed, shortening, shorteningSpeed;

    /// <summary>Moves the pose out of the scenery. `toward` is the share of the way from an obstacle to the head by
    /// which the camera stays in front of it; `around` the scenery that it may meet.</summary>
    public void Apply(Vector3 head, ref CameraResult pose, float toward, bool snaps, IReadOnlyList<ModelRenderer> around)
    {
        var arm = new Arm(head, pose.pos - head, Vector3.Transform(Vector3.UnitX, pose.rot), toward, around);
        var room = arm.Room(0);
        var needed = room < Math.Min(Comfortable, arm.Length) ? FindClimb(arm) : 0;
        climb = snaps ? needed
            : Damping.Follow(climb, ref climbSpeed, needed, needed > climb ? 0.18f : 0.5f, Clock.GameDelta);
        if (climb < 0.01f)
            climb = 0;
        else
            room = arm.Room(climb);
        if (room < Math.Min(Least, arm.Length) && climb != needed)
        {
            climb = needed;
            climbSpeed = 0;
            room = arm.Room(climb);
        }

        var lacking = arm.Length - room;
        shortening = snaps ? lacking : Damping.Follow(shortening, ref shorteningSpeed, lacking, 0.4f, Clock.GameDelta);
        if (shortening < lacking)
        {
            shortening = lacking;
            shorteningSpeed = 0;
        }
        var length = Math.Max(arm.Length - shortening, Math.Min(room, Least));
        pose.pos = head + arm.Direction(climb) * length;
        pose.rot = arm.Turn(climb) * pose.rot;
    }

    // The smallest climb that gives room enough; under a roof, the one that gives the most.
    static float FindClimb(in Arm arm)
    {
        var enough = Math.Min(Comfortable, arm.Length);
        var most = SteepestPitch - float.RadiansToDegrees(MathF.Asin(Math.Clamp(arm.Direction(0).Y, -1, 1)));
        var (best, bestRoom) = (0f, arm.Room(0));
        for (var low = 0f; low < most; low += ClimbStep)
        {
            var high = Math.Min(low + ClimbStep, most);
            var room = arm.Room(high);
            if (room >= enough)
                return Narrow(arm, low, high, enough);
            if (room > bestRoom)
                (best, bestRoom) = (high, room);
        }
        return best;
    }

    // Bisects, so that the camera doesn't climb in visible steps.
    static float Narrow(in Arm arm, float tooLow, float highEnough, float enough)
    {
        for (var i = 0; i < 3; i++)
        {
            var middle = (tooLow + highEnough) / 2;
            if (arm.Room(middle) >= enough)
                highEnough = middle;
            else
                tooLow = middle;
        }
        return highEnough;
    }

    // The line from the head to the camera's intended position. Climbing rotates it about the camera's right axis.
    readonly struct Arm(Vector3 head, Vector3 way, Vector3 right, float toward, IReadOnlyList<ModelRenderer> around)
    {
        public float Length => way.Length();

        public Quaternion Turn(float climb) => Quaternion.CreateFromAxisAngle(right, float.DegreesToRadians(climb));
        public Vector3 Direction(float climb) => Vector3.Transform(Vector3.Normalize(way), Turn(climb));

        // The free distance from the head at an angle of climb.
        public float Room(float climb)
        {
            var direction = Direction(climb);
            var room = Length;
            if (Contacts.Raycast(new(head, direction), out var hit, Length, MotiveConst.MASK_LAYER_TERRAIN_BG))
                room = hit.Distance * (1 - toward);

            var up = Vector3.Cross(right, direction);
            foreach (var aside in (ReadOnlySpan<Vector3>)[default, right, -right, up, -up])
            {
                var ray = new Ray(head, Vector3.Normalize(direction * Length + aside * Radius));
                if (Scenery.Raycast(ray, out var point, Length + Radius, NarrowestWall, around))
                    room = Math.Min(room, Math.Max(0, Vector3.Distance(point, head) - Radius));
            }
            return room;
        }
    }
}
