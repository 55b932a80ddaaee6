using System.Buffers.Binary;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using Larkfield.Tests.Startup;
using SkiaSharp;

namespace Larkfield.Tests;

/// <summary>A virtual screen with mouse and keyboard. Its screenshots show what the window system displays, not what
/// the program claims to have drawn.</summary>
sealed partial class VirtualScreen : IDisposable
{
    const int FirstSpareKey = 200;

    readonly Process server;
    readonly string letters, folder = Directory.CreateTempSubdirectory("larkfield-screen-").FullName;

    /// <summary>Starts the screen. `letters` are the characters to type. They are assigned to keys in advance, because
    /// programs on a busy machine may miss a key that is assigned only while typing.</summary>
    public VirtualScreen(string letters)
    {
        this.letters = letters;
        server = Process.Start(new ProcessStartInfo("Xvfb", ["-displayfd", "1", "-screen", "0", "1920x1080x24", "-nolisten",
            "tcp", "-noreset", "-nocursor", "-fbdir", folder])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
        })!;
        Display = ":" + server.StandardOutput.ReadLine();
        var connection = XOpenDisplay(Display);
        Assert.NotEqual(0, connection);
        XChangeKeyboardMapping(connection, FirstSpareKey, 1, [.. letters.Select(letter => (nuint)(0x1000000 + letter))],
            letters.Length);
        XCloseDisplay(connection);
    }

    public string Display { get; }

    [LibraryImport("libX11.so.6", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint XOpenDisplay(string name);

    [LibraryImport("libX11.so.6")]
    private static partial void XChangeKeyboardMapping(nint connection, int firstKey, int symbolsOfKey,
        [In] nuint[] symbols, int keys);

    [LibraryImport("libX11.so.6")]
    private static partial void XCloseDisplay(nint connection);

    public Process StartTool(string command)
        => Process.Start(new ProcessStartInfo("xdotool", command) { Environment = { ["DISPLAY"] = Display } })!;

    /// <summary>Runs an xdotool command and waits until it has finished.</summary>
    public void Do(string command)
    {
        using var tool = StartTool(command);
        if (!tool.WaitForExit(Patience.Limit))
            tool.Kill();
        tool.WaitForExit();
        Assert.True(tool.ExitCode == 0, $"xdotool {command} failed");
    }

    public void Type(string text)
        => Do("key " + string.Join(' ',
            text.Select(letter => (FirstSpareKey + letters.IndexOf(letter)).ToString(CultureInfo.InvariantCulture))));

    /// <summary>Returns a screenshot of the top left part of the screen, from the file in which the X server stores
    /// it.</summary>
    public SKBitmap Picture(int width, int height)
    {
        var dump = File.ReadAllBytes(Path.Combine(folder, "Xvfb_screen0"));
        int Header(int field) => BinaryPrimitives.ReadInt32BigEndian(dump.AsSpan(4 * field));
        // The file's header contains its own size (field 0), the number of colours after it, 12 bytes each (field 19),
        // and the number of bytes in a row of pixels (field 12).
        var (start, row) = (Header(0) + 12 * Header(19), Header(12));
        var picture = new SKBitmap(width, height, SKColorType.Bgra8888, SKAlphaType.Opaque);
        for (var y = 0; y < height; y++)
            Marshal.Copy(dump, start + y * row, picture.GetPixels() + y * picture.RowBytes, 4 * width);
        return picture;
    }

    public void Dispose()
    {
        // Ends the X server cleanly, so that other tests can use its display number again.
        RunningProgram.End(server);
        server.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
