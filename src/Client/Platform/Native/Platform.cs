using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Information about the device and the program's folders.</summary>
public static class Platform
{
    /// <summary>The name of the operating system. If SDK classes are registered, it is always "Android", because they
    /// are made for phones.</summary>
    public static string Name => NativeClass.IsAnyRegistered ? "Android"
        : OperatingSystem.IsWindows() ? "WindowsPlayer" : OperatingSystem.IsMacOS() ? "OSXPlayer" : "LinuxPlayer";

    /// <summary>The folder for the player's own files. Downloaded content is stored elsewhere.</summary>
    public static string DataFolder { get; set; } = Path.Combine(Path.GetTempPath(), "larkfield");
    public static string CacheFolder => Path.Combine(DataFolder, "cache");

    public const string ProductName = "Larkfield";

    /// <summary>The names of the operating system and the graphics device. The server uses them to recommend a graphics
    /// level.</summary>
    public static string DeviceModel
        => $"{RuntimeInformation.OSDescription} {RuntimeInformation.OSArchitecture} {Renderer.Current?.DeviceName}".Trim();

    public static string Architecture => RuntimeInformation.ProcessArchitecture.ToString().ToLowerInvariant();

    /// <summary>The device's memory in megabytes. Tests set it to simulate a small device.</summary>
    public static int MemoryMegabytes { get; set; } = InstalledMegabytes;
    public static int InstalledMegabytes => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    public static string EngineVersion => typeof(World).Assembly.GetName().Version!.ToString(3);

    /// <summary>Opens a web page in the player's browser. Refuses any other address, because addresses come from
    /// servers and could otherwise start a program.</summary>
    public static bool OpenURL(string? url)
    {
        if (!IsWebAddress(url))
        {
            Log.Error($"Not opened, for it is no web address: {url}");
            return false;
        }
        return Guard.Run(() => Browser(url!));
    }

    public static bool IsWebAddress(string? url)
        => Uri.TryCreate(url, UriKind.Absolute, out var address)
            && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    /// <summary>The function that opens an address in the browser. Tests replace it.</summary>
    internal static Action<string> Browser { get; set; } = url =>
        Process.Start(new ProcessStartInfo(url) { UseShellExecute = true })?.Dispose();
}
