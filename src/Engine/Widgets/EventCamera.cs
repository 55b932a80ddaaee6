using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Marks a camera that delivers touches to widgets. Attached to the camera's object.</summary>
public sealed class EventCamera : Component
{
    static readonly List<EventCamera> all = [];

    /// <summary>All cameras that deliver touches, in reverse drawing order, because widgets drawn last are on
    /// top.</summary>
    internal static List<EventCamera> All
    {
        get
        {
            for (var i = 1; i < all.Count; i++)   // Insertion sort, because the list is short and almost always sorted.
                for (var j = i; j > 0 && all[j - 1].Camera.Depth < all[j].Camera.Depth; j--)
                    (all[j - 1], all[j]) = (all[j], all[j - 1]);
            return all;
        }
    }

    /// <summary>The camera that is drawn first of those that deliver touches to widgets. Null if there is
    /// none.</summary>
    public static EventCamera? Main => all.Count > 0 ? All[^1] : null;

    public Camera Camera { get; private set; } = null!;

    /// <summary>Returns the camera that renders this layer, or null.</summary>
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

    /// <summary>Cancels all presses when the window loses focus, because the release may happen over another
    /// window.</summary>
    protected override void OnFocus(bool hasFocus)
    {
        if (!hasFocus)
            Pointers.CancelAll();
    }

    /// <summary>Converts a world position to screen pixels from the bottom left. If no camera renders the layer,
    /// assumes a default UI camera.</summary>
    internal static Vector2 ToPixels(Vector3 world, int layer)
    {
        if (Find(layer) is not { } found)
            return Screen.Size * 0.5f + new Vector2(world.X, world.Y) * (Screen.Height * 0.5f);
        var p = found.Camera.WorldToScreen(world);
        return new(p.X, p.Y);
    }

    /// <summary>Converts a movement in screen pixels to world units in the UI plane.</summary>
    internal static Vector3 PixelsToWorld(Vector2 pixels, int layer)
        => new(pixels * 2 / Screen.Height * (Find(layer) is { } found ? found.Camera.OrthographicSize : 1), 0);

    internal static Vector3 SnapToPixels(Vector3 world, int layer)
    {
        var pixel = ToPixels(world, layer);
        return world + PixelsToWorld(new Vector2(MathF.Round(pixel.X), MathF.Round(pixel.Y)) - pixel, layer);
    }
}
