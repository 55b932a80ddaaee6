using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Finds the properties that the tracks of a clip animate.</summary>
sealed class TrackBinding(SceneObject player)
{
    // The angles as set by the tracks. Angles read back from a rotation can differ: if x exceeds 90 degrees, y and z
    // flip.
    readonly Dictionary<Transform, Vector3> angles = [];

    /// <summary>Returns a setter for the property that the track animates. Null if the object or member doesn't
    /// exist.</summary>
    public Action<float>? Find(ClipTrack track)
    {
        var o = track.path.Length == 0 ? player : player.Find(track.path).OrNull() ?? player.FindBone(track.path);
        if (!o.Alive())
            return null;
        var transform = o.Transform;
        return track.member switch
        {
            "active" => v => o.SetActive(v >= 0.5f),
            "x" => v => transform.LocalPosition = transform.LocalPosition with { X = v },
            "y" => v => transform.LocalPosition = transform.LocalPosition with { Y = v },
            "z" => v => transform.LocalPosition = transform.LocalPosition with { Z = v },
            "turnX" => v => Turn(transform, 0, v),
            "turnY" => v => Turn(transform, 1, v),
            "turnZ" => v => Turn(transform, 2, v),
            "scale" => v => transform.LocalScale = new(v),
            "scaleX" => v => transform.LocalScale = transform.LocalScale with { X = v },
            "scaleY" => v => transform.LocalScale = transform.LocalScale with { Y = v },
            "scaleZ" => v => transform.LocalScale = transform.LocalScale with { Z = v },
            _ => FindMember(o, track.member),
        };
    }

    void Turn(Transform transform, int axis, float degrees)
    {
        if (!angles.TryGetValue(transform, out var now) || Angles.ToRotation(now) != transform.LocalRotation)
            // The stored angles are missing, or outdated because other code has rotated the object. Start from its
            // actual angles.
            now = transform.LocalEuler;
        now[axis] = degrees;
        transform.LocalEuler = angles[transform] = now;
    }

    static Action<float>? FindMember(SceneObject o, string name)
    {
        var dot = name.IndexOf('.');
        foreach (var component in o.Components)
        {
            if (dot >= 0 && component.GetType().Name != name[..dot])
                continue;
            switch (MemberTable.Of(component.GetType()).Find(name[(dot + 1)..]))
            {
                case Member<float> { CanWrite: true } number: return v => number.Write(component, v);
                case Member<bool> { CanWrite: true } flag: return v => flag.Write(component, v >= 0.5f);
                case Member<int> { CanWrite: true } whole: return v => whole.Write(component, (int)v);
            }
        }
        return null;
    }
}
