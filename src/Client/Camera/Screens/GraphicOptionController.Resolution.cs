namespace Larkfield;

public partial class GraphicOptionController
{
    public record struct ScreenWH(int ScreenWidth, int ScreenHeight);

    public static ScreenWH getScreenWH()
        => new(KeyValueStore.GetInt("ScreenWH_Width"), KeyValueStore.GetInt("ScreenWH_Height"));

    /// <summary>Sets the rendering resolution to a fraction of the display's. Keeps a minimum height so that text stays
    /// readable, and doesn't exceed the window's.</summary>
    public static void SetScreenResolution(float fScreenResolutionRatio)
    {
        var display = Screen.Display ?? Screen.Size;
        var floor = OptionController.isEmulator2 ? 960
            : display.Y switch { < 640 => 480, < 960 => 640, < 1600 => 900, _ => 1080 };
        var height = (int)Math.Max(floor, display.Y * fScreenResolutionRatio);
        if (Screen.Display != null)
            height = Math.Min(height, Screen.Height);
        Screen.SetSize((int)(Screen.Size.X / Screen.Size.Y * height), height);
    }

    /// <summary>Restores the window's own resolution. Without a graphics card, where each pixel costs time, restores only what
    /// the user interface needs.</summary>
    public static void RestoreInterfaceResolution()
    {
        if (Screen.FullSize is not { } full)
            return;
        var height = Renderer.Current is { IsSoftware: true } ? Math.Min(full.Y, Screen.VirtualHeight) : full.Y;
        if (Screen.Height >= height)
            return;
        var size = full * (height / full.Y);
        Screen.SetSize((int)MathF.Round(size.X), (int)MathF.Round(size.Y));
    }
}
