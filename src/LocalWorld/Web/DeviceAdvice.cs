namespace Larkfield.LocalWorld;

/// <summary>The graphics level that keeps a fight fluid on a device, by what its name says about who draws the picture.</summary>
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
