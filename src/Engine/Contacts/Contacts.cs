namespace Larkfield.Engine;

/// <summary>Tests rays against all colliders, including triggers. Doesn't allocate.</summary>
public static partial class Contacts
{
    static readonly List<Collider> colliders = [];
    static readonly List<Body> bodies = [];

    static Contacts() => Frame.Every(FramePhase.Contacts, Step);

    /// <summary>Finds the nearest hit. `layers` is a bit mask of the layers to test.</summary>
    public static bool Raycast(in Ray ray, out RayHit hit, float reach = float.PositiveInfinity, int layers = -1)
    {
        hit = default;
        foreach (var collider in colliders)
            if ((layers & 1 << collider.Object.Layer) != 0 && collider.Raycast(ray, reach, out var found))
                (hit, reach) = (found, found.Distance);
        return hit.Collider.Alive();
    }

    /// <summary>Finds the nearest hits and sorts them by distance. Returns their number, which is limited by the length
    /// of `hits`. `layers` is a bit mask of the layers to test.</summary>
    public static int RaycastAll(in Ray ray, Span<RayHit> hits, float reach = float.PositiveInfinity, int layers = -1)
    {
        var count = 0;
        foreach (var collider in colliders)
        {
            if ((layers & 1 << collider.Object.Layer) == 0 || !collider.Raycast(ray, reach, out var found))
                continue;
            if (count == hits.Length)
            {
                if (count == 0 || hits[^1].Distance <= found.Distance)
                    continue;
                count--;   // The list is full, so drop the farthest hit.
            }
            var at = count++;
            for (; at > 0 && hits[at - 1].Distance > found.Distance; at--)
                hits[at] = hits[at - 1];
            hits[at] = found;
        }
        return count;
    }

    internal static void Add(Collider collider)
    {
        collider.slot = colliders.Count;
        colliders.Add(collider);
    }

    internal static void Remove(Collider collider)
    {
        var last = colliders[^1];
        colliders[last.slot = collider.slot] = last;
        colliders.RemoveAt(colliders.Count - 1);
    }

    internal static void Add(Body body) => bodies.Add(body);
    internal static void Remove(Body body) => bodies.Remove(body);

    static void Step()
    {
        foreach (var body in bodies)
            body.Fall();
        FindTouching();
        TellAll();
    }
}
