using System.Numerics;

namespace Larkfield;

/// <summary>Keeps the camera out of walls and hills, and out of the unit's head. The camera moves in front of an
/// obstacle. If that leaves too little room, it rises and looks down over the obstacle. It moves in at once and back
/// out slowly, so that it doesn't swing along a row of houses.</summary>
public sealed class CameraClearance
{
    /// <summary>Minimum width in metres of scenery that blocks the camera. Narrower objects fade out instead.</summary>
    public const float NarrowestWall = 6.5f;

    // The distance that the camera prefers to keep from the unit's head, and the smallest one that it accepts, in
    // metres.
    const float Comfortable = 3.2f, Least = 1.5f;

    // The camera's radius in metres, which keeps its near plane out of walls.
    const float Radius = 0.3f;

    const float SteepestPitch = 86, ClimbStep = 8;

    // A wall may hide the hero's body although his head is in view. If the camera has to rise by more than `SmallClimb` degrees for
    // the head, it rises further until it sees his knees, but by `MostForBody` degrees at most. After a small climb it doesn't, or it
    // would nod at each hillock.
    const float SmallClimb = 10, MostForBody = 16;

    static readonly Vector3 kneesBelowHead = new(0, -0.9f, 0);

    // To keep the hero in view, the camera rises by `climb` degrees and moves `shortening` metres closer.
    float climb, climbSpeed, shortening, shorteningSpeed;

    /// <summary>Moves the camera if scenery hides the hero from it.</summary>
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

    // Returns the smallest angle in degrees by which the camera must rise around the head to have enough room. If no
    // angle gives enough, as under a roof, returns the one with the most room.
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
                return ShowBody(arm, Narrow(arm, low, high, enough), most);
            if (room > bestRoom)
                (best, bestRoom) = (high, room);
        }
        return best;
    }

    // Finds a smaller angle between `tooLow` and `highEnough` that still leaves the camera enough room. Otherwise, the
    // camera would rise in visible steps of `ClimbStep` degrees.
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

    // Returns the angle at which the camera sees the hero's knees, too, or comes nearest to that. `climb` is enough for his head.
    static float ShowBody(in Arm arm, float climb, float most)
    {
        var (tooLow, highEnough) = (climb, Math.Min(most, climb + Math.Clamp(2 * (climb - SmallClimb), 0, MostForBody)));
        if (highEnough <= tooLow || arm.ShowsKnees(tooLow))
            return climb;
        for (var i = 0; i < 4; i++)
        {
            var middle = (tooLow + highEnough) / 2;
            if (arm.ShowsKnees(middle))
                highEnough = middle;
            else
                tooLow = middle;
        }
        return highEnough;
    }

    // The line from the hero's head to the intended position of the camera.
    readonly struct Arm(Vector3 head, Vector3 way, Vector3 right, float toward, IReadOnlyList<ModelRenderer> around)
    {
        public float Length => way.Length();

        public Quaternion Turn(float climb) => Quaternion.CreateFromAxisAngle(right, float.DegreesToRadians(climb));
        public Vector3 Direction(float climb) => Vector3.Transform(Vector3.Normalize(way), Turn(climb));

        // Returns how far from the hero's head the camera can be if it rises by `climb` degrees.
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

        // Returns whether no wall stands between the hero's knees and the camera if it rises by `climb` degrees.
        public bool ShowsKnees(float climb)
        {
            var knees = head + kneesBelowHead;
            var way = head + Direction(climb) * Room(climb) - knees;
            var ray = new Ray(knees, Vector3.Normalize(way));
            return !Contacts.Raycast(ray, out _, way.Length(), MotiveConst.MASK_LAYER_TERRAIN_BG)
                && !Scenery.Raycast(ray, out _, way.Length(), NarrowestWall, around);
        }
    }
}
