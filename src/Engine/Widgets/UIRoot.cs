using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The root of a user interface. Scales its tree so that the screen is 720 units high, which the interface's
/// orthographic camera (size 1) shows completely. On a screen narrower than 16:9, the units shrink until 1280 of them
/// fit the width.</summary>
public sealed class UIRoot : Component
{
    static readonly List<UIRoot> all = [];

    /// <summary>The size of the area for which layouts are designed, in the units of their coordinates.</summary>
    public int manualWidth = 1280, manualHeight = (int)Screen.VirtualHeight;

    /// <summary>Whether to shrink the interface on narrow screens so that its full width fits. If false, the height is
    /// always `manualHeight`, and the sides are cut off.</summary>
    public bool fitWidth = true;

    /// <summary>All enabled UI roots, in the order in which they were enabled.</summary>
    public static IReadOnlyList<UIRoot> All => all;

    /// <summary>The height of the screen in units of this root.</summary>
    public float ActiveHeight
    {
        get
        {
            var width = manualHeight * Screen.Size.X / Screen.Size.Y;
            return fitWidth && width < manualWidth ? manualHeight * manualWidth / width : manualHeight;
        }
    }

    /// <summary>The size of a screen pixel in this root's UI units.</summary>
    public float PixelSizeAdjustment => ActiveHeight / Screen.Height;

    /// <summary>The size of a pixel in UI units.</summary>
    public static float PixelSize { get; private set; } = 1;

    /// <summary>The size of the screen in UI units, in which layouts give positions and sizes.</summary>
    public static Vector2 ScreenSize => Screen.Size * PixelSize;

    protected override void OnEnabled()
    {
        all.Add(this);
        Fit();
    }

    protected override void OnDisabled() => all.Remove(this);

    void Fit() => Transform.LocalScale = new(2 / ActiveHeight);

    /// <summary>Called in each frame before the layout, because the window's size may have changed.</summary>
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
