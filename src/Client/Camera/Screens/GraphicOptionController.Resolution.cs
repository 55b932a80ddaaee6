namespace Larkfield;

public partial class GraphicOptionController
{
    public record struct ScreenWH(int ScreenWidth, int ScreenHeight);

    public static ScreenWH getScreenWH()
        => new(KeyValueStore.GetInt("ScreenWH_Width"), KeyValueStore.GetInt("ScreenWH_Height"));

    /// <summary>Draws fewer pixels than the display has, but never so few that texts suffer, nor more than the window
    /// shows.</summary>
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

    /// <summary>Gives the interface its full resolution back, up to the window's, once the graphics level scales only
    /// the field.</summary>
    public static void RestoreInterfaceResolution()
    {
        if (Screen.FullSize is not { } full || Screen.Height >= Math.Min(full.Y, Screen.VirtualHeight))
            return;
        var size = full * Math.Min(1, Screen.VirtualHeight / full.Y);
        Screen.SetSize((int)MathF.Round(size.X), (int)MathF.Round(size.Y));
    }
}
