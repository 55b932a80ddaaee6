using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Rendering;

/// A real window on a virtual screen, with mouse and keyboard moved from outside.
public sealed partial class WindowTests : EngineTest
{
    readonly Process screen;
    readonly string display;
    GameWindow? window;

    public WindowTests()
    {
        if (!CanRun("Xvfb") || !CanRun("xdotool"))
            Assert.Skip("Needs Xvfb and xdotool; tools/setup.sh installs them on Debian");
        screen = Process.Start(new ProcessStartInfo("Xvfb", "-displayfd 1 -screen 0 1280x800x24 -nolisten tcp") { RedirectStandardOutput = true, RedirectStandardError = true })!;
        display = ":" + screen.StandardOutput.ReadLine();
        SetEnvironment("DISPLAY", display, 1);   // the window's library reads the process's own environment, not the runtime's copy
    }

    static bool CanRun(string program)
        => Environment.GetEnvironmentVariable("PATH")!.Split(':').Any(folder => File.Exists(Path.Combine(folder, program)));

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetEnvironment(string name, string value, int overwrite);

    public override void Dispose()
    {
        base.Dispose();
        window?.Dispose();
        screen.Kill();
        screen.Dispose();
        Screen.SetSize(1280, 720);
        Screen.TextInput = null;
    }

    /// Runs xdotool and steps frames until it has ended and the condition holds.
    void Do(string command, Func<bool> until)
    {
        var start = new ProcessStartInfo("xdotool", command) { Environment = { ["DISPLAY"] = display, ["LC_ALL"] = "C.UTF-8" } };   // or it can't read Hangul
        using var tool = Process.Start(start)!;
        for (var deadline = Stopwatch.StartNew(); !tool.HasExited || !until();)
        {
            Assert.True(deadline.Elapsed < Patience.Limit, $"Nothing came of xdotool {command}");
            window!.TakeEvents();
            Step();
            window.Present();
            Thread.Sleep(5);
        }
    }

    /// What came in, as text.
    sealed class Witness : Component
    {
        public string Seen = "";

        protected override void OnUpdate()
        {
            foreach (var touch in Input.Touches)
                if (touch.Phase is TouchPhase.Began or TouchPhase.Ended or TouchPhase.Canceled)
                    Seen += $"{touch.Phase}{touch.FingerId}({touch.Position.X},{touch.Position.Y}) ";
            foreach (var e in Input.Typed)
                Seen += e.Kind == InputKind.KeyDown ? $"[{e.Key}]" : e.Text;
            if (Input.Wheel.Y != 0)
                Seen += $"Wheel{Input.Wheel.Y} ";
        }

        protected override void OnFocus(bool hasFocus) => Seen += hasFocus ? "Focus " : "NoFocus ";

        public string Take()
        {
            var seen = Seen.Trim();
            Seen = "";
            return seen;
        }
    }

    Witness Open()
    {
        window = new("Window test", 640, 360, "x11");
        var witness = new SceneObject("Witness").AddComponent<Witness>();
        Do("search --sync --name \"Window test\" windowmove 100 50 windowfocus --sync", () => witness.Seen.Contains("Focus"));
        witness.Take();
        return witness;
    }

    [Fact]
    public void Clicks_keys_and_Hangul_from_outside_reach_the_game()
    {
        var witness = Open();
        Do("mousemove 110 70 click 1", () => witness.Seen.Contains("Ended"));
        Assert.Equal("Began0(10,340) Ended0(10,340)", witness.Take());
        Do("click 4", () => witness.Seen != "");
        Assert.Equal("Wheel1", witness.Take());
        Do("key Escape a", () => witness.Seen.Contains("A"));
        Assert.Equal("[Escape][A]", witness.Take());

        Screen.TextInput = new(new(20, 20), new(200, 30));
        // no key has these letters: the tool lends them one for a while, which a busy machine may miss
        var typed = "";
        for (var delay = 50; typed != "한글" && delay < 10_000; delay *= 2)
        {
            var framesAfter = 0;
            Do($"type --delay {delay} 한글", () => ++framesAfter > 3);
            typed = witness.Take().Replace("[Other]", "");
        }
        Assert.Equal("한글", typed);

        Do("mousedown 1", () => witness.Seen.Contains("Began"));
        Do("search --maxdepth 0 \"\" windowfocus", () => witness.Seen.Contains("NoFocus"));
        Do("mouseup 1", () => witness.Seen.Contains("Canceled"));
        Assert.Equal("Began0(10,340) NoFocus Canceled0(10,340)", witness.Take());
    }

    [Fact]
    public void The_picture_follows_the_window_and_clicks_land_where_they_are_seen()
    {
        var witness = Open();
        const string Find = "search --name \"Window test\" ";
        Do(Find + "windowsize 1000 500", () => Screen.Size == new Vector2(1000, 500));
        Screen.SetSize(500, 250);   // the game draws fewer pixels
        Do("mousemove 300 150 click 1", () => witness.Seen.Contains("Ended"));
        Assert.Equal("Began0(100,200) Ended0(100,200)", witness.Take());

        Do(Find + "windowsize 640 600", () => Screen.Size == new Vector2(320, 180));   // 120 black rows above and below
        Do("mousemove 738 170 click 1", () => witness.Seen.Contains("Ended"));
        Assert.Equal("Began0(319,180) Ended0(319,180)", witness.Take());
    }
}
