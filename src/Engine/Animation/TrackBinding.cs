using System.Collections.Concurrent;
using System.Linq.Expressions;

namespace Larkfield.Engine;

/// A clip's track on its way to the value that it moves.
static class TrackBinding
{
    static readonly ConcurrentDictionary<(Type, string), Action<object, float>> setters = new();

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
            if (dot >= 0 && component.GetType().Name != name[..dot] || SetterOf(component.GetType(), name[(dot + 1)..]) is not { } set)
                continue;
            return v => { if (!component.IsDestroyed) set(component, v); };
        }
        return null;
    }

    /// Compiled, so that no number has to be wrapped in an object each frame.
    static Action<object, float>? SetterOf(Type type, string name)
    {
        if (setters.TryGetValue((type, name), out var known))
            return known;
        if (MemberTable.Of(type).Find(name) is not { Set: not null } member || member.Type != typeof(float) && member.Type != typeof(bool) && member.Type != typeof(int))
            return null;
        var (owner, value) = (Expression.Parameter(typeof(object)), Expression.Parameter(typeof(float)));
        var converted = member.Type == typeof(bool) ? Expression.GreaterThanOrEqual(value, Expression.Constant(0.5f)) : (Expression)Expression.Convert(value, member.Type);
        var target = Expression.MakeMemberAccess(Expression.Convert(owner, member.Info.DeclaringType!), member.Info);
        return setters[(type, name)] = Expression.Lambda<Action<object, float>>(Expression.Assign(target, converted), owner, value).Compile();
    }
}
