namespace Larkfield.LocalWorld;

/// <summary>Chooses the graphics level at which battles run smoothly on a device. It judges by the device's name, which
/// contains the name of its graphics card.</summary>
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
