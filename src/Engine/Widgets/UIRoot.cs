using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The top of an interface: scales its tree so that layouts work in units of a screen 720 high, which the
/// interface's camera (orthographic size 1) sees whole. On a screen narrower than 16:9 the units shrink until 1280 fit
/// across.</summary>
public sealed class UIRoot : Component
{
    static readonly List<UIRoot> all = [];

    /// <summary>The size that layouts are made for.</summary>
    public int manualWidth = 1280, manualHeight = (int)Screen.VirtualHeight;

    /// <summary>Whether the interface shrinks on narrow screens so that all its width fits. If false, the height is
    /// always `manualHeight`, and what doesn't fit across is cut off.</summary>
    public bool fitWidth = true;

    /// <summary>All roots, in the order they were shown.</summary>
    public static IReadOnlyList<UIRoot> All => all;

    /// <summary>The height of the screen in units.</summary>
    public float ActiveHeight
    {
        get
        {
            var width = manualHeight * Screen.Size.X / Screen.Size.Y;
            return fitWidth && width < manualWidth ? manualHeight * manualWidth / width : manualHeight;
        }
    }

    /// <summary>Units per pixel.</summary>
    public float PixelSizeAdjustment => ActiveHeight / Screen.Height;

    /// <summary>Units per pixel of the first root, or of one with the default settings.</summary>
    public static float PixelSize { get; private set; } = 1;

    /// <summary>The size of the screen in units.</summary>
    public static Vector2 ScreenSize => Screen.Size * PixelSize;

    protected override void OnEnabled()
    {
        all.Add(this);
        Fit();
    }

    protected override void OnDisabled() => all.Remove(this);

    void Fit() => Transform.LocalScale = new(2 / ActiveHeight);

    /// <summary>Called in each frame before the layout, for the window's size may have changed.</summary>
    internal static void FitAll()
    {
        foreach (var root in all)
            root.Fit();
        PixelSize = all.Count > 0 ? all[0].PixelSizeAdjustment : Screen.VirtualHeight / Screen.Height;
    }

    internal static void Reset()
    {
        all.Clear();
        FitAll();
    }
}
