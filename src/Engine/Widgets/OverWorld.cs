using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Keeps its object, a part of the interface, where a place of the world is seen: names over heads, marks over
/// chests. Hidden behind the camera, while that doesn't see the target's layer, and beyond `farthest`; on the way there
/// it fades. It needs a `Panel` of its own.</summary>
public sealed class OverWorld : Component
{
    static readonly List<OverWorld> all = [];

    [State] public Transform? target;

    /// <summary>From the target, in the world's metres.</summary>
    public Vector3 above = new(0, 2, 0);

    /// <summary>It is gone at this distance from the camera.</summary>
    public float farthest = 24;

    // The first camera that looks into the depth.
    static Camera? Eye
    {
        get
        {
            var cameras = Camera.All;
            for (var i = 0; i < cameras.Count; i++)
                if (!cameras[i].Orthographic && !cameras[i].Target.Alive())
                    return cameras[i];
            return null;
        }
    }

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>After everything has moved.</summary>
    internal static void UpdateAll()
    {
        if (all.Count == 0)
            return;
        var eye = Eye;
        foreach (var one in all)
            one.Update(eye);
    }

    void Update(Camera? eye)
    {
        var panel = Object.GetComponent<Panel>();
        var root = Object.GetComponentAbove<UIRoot>();
        if (!target.Alive() || !eye.Alive() || !root.Alive() || !eye.Sees(target.Object.Layer))
        {
            SetAlpha(panel, 0);
            return;
        }
        var seen = eye.WorldToScreen(target.Position + above);
        var alpha = seen.Z <= eye.NearPlane ? 0 : Math.Clamp((farthest - seen.Z) / (farthest * 0.2f), 0, 1);
        SetAlpha(panel, alpha);
        if (alpha == 0)
            return;
        // Letters between two pixels would blur.
        var place = new Vector2(MathF.Round(seen.X), MathF.Round(seen.Y)) - Screen.Size * 0.5f;
        Transform.Position = root.Transform.ToWorld(new(place * root.PixelSizeAdjustment, 0));
    }

    static void SetAlpha(Panel? panel, float alpha)
    {
        if (panel.Alive())
            panel.alpha = alpha;
    }

    internal static void Reset() => all.Clear();
}
