using System.Diagnostics;
using System.Text.Json;
using Larkfield.Tests.Screens;
using SkiaSharp;

namespace Larkfield.Tests.Startup;

/// <summary>Somebody in front of the game's window. The game only tells what is on show; all that it hears comes
/// through the window system. Things are named by the ends of their paths.</summary>
sealed class Player : IDisposable
{
    const int Width = 1280, Height = 720;

    // A choice of the game's own options. Drawing in software takes three cores at its usual rate.
    const string FewFrames = """{ "FrameValue": "15" }""";

    sealed record Text(string Path, string Says);
    sealed record Target(string Path, float X, float Y);
    sealed record Sight(Text[] Texts, Target[] Targets, bool TakesText);

    readonly VirtualScreen screen;
    Sight sight = new([], [], false);

    public Player(VirtualScreen screen, params string[] arguments)
    {
        this.screen = screen;
        var folder = Directory.CreateDirectory(arguments[Array.IndexOf(arguments, "--data") + 1]).FullName;
        var settings = Path.Combine(folder, "settings.json");
        if (!File.Exists(settings))
            File.WriteAllText(settings, FewFrames);
        Game = new(screen.Display, [.. arguments, "--describe"]);
    }

    public RunningProgram Game { get; }

    /// <summary>Once the window is there.</summary>
    public void SitDown()
    {
        Until("window", () => sight.Texts.Length > 0);
        screen.Do("search --sync --onlyvisible --name ^Larkfield$ windowmove --sync 0 0 windowfocus --sync");
    }

    // Goes through all that was on show since the last wait, however briefly.
    void Until(string what, Func<bool> isSo)
    {
        for (var since = Stopwatch.GetTimestamp(); !isSo();)
            if (!Look(Patience.Limit - Stopwatch.GetElapsedTime(since)))
                Assert.Fail(
                    $"No {what}. On show: {string.Join(" | ", sight.Texts.Select(t => $"{t.Path}: {t.Says}"))}\n{Game.Log}");
    }

    bool Look(TimeSpan within)
    {
        if (Game.NextLine(within) is not { } line)
            return false;
        sight = JsonSerializer.Deserialize<Sight>(line)!;
        return true;
    }

    /// <summary>Whether anything with this in its path says something now.</summary>
    public bool Sees(string path, string part = "")
    {
        while (Look(TimeSpan.Zero))
        {
        }
        return Array.Exists(sight.Texts, text => text.Path.Contains(path) && text.Says.Contains(part));
    }

    /// <summary>Waits for a text that holds `part`, and gives all of it.</summary>
    public string Read(string path, string part = "") => Read(path, $"\"{part}\"", says => says.Contains(part));

    public string Read(string path, string what, Func<string, bool> isSo)
    {
        Text? found = null;
        Until($"{path} with {what}",
            () => (found = Array.Find(sight.Texts, t => t.Path.EndsWith(path, StringComparison.Ordinal) && isSo(t.Says))) != null);
        return found!.Says;
    }

    /// <summary>Reads these lines of a dialogue. A tap on a line that is still being written only ends its writing.</summary>
    public void ReadOn(params string[] lines)
    {
        const string page = "Page/Text";
        var reading = TimeSpan.FromSeconds(1.5);
        foreach (var line in lines)
        {
            Read(page, line);
            bool IsThere() => Array.Exists(sight.Texts,
                text => text.Path.EndsWith(page, StringComparison.Ordinal) && text.Says.Contains(line));
            for (var since = Stopwatch.GetTimestamp(); IsThere();)
            {
                Assert.True(Stopwatch.GetElapsedTime(since) < Patience.Limit, $"\"{line}\" stays. {Game.Log}");
                ClickAt(640, 300);
                for (var clicked = Stopwatch.GetTimestamp(); IsThere() && Look(reading - Stopwatch.GetElapsedTime(clicked));)
                {
                }
            }
        }
    }

    /// <summary>Waits until it is on show and nothing lies over it; gives the pixel of its middle.</summary>
    public (int X, int Y) See(string path)
    {
        Target? found = null;
        Until(path, () => (found = Array.Find(sight.Targets, t => t.Path.EndsWith(path, StringComparison.Ordinal))) != null);
        return ((int)(found!.X * Width), (int)(found.Y * Height));
    }

    public void Click(string path)
    {
        See(path);
        while (Look(TimeSpan.Zero))   // a new window is elsewhere in its first frame
        {
        }
        var (x, y) = See(path);
        screen.Do($"mousemove {x} {y} click 1");
    }

    public void ClickAt(int x, int y) => screen.Do($"mousemove {x} {y} click 1");

    public void Hold(string key, double seconds)
    {
        screen.Do("keydown " + key);
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        screen.Do("keyup " + key);
    }

    public void HoldUntil(string key, string path, string part)
    {
        screen.Do("keydown " + key);
        Read(path, part);
        screen.Do("keyup " + key);
    }

    /// <summary>Goes this way and that until a text is there: straight ahead there may be a wall.</summary>
    public void RoamUntil(string path, string part)
    {
        const string keys = "wasd";
        RepeatUntil(path, part, Patience.Limit, TimeSpan.FromSeconds(2.5),
            turn => screen.Do($"keydown {keys[turn % keys.Length]}"), turn => screen.Do($"keyup {keys[turn % keys.Length]}"));
    }

    /// <summary>Strikes or reads on until a text is there. A fight may take three times as long as a screen.</summary>
    public void PressUntil(string key, string path, string part)
        => RepeatUntil(path, part, 3 * Patience.Limit, TimeSpan.FromSeconds(0.7), _ => Press(key), _ => { });

    // Takes turns until a text is there. A turn begins, lasts for a time or until then, and ends.
    void RepeatUntil(string path, string part, TimeSpan limit, TimeSpan eachTurn, Action<int> begin, Action<int> end)
    {
        bool IsThere() => Array.Exists(sight.Texts,
            text => text.Path.EndsWith(path, StringComparison.Ordinal) && text.Says.Contains(part));
        var since = Stopwatch.GetTimestamp();
        for (var turn = 0; !IsThere(); turn++)
        {
            Assert.True(Stopwatch.GetElapsedTime(since) < limit, $"No {path} with \"{part}\". {Game.Log}");
            begin(turn);
            for (var begun = Stopwatch.GetTimestamp(); !IsThere() && Look(eachTurn - Stopwatch.GetElapsedTime(begun));)
            {
            }
            end(turn);
        }
    }

    public void Type(string text)
    {
        Until("field to type into", () => sight.TakesText);
        screen.Type(text);
    }

    public void Press(string key) => screen.Do("key " + key);

    /// <summary>Into build/pictures, when what fades in has had its time.</summary>
    public void Picture(string name, double after = 0.5)
    {
        Thread.Sleep(TimeSpan.FromSeconds(after));
        using var picture = screen.Picture(Width, Height);
        var file = Path.Combine(BuiltContent.Root, "build", "pictures", $"window-{name}.png");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Screenshot.Write(SKImage.FromBitmap(picture), file);
        Colours = picture.Pixels.Distinct().Count();
    }

    /// <summary>Of the last picture: a window in which nothing is drawn has a few.</summary>
    public int Colours { get; private set; }

    public void Dispose() => Game.Dispose();
}
