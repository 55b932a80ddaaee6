using System.Numerics;

namespace Larkfield.Engine;

public readonly record struct BoundingSphere(Vector3 Center, float Radius);

/// <summary>Reports when spheres enter or leave a camera's view. It checks them in each frame before drawing, until it
/// is disposed. All spheres start as not visible. It also works without a window.</summary>
public sealed class CullingGroup : IDisposable
{
    static readonly List<CullingGroup> all = [];

    bool[] seen = [];

    static CullingGroup() => Frame.Every(FramePhase.Layout, UpdateAll);

    public CullingGroup() => all.Add(this);

    public Camera? Camera { get; set; }

    /// <summary>The spheres to check. They are read in each frame, so the array can be modified directly.</summary>
    public BoundingSphere[] Spheres { get; set; } = [];

    /// <summary>Called when one of the `Spheres` becomes visible or hidden, with its index and whether it is now
    /// visible.</summary>
    public Action<int, bool>? OnChanged { get; set; }

    public bool IsVisible(int index) => index < seen.Length && seen[index];

    public void Dispose()
    {
        Camera = null;
        all.Remove(this);
    }

    static void UpdateAll()
    {
        for (var i = all.Count - 1; i >= 0; i--)   // backwards, because a handler may dispose of any group
            if (i < all.Count)
                all[i].Update();
    }

    void Update()
    {
        if (!Camera.Alive())
            return;
        var (view, spheres) = (new Frustum(Camera.WorldToClip), Spheres);
        if (seen.Length < spheres.Length)
            Array.Resize(ref seen, spheres.Length);
        for (var i = 0; i < spheres.Length && Camera.Alive(); i++)
            if (view.Touches(spheres[i].Center, spheres[i].Radius) != seen[i])
            {
                seen[i] = !seen[i];
                Tell(i);
            }
    }

    void Tell(int index) => Guard.Run(() => OnChanged?.Invoke(index, seen[index]));
}
