namespace Larkfield.LocalWorld;

/// <summary>Chooses the graphics level at which fights run smoothly on a device. Its name contains that of its graphics
/// card or software renderer.</summary>
static class DeviceAdvice
{
    static readonly string[] software = ["llvmpipe", "softpipe", "swiftshader", "basic render", "software"];
    static readonly string[] strongCards = ["geforce", "quadro", "rtx", "radeon rx", "radeon pro", "apple m"];

    public static string GraphicsLevel(string deviceName)
    {
        return Names(software) ? "FAST" : Names(strongCards) ? "BEST" : "GOOD";

        bool Names(string[] words) => words.Any(word => deviceName.Contains(word, StringComparison.OrdinalIgnoreCase));
    }
}
