using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Describes the device.</summary>
public static class Platform
{
    /// <summary>The system's name. Where the publisher's classes are, this counts as a phone, because they speak as
    /// they do on one.</summary>
    public static string Name => NativeClass.IsAnyRegistered ? "Android"
        : OperatingSystem.IsWindows() ? "WindowsPlayer" : OperatingSystem.IsMacOS() ? "OSXPlayer" : "LinuxPlayer";

    /// <summary>The folder of the player's own files. Downloaded content lies elsewhere.</summary>
    public static string DataFolder { get; set; } = Path.Combine(Path.GetTempPath(), "larkfield");
    public static string CacheFolder => Path.Combine(DataFolder, "cache");

    public const string ProductName = "Larkfield";

    /// <summary>Names the system and what draws the picture. The server recommends a graphics level by it.</summary>
    public static string DeviceModel
        => $"{RuntimeInformation.OSDescription} {RuntimeInformation.OSArchitecture} {Renderer.Current?.DeviceName}".Trim();

    public static string Architecture => RuntimeInformation.ProcessArchitecture.ToString().ToLowerInvariant();

    /// <summary>The device's memory. Tests set it to play on a small device.</summary>
    public static int MemoryMegabytes { get; set; } = InstalledMegabytes;
    public static int InstalledMegabytes => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    public static string EngineVersion => typeof(World).Assembly.GetName().Version!.ToString(3);

    /// <summary>Opens the player's browser. Addresses come from servers, and anything but a web page could start a
    /// program.</summary>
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

    /// <summary>Opens an address in the browser. Tests replace it.</summary>
    internal static Action<string> Browser { get; set; } = url =>
        Process.Start(new ProcessStartInfo(url) { UseShellExecute = true })?.Dispose();
}
