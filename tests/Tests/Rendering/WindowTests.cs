using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using Larkfield.Tests.Assets;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;
using SkiaSharp;
using static SDL.SDL3;

namespace Larkfield.Tests.Rendering;

/// <summary>Tests a real window on a virtual screen, where an external tool controls mouse and keyboard.</summary>
public sealed partial class WindowTests : ScreenTest
{
    readonly VirtualScreen screen = new("종달새한글");
    GameWindow? window;

    public WindowTests()
    {
        Startup.SharedWindow.Close();
        // Set it with the C library, because the window library doesn't see variables that .NET has set.
        SetEnvironment("DISPLAY", screen.Display, 1);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetEnvironment(string name, string value, int overwrite);

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
        window?.Dispose();
        // Otherwise, the next test would look for this virtual screen, which no longer exists.
        SetEnvironment("DISPLAY", "", 1);
        screen.Dispose();
        Screen.TextInput = null;
    }

    // Runs xdotool, and steps frames until it has ended and the condition is true.
    void Do(string command, Func<bool> until)
    {
        using var tool = screen.StartTool(command);
        for (var deadline = Stopwatch.StartNew(); !tool.HasExited || !until();)
        {
            Assert.True(deadline.Elapsed < Patience.Limit, $"Nothing came of xdotool {command}");
            window!.TakeEvents();
            Step();
            window.Present();
            Thread.Sleep(5);
        }
    }

    // Records the received input events as text.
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

    // Runs the whole command between two frames, then steps frames until the condition is true.
    void DoBetweenFrames(string command, Func<bool> until)
    {
        screen.Do(command);
        Do("sleep 0", until);
    }

    void Type(string text, Func<string> typed)
    {
        // The system accepts typed text only after the window has drawn a frame with the text field.
        window!.Present();
        screen.Type(text);
        Do("sleep 0", () => typed().Length >= text.Length);
        Assert.Equal(text, typed());
    }

    [Theory]
    [InlineData(640, 360, 1280, 720)]
    [InlineData(1280, 720, 1920, 1080)]   // The virtual screen has no room for more.
    public void A_window_grows_with_the_systems_scale_up_to_the_size_of_the_display(int width, int height,
        int shownWidth, int shownHeight)
    {
        SDL_SetHint(SDL_HINT_VIDEO_X11_SCALING_FACTOR, "2");
        window = new("Scaled", width, height, "x11", fitsDisplay: true);
        SDL_ResetHint(SDL_HINT_VIDEO_X11_SCALING_FACTOR);
        Assert.Equal(new Vector2(shownWidth, shownHeight), Screen.FullSize);
    }

    [Fact]
    public void A_minimised_window_goes_on_without_drawing()
    {
        Open();
        var drawn = 0;
        new SceneObject("Eye").AddComponent<Camera>().onDrawn = _ => drawn++;
        // Minimise the window, as a window manager does.
        Do("search --name \"Window test\" windowunmap", () => window!.IsMinimized);
        drawn = 0;
        Step(3);
        Assert.Equal(0, drawn);
        Do("search --name \"Window test\" windowmap", () => drawn > 0);
    }

    // The system discards the hidden parts of a window. They must be drawn again although nothing on the screen
    // changes.
    [Theory]
    [InlineData("windowunmap", "windowmap")]
    [InlineData("windowmove 1800 900", "windowmove 100 50")]
    [InlineData("windowsize 700 400", "windowsize 640 360")]
    public void A_still_screen_is_right_again_at_once_after_its_window_was_hidden_moved_or_resized(string away, string back)
    {
        const string find = "search --name \"Window test\" ";
        (int, int)[] corners = [(100, 50), (739, 50), (400, 200), (100, 409), (739, 409)];
        Open();
        Show("""<Layout name="Cover"><TextureWidget /><Anchor screen="true" left="0" right="0" top="0" bottom="0" /></Layout>""");
        Shown.GetComponent<TextureWidget>()!.mainTexture = Renderer.Current!.White;
        Do("sleep 0", () => IsWhite(corners));
        Do(find + away, () => !IsWhite(corners));
        screen.Do(find + back);
        Patience.Until(() =>
        {
            window!.TakeEvents();
            Step(1, 0);   // let no time pass, because after a second the screen would be redrawn in any case
            window.Present();
            return IsWhite(corners);
        });
    }

    // Whether the virtual screen is white at all these pixels.
    bool IsWhite((int X, int Y)[] places)
    {
        using var shown = screen.Picture(740, 410);
        return Array.TrueForAll(places, at => shown.GetPixel(at.X, at.Y) == SKColors.White);
    }

    // The width must be odd, as on a display of 1280 x 720, where the game draws 1137 x 640 pixels.
    [Fact]
    public void A_picture_of_an_odd_width_is_covered_to_its_edges_and_fills_the_window()
    {
        Open();
        Screen.SetSize(577, 325);
        Show("""<Layout name="Cover"><TextureWidget /><Anchor screen="true" left="0" right="0" top="0" bottom="0" /></Layout>""");
        Shown.GetComponent<TextureWidget>()!.mainTexture = Renderer.Current!.White;
        Do("sleep 0", () => IsWhite([(100, 200), (739, 200), (400, 50), (400, 409)]));
    }

