using System.Diagnostics;
using System.Text.Json;
using Larkfield.Tests.Screens;
using SkiaSharp;

namespace Larkfield.Tests.Startup;

/// <summary>Plays the game through its window. The game only reports what it shows; all input goes through the window
/// system. Objects are identified by the ends of their paths.</summary>
sealed class Player : IDisposable
{
    const int Width = 1280, Height = 720;

    // Limits the game to 15 frames per second. At the normal rate, software rendering would need three CPU cores.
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

    /// <summary>Waits for the game's window, then moves it to the top left of the screen and gives it the
    /// focus.</summary>
    public void SitDown()
    {
        Until("window", () => sight.Texts.Length > 0);
        screen.Do("search --sync --onlyvisible --name ^Larkfield$ windowmove --sync 0 0 windowfocus --sync");
    }

    // Waits until a condition is true. Checks it for each state that the game has reported since the last wait, so it
    // also notices what was only shown briefly.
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

    /// <summary>Whether an object with `path` in its path currently shows a text containing `part`.</summary>
    public bool Sees(string path, string part = "")
    {
        while (Look(TimeSpan.Zero))
        {
        }
        return Array.Exists(sight.Texts, text => text.Path.Contains(path) && text.Says.Contains(part));
    }

    /// <summary>Waits for a text that contains `part`, and returns the whole text.</summary>
    public string Read(string path, string part = "") => Read(path, $"\"{part}\"", says => says.Contains(part));

    public string Read(string path, string what, Func<string, bool> isSo)
    {
        Text? found = null;
        Until($"{path} with {what}",
            () => (found = Array.Find(sight.Texts, t => t.Path.EndsWith(path, StringComparison.Ordinal) && isSo(t.Says))) != null);
        return found!.Says;
    }

    /// <summary>Reads these lines of a dialogue, and taps until each is gone. A tap on a line that is still being
    /// written only completes it.</summary>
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

    /// <summary>Waits until an object is visible and not covered, and returns the pixel at its centre.</summary>
    public (int X, int Y) See(string path)
    {
        Target? found = null;
        Until(path, () => (found = Find(path)) != null);
        return ((int)(found!.X * Width), (int)(found.Y * Height));
    }

    public void Click(string path)
    {
        See(path);
        // The object may still move while its window opens, so wait for its latest position.
        while (Look(TimeSpan.Zero))
        {
        }
        var (x, y) = See(path);
        screen.Do($"mousemove {x} {y} click 1");
    }

    /// <summary>Clicks an object until another one is visible. On a quick machine, a click can come just as a field appears,
    /// and is then lost.</summary>
    public void ClickUntil(string path, string opened)
    {
        See(path);
        RepeatUntil(opened, () => Find(opened) != null, TimeSpan.FromSeconds(2), _ =>
        {
            if (Find(path) is { } target)
                ClickAt((int)(target.X * Width), (int)(target.Y * Height));
        }, _ => { });
    }

    Target? Find(string path) => Array.Find(sight.Targets, t => t.Path.EndsWith(path, StringComparison.Ordinal));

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

    /// <summary>Makes the hero walk in changing directions until a text appears, because a wall may block one of
    /// them.</summary>
    public void RoamUntil(string path, string part)
    {
        const string keys = "wasd";
        RepeatUntil($"{path} with \"{part}\"", () => IsShown(path, part), TimeSpan.FromSeconds(2.5),
            turn => screen.Do($"keydown {keys[turn % keys.Length]}"), turn => screen.Do($"keyup {keys[turn % keys.Length]}"));
    }

    /// <summary>Presses a key repeatedly until a text appears, to attack or to continue a dialogue.</summary>
    public void PressUntil(string key, string path, string part)
        => RepeatUntil($"{path} with \"{part}\"", () => IsShown(path, part), TimeSpan.FromSeconds(0.7), _ => Press(key), _ => { });

    /// <summary>Answers a dialog by Enter. Presses it again if the dialog stays, because a dialog ignores the key until the
    /// player has seen it for some frames, which takes long on a busy machine.</summary>
    public void AnswerByEnter(string dialog)
    {
        Read(dialog);
        RepeatUntil($"answer to {dialog}", () => !IsShown(dialog, ""), TimeSpan.FromSeconds(0.7), _ => Press("Return"), _ => { });
    }

    bool IsShown(string path, string part)
        => Array.Exists(sight.Texts, text => text.Path.EndsWith(path, StringComparison.Ordinal) && text.Says.Contains(part));

    // Repeats an action until `isDone`. Each time, calls `begin`, waits for up to `eachTurn`, and calls `end`.
    void RepeatUntil(string what, Func<bool> isDone, TimeSpan eachTurn, Action<int> begin, Action<int> end)
    {
        var since = Stopwatch.GetTimestamp();
        for (var turn = 0; !isDone(); turn++)
        {
            Assert.True(Stopwatch.GetElapsedTime(since) < Patience.Limit, $"No {what}. {Game.Log}");
            begin(turn);
            for (var begun = Stopwatch.GetTimestamp(); !isDone() && Look(eachTurn - Stopwatch.GetElapsedTime(begun));)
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

    /// <summary>Saves a screenshot to build/pictures. Waits first, so that fade-ins can finish.</summary>
    public void Picture(string name, double after = 0.5)
    {
        Thread.Sleep(TimeSpan.FromSeconds(after));
        using var picture = screen.Picture(Width, Height);
        var file = Path.Combine(BuiltContent.Root, "build", "pictures", $"window-{name}.png");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Screenshot.Write(SKImage.FromBitmap(picture), file);
        Colours = picture.Pixels.Distinct().Count();
    }

    /// <summary>The number of colours in the last screenshot. It is very small if the window is empty.</summary>
    public int Colours { get; private set; }

    public void Dispose() => Game.Dispose();
}
