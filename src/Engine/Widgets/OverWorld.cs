using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Keeps a UI object above a position in the world, such as a name above a head. The object is hidden if the
/// position is behind the camera, on a layer that the camera doesn't render, or farther away than `farthest`. It fades
/// out towards that distance. Requires a `Panel` on the same object.</summary>
public sealed class OverWorld : Component
{
    static readonly List<OverWorld> all = [];

    [State] public Transform? target;

    /// <summary>The offset from the target in metres.</summary>
    public Vector3 above = new(0, 2, 0);

    /// <summary>The object is hidden when it is farther from the camera than this, in metres.</summary>
    public float farthest = 24;

    /// <summary>The height of the HUD's area at the top of the screen, in UI units. The object is hidden while it is in
    /// this area.</summary>
    public float upperEdge;

    // The object fades out over this distance when it approaches the HUD area at the top, in UI units.
    const float EdgeFade = 12;

    // The first perspective camera that renders to the screen.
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

    /// <summary>Moves each UI object, such as a name above a head, to its place over the world. Called after everything
    /// in the world has moved.</summary>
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
        if (upperEdge > 0)
            alpha *= Math.Clamp(((Screen.Size.Y - seen.Y) * root.PixelSizeAdjustment - upperEdge) / EdgeFade, 0, 1);
        SetAlpha(panel, alpha);
        if (alpha == 0)
            return;
        // Round to whole pixels, because text would look blurred between two.
        var position = new Vector2(MathF.Round(seen.X), MathF.Round(seen.Y)) - Screen.Size * 0.5f;
        Transform.Position = root.Transform.ToWorld(new(position * root.PixelSizeAdjustment, 0));
    }

    static void SetAlpha(Panel? panel, float alpha)
    {
        if (panel.Alive())
            panel.alpha = alpha;
    }

    internal static void Reset() => all.Clear();
}
