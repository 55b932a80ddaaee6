using System.Numerics;

namespace Larkfield.Engine;

public readonly record struct BoundingSphere(Vector3 Center, float Radius);

/// <summary>Tells when spheres come into a camera's view and when they leave it: after everything has moved and before
/// the frame is drawn, until it is disposed. All begin as not visible. It needs no window.</summary>
public sealed class CullingGroup : IDisposable
{
    static readonly List<CullingGroup> all = [];

    bool[] seen = [];

    static CullingGroup() => Frame.Every(FramePhase.Layout, UpdateAll);

    public CullingGroup() => all.Add(this);

    public Camera? Camera { get; set; }

    /// <summary>Read in each frame, so they may be changed in place.</summary>
    public BoundingSphere[] Spheres { get; set; } = [];

    /// <summary>Called with the index of a sphere and whether it is visible now.</summary>
    public Action<int, bool>? OnChanged { get; set; }

    public bool IsVisible(int index) => index < seen.Length && seen[index];

    public void Dispose()
    {
        Camera = null;
        all.Remove(this);
    }

    static void UpdateAll()
    {
        for (var i = all.Count - 1; i >= 0; i--)   // a handler may dispose of any of them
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
