using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Stands beside a camera whose widgets take part in touches.</summary>
public sealed class EventCamera : Component
{
    static readonly List<EventCamera> all = [];

    /// <summary>From the one drawn last, whose widgets are hit first.</summary>
    internal static List<EventCamera> All
    {
        get
        {
            for (var i = 1; i < all.Count; i++)   // few, and nearly always in order
                for (var j = i; j > 0 && all[j - 1].Camera.Depth < all[j].Camera.Depth; j--)
                    (all[j - 1], all[j]) = (all[j], all[j - 1]);
            return all;
        }
    }

    /// <summary>The interface's main camera, if there is one.</summary>
    public static EventCamera? Main => all.Count > 0 ? All[^1] : null;

    public Camera Camera { get; private set; } = null!;

    /// <summary>The camera that shows this layer's widgets.</summary>
    public static EventCamera? Find(int layer)
    {
        foreach (var camera in All)
            if (camera.Camera.Sees(layer))
                return camera;
        return null;
    }

    protected override void OnEnabled()
    {
        Camera = Object.GetOrAddComponent<Camera>();
        all.Add(this);
    }

    protected override void OnDisabled() => all.Remove(this);

    /// <summary>Whoever is pressed hears of the release though the button is let go over another window.</summary>
    protected override void OnFocus(bool hasFocus)
    {
        if (!hasFocus)
            Pointers.CancelAll();
    }

    /// <summary>On the screen, from the bottom left. Without a camera, as the usual one would show it.</summary>
    internal static Vector2 ToPixels(Vector3 world, int layer)
    {
        if (Find(layer) is not { } found)
            return Screen.Size * 0.5f + new Vector2(world.X, world.Y) * (Screen.Height * 0.5f);
        var p = found.Camera.WorldToScreen(world);
        return new(p.X, p.Y);
    }

    /// <summary>A way on the screen as one in the plane of the interface.</summary>
    internal static Vector3 PixelsToWorld(Vector2 way, int layer)
        => new(way * 2 / Screen.Height * (Find(layer) is { } found ? found.Camera.OrthographicSize : 1), 0);

    internal static Vector3 SnapToPixels(Vector3 world, int layer)
    {
        var pixel = ToPixels(world, layer);
        return world + PixelsToWorld(new Vector2(MathF.Round(pixel.X), MathF.Round(pixel.Y)) - pixel, layer);
    }
}
