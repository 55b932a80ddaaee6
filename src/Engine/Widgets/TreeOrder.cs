namespace Larkfield.Engine;

/// <summary>Compares two objects by their order in the scene tree. Parents come before their children.</summary>
static class TreeOrder
{
    public static int Compare(SceneObject a, SceneObject b)
    {
        if (ReferenceEquals(a, b))
            return 0;
        var (depthA, depthB) = (Depth(a), Depth(b));
        var (x, y) = (a, b);
        for (var i = depthA; i > depthB; i--)
            x = x.Parent!;
        for (var i = depthB; i > depthA; i--)
            y = y.Parent!;
        if (ReferenceEquals(x, y))
            return depthA.CompareTo(depthB);
        while (!ReferenceEquals(x.Parent, y.Parent))
            (x, y) = (x.Parent!, y.Parent!);
        if (!ReferenceEquals(x.Parent, null) || x.Scene == y.Scene)
            return x.SiblingIndex.CompareTo(y.SiblingIndex);
        return SceneOrder(x).CompareTo(SceneOrder(y));
    }

    // Objects that are kept across scenes come last, so that they are drawn on top.
    static int SceneOrder(SceneObject root) => root.Scene is { Index: >= 0 } scene ? scene.Index : int.MaxValue;

    static int Depth(SceneObject o)
    {
        var depth = 0;
        for (var at = o.Parent; !ReferenceEquals(at, null); at = at.Parent)
            depth++;
        return depth;
    }
}
