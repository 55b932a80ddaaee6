using System.Numerics;

namespace Larkfield.Engine;

/// The top of an interface: scales its tree so that layouts work in units of a screen 720 high, which the interface's
/// camera (orthographic size 1) sees whole. On a screen narrower than 16:9 the units shrink until 1280 fit across.
public sealed class UIRoot : Component
{
    static readonly List<UIRoot> all = [];

    /// The size that layouts are made for.
    public int manualWidth = 1280, manualHeight = (int)Screen.VirtualHeight;

    /// Off: always exactly as high as made for; what doesn't fit across is cut.
    public bool fitWidth = true;

    /// In the order they were shown.
    public static IReadOnlyList<UIRoot> All => all;

    /// How many units the screen is high.
    public float ActiveHeight
    {
        get
        {
            var width = manualHeight * Screen.Size.X / Screen.Size.Y;
            return fitWidth && width < manualWidth ? manualHeight * manualWidth / width : manualHeight;
        }
    }

    /// Units a pixel.
    public float PixelSizeAdjustment => ActiveHeight / Screen.Height;

    /// The same for the first root, or one with the usual settings.
    public static float PixelSize { get; private set; } = 1;

    /// The screen in units.
    public static Vector2 ScreenSize => Screen.Size * PixelSize;

    protected override void OnEnabled()
    {
        all.Add(this);
        Fit();
    }

    protected override void OnDisabled() => all.Remove(this);

    void Fit() => Transform.LocalScale = new(2 / ActiveHeight);

    /// Each frame, before the layout: the window may have changed.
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
