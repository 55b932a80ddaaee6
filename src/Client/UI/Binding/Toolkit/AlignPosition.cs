using System.Numerics;

namespace Larkfield;

/// <summary>Lines its children up around its own place, by what they show: a guild's sign and a name over a head. Those
/// that are hidden or show nothing take no room. Whoever changes one of them calls `Reposition`.</summary>
public class AlignPosition : Component
{
    readonly record struct Item(Vector3 size, Transform tr);

    static readonly List<Item> s_cache = [];

    /// <summary>Between two children.</summary>
    public float margin = 0.1f;

    /// <summary>In a column, upwards, and not in a row.</summary>
    public bool vertical;

    public void Reposition()
    {
        s_cache.Clear();
        foreach (var child in Object.Children)
            if (child.ActiveSelf && child.GetComponent<ModelRenderer>() is { } renderer)
                s_cache.Add(new(Div(SizeUnturned(renderer), Transform.LocalScale), child.Transform));
        var at = -0.5f * (s_cache.Sum(i => Along(i.size)) + margin * (s_cache.Count - 1));
        foreach (var (size, tr) in s_cache)
        {
            var middle = at + Along(size) / 2;
            tr.LocalPosition = vertical ? tr.LocalPosition with { Y = middle } : tr.LocalPosition with { X = middle };
            at += Along(size) + margin;
        }
        s_cache.Clear();
    }

    float Along(Vector3 size) => vertical ? size.Y : size.X;

    // Texts over heads turn with the camera.
    static Vector3 SizeUnturned(ModelRenderer renderer)
    {
        var turn = renderer.Transform.Rotation;
        renderer.Transform.Rotation = Quaternion.Identity;
        var size = renderer.WorldBounds.Size;
        renderer.Transform.Rotation = turn;
        return size;
    }

    // What is scaled to nothing keeps its size.
    static Vector3 Div(Vector3 a, Vector3 b)
        => new(b.X == 0 ? a.X : a.X / b.X, b.Y == 0 ? a.Y : a.Y / b.Y, b.Z == 0 ? a.Z : a.Z / b.Z);
}
