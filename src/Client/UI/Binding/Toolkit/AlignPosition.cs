using System.Numerics;

namespace Larkfield;

/// <summary>Centres its visible children in a row around its own position, for example a guild emblem and a name.
/// Hidden and empty children take no space. Call `Reposition` after changing a child.</summary>
public class AlignPosition : Component
{
    readonly record struct Item(Vector3 size, Transform tr);

    static readonly List<Item> s_cache = [];

    /// <summary>The space between two neighbouring children.</summary>
    public float margin = 0.1f;

    /// <summary>Whether the children form a column, from bottom to top, instead of a row.</summary>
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

    // Measures a renderer without its rotation, because texts above units are always turned towards the camera.
    static Vector3 SizeUnturned(ModelRenderer renderer)
    {
        var turn = renderer.Transform.Rotation;
        renderer.Transform.Rotation = Quaternion.Identity;
        var size = renderer.WorldBounds.Size;
        renderer.Transform.Rotation = turn;
        return size;
    }

    // Divides by a scale. Where the scale is 0, the size stays unchanged.
    static Vector3 Div(Vector3 a, Vector3 b)
        => new(b.X == 0 ? a.X : a.X / b.X, b.Y == 0 ? a.Y : a.Y / b.Y, b.Z == 0 ? a.Z : a.Z / b.Z);
}