    [Fact]
    public void A_click_shorter_than_a_frame_and_typed_Hangul_change_what_the_gallery_shows()
    {
        Open();
        GalleryTests.Open();
        var before = Pixels("Bag/List");
        DoBetweenFrames(ClickOn("Bag/Quests"), () => World.Find("Bag/Rows").Alive());
        Assert.NotEqual(before, Pixels("Bag/Rows"));

        const string Field = "UI Root/Name";
        var field = Get<InputField>(Field);
        DoBetweenFrames(ClickOn(Field), () => field.isSelected);
        Type("종달새", () => field.value);
        DoBetweenFrames("key BackSpace Left shift+Left x Return", () => !field.isSelected);
        Assert.Equal("x달", Read(Field));
        before = Pixels(Field);
        field.value = "x";
        Step();
        // Removing the Korean syllable changes the picture, so it was really drawn.
        Assert.NotEqual(before, Pixels(Field));

        string ClickOn(string path) => $"mousemove {100 + (int)Place(path).X} {50 + Screen.Height - (int)Place(path).Y} click 1";

        // returns one row of pixels through the middle of an object, over its whole width
        byte[] Pixels(string path)
        {
            var (middle, width) = (Place(path), (int)(Get<Widget>(path).width / UIRoot.PixelSize));
            return Renderer.Current!.Read().AsSpan(
                ((Screen.Height - (int)middle.Y) * Screen.Width + (int)middle.X - width / 2) * 4, width * 4).ToArray();
        }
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
        Type("한글", () => witness.Seen.Replace("[Other]", ""));
        witness.Take();

        Do("mousedown 1", () => witness.Seen.Contains("Began"));
        Assert.False(SDL_ScreenSaverEnabled());
        Do("search --maxdepth 0 \"\" windowfocus", () => witness.Seen.Contains("NoFocus"));
        Assert.True(SDL_ScreenSaverEnabled());
        Do("mouseup 1", () => witness.Seen.Contains("Canceled"));
        Assert.Equal("Began0(10,340) NoFocus Canceled0(10,340)", witness.Take());
    }

    // The system's numbers of the keys that have these letters on an English keyboard.
    const int Q = 24, W = 25, A = 38, X = 53;

    [Fact]
    public void The_keys_to_walk_lie_together_on_a_French_keyboard_and_a_label_tells_their_letters()
    {
        var witness = Open();
        var label = Show("""<Layout name="Hint"><Label text="[b]W A S D[/b]로" /><WalkingKeys /></Layout>""").GetComponent<Label>()!;
        Assert.Equal("[b]W A S D[/b]로", label.text);
        UseKeyboard("fr", () => label.text == "[b]Z Q S D[/b]로");
        Do($"key {W} {A} {Q}", () => witness.Seen.Contains("Other"));
        Assert.Equal("[W][A][Other]", witness.Take());

        Do("keydown Shift_L", () => Input.IsHeld(Key.Shift));   // for a capital, before the field has the focus
        witness.Take();
        Screen.TextInput = new(new(20, 20), new(200, 30));
        window!.TakeEvents();   // begins the text input
        Do($"key {Q} keyup Shift_L", () => !Input.IsHeld(Key.Shift));
        Assert.Equal("[A]A", witness.Take());
    }

    [Fact]
    public void A_held_key_is_released_although_its_letter_has_changed_and_is_not_typed_into_a_field()
    {
        var witness = Open();
        Do($"keydown {Q}", () => Input.IsHeld(Key.Q));
        UseKeyboard("fr", () => Keys.LetterInPlaceOf(Key.Q) == "A");
        Do($"keyup {Q}", () => !Input.IsHeld(Key.Q));

        Do($"keydown {W}", () => Input.IsHeld(Key.W));
        Screen.TextInput = new(new(20, 20), new(200, 30));
        witness.Take();
        Do("sleep 0", () => witness.Seen.Contains("[W][W]"));   // The key repeats itself.
        Do($"keydown {Q}", () => Input.IsHeld(Key.A));
        Do($"key {X}", () => witness.Seen.Contains('x'));   // Who types quickly presses a key before he has released the last one.
        Do($"keyup {Q} keyup {W}", () => !Input.IsHeld(Key.W));
        Assert.DoesNotContain('z', witness.Take());
        Do($"key {W}", () => witness.Seen.Contains('z'));
    }

    void UseKeyboard(string layout, Func<bool> until)
    {
        Process.Start("setxkbmap", ["-display", screen.Display, layout]).Dispose();
        Do("sleep 0", until);
    }

    [Fact]
    public void The_picture_follows_the_window_and_clicks_land_where_they_are_seen()
    {
        var witness = Open();
        const string Find = "search --name \"Window test\" ";
        Do(Find + "windowsize 1000 500", () => Screen.Size == new Vector2(1000, 500));
        Screen.SetSize(500, 250);   // the game now draws fewer pixels than the window has, so clicks must be converted
        Do("mousemove 300 150 click 1", () => witness.Seen.Contains("Ended"));
        Assert.Equal("Began0(100,200) Ended0(100,200)", witness.Take());

        // The game's image keeps its shape, so it fills only 640 x 360 pixels of this window, between two black bars.
        // The game draws it at half that size.
        Do(Find + "windowsize 640 600", () => Screen.Size == new Vector2(320, 180));
        Do("mousemove 738 170 click 1", () => witness.Seen.Contains("Ended"));
        Assert.Equal("Began0(319,180) Ended0(319,180)", witness.Take());
    }
}
