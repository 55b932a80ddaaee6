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

    /// <summary>Off: always exactly as high as made for; what doesn't fit across is cut.</summary>
    public bool fitWidth = true;

    /// <summary>In the order they were shown.</summary>
    public static IReadOnlyList<UIRoot> All => all;

    /// <summary>How many units the screen is high.</summary>
    public float ActiveHeight
    {
        get
        {
            var width = manualHeight * Screen.Size.X / Screen.Size.Y;
            return fitWidth && width < manualWidth ? manualHeight * manualWidth / width : manualHeight;
        }
    }

    /// <summary>Units a pixel.</summary>
    public float PixelSizeAdjustment => ActiveHeight / Screen.Height;

    /// <summary>The same for the first root, or one with the usual settings.</summary>
    public static float PixelSize { get; private set; } = 1;

    /// <summary>The screen in units.</summary>
    public static Vector2 ScreenSize => Screen.Size * PixelSize;

    protected override void OnEnabled()
    {
        all.Add(this);
        Fit();
    }

    protected override void OnDisabled() => all.Remove(this);

    void Fit() => Transform.LocalScale = new(2 / ActiveHeight);

    /// <summary>Each frame, before the layout: the window may have changed.</summary>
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
