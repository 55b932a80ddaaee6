namespace Larkfield.Engine;

/// A clip's track on its way to the value that it moves.
static class TrackBinding
{
    /// Null when the track leads nowhere.
    public static Action<float>? Find(SceneObject player, ClipTrack track)
    {
        var o = track.path.Length == 0 ? player : player.Find(track.path).OrNull() ?? player.FindBone(track.path);
        if (!o.Alive())
            return null;
        var place = o.Transform;
        return track.member switch
        {
            "active" => v => o.SetActive(v >= 0.5f),
            "x" => v => place.LocalPosition = place.LocalPosition with { X = v },
            "y" => v => place.LocalPosition = place.LocalPosition with { Y = v },
            "z" => v => place.LocalPosition = place.LocalPosition with { Z = v },
            "turnX" => v => place.LocalEuler = place.LocalEuler with { X = v },
            "turnY" => v => place.LocalEuler = place.LocalEuler with { Y = v },
            "turnZ" => v => place.LocalEuler = place.LocalEuler with { Z = v },
            "scale" => v => place.LocalScale = new(v),
            "scaleX" => v => place.LocalScale = place.LocalScale with { X = v },
            "scaleY" => v => place.LocalScale = place.LocalScale with { Y = v },
            "scaleZ" => v => place.LocalScale = place.LocalScale with { Z = v },
            _ => FindMember(o, track.member),
        };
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
