using System.Buffers.Binary;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using Larkfield.Tests.Startup;
using SkiaSharp;

namespace Larkfield.Tests;

/// <summary>A screen without a monitor, with a mouse and a keyboard. Its pictures are what the window system shows, not
/// what a program says it drew.</summary>
sealed partial class VirtualScreen : IDisposable
{
    const int FirstSpareKey = 200;

    readonly Process server;
    readonly string letters, folder = Directory.CreateTempSubdirectory("larkfield-screen-").FullName;

    /// <summary>`letters` get keys of their own before any program looks: a key that is lent for one stroke is missed
    /// on a busy machine.</summary>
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

    /// <summary>Runs xdotool to its end.</summary>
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

    /// <summary>The top left of the screen, out of the dump that the server keeps up to date.</summary>
    public SKBitmap Picture(int width, int height)
    {
        var dump = File.ReadAllBytes(Path.Combine(folder, "Xvfb_screen0"));
        int Header(int field) => BinaryPrimitives.ReadInt32BigEndian(dump.AsSpan(4 * field));
        var (start, row) = (Header(0) + 12 * Header(19), Header(12));   // after the header and its table of colours
        var picture = new SKBitmap(width, height, SKColorType.Bgra8888, SKAlphaType.Opaque);
        for (var y = 0; y < height; y++)
            Marshal.Copy(dump, start + y * row, picture.GetPixels() + y * picture.RowBytes, 4 * width);
        return picture;
    }

    public void Dispose()
    {
        RunningProgram.End(server);   // orderly, so that it frees its display's number
        server.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
