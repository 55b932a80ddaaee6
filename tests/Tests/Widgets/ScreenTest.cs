using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Widgets;

/// <summary>Base class for tests that use a screen like a player: create it from a layout, click, drag and type, run
/// frames, and read the displayed texts. The screen has 1280x720 pixels, so that a layout unit equals a pixel.
/// <code><![CDATA[
///  Show("""<Layout name="Ask"><Object name="Ok"><Sprite spriteName="any" width="100" height="40" /><Button /></Object></Layout>""");
///  Click("Ok");
/// ]]></code>
///</summary>
public abstract class ScreenTest : EngineTest, ILayoutSource
{
    readonly Dictionary<string, SceneObject> templates = [];

    /// <summary>The parent of all screens: the object "UI Root", which has a panel.</summary>
    protected SceneObject UI { get; }

    /// <summary>The screen that was shown last. The tests' object paths are relative to it.</summary>
    protected SceneObject Shown { get; private set; }

    protected ScreenTest()
    {
        TypeTable.Add(GetType().Assembly);
        TypeTable.Add(typeof(ProgramContent).Assembly);   // the content's layouts use the client's components
        Theme.Current = Look.Theme;
        Screen.SetSize(1280, 720);
        Screen.Clipboard = new Clipboard();
        Font.Default = new Font("Test", new EvenFont());
        Atlas.Default = new Atlas("Test", new Texture("Test", 64, 64, TextureFormat.Color),
            [new("any", 0, 0, 32, 32), new("framed", 32, 0, 32, 32, 8, 8, 8, 8)]);
        var camera = new SceneObject("UI Camera").AddComponent<Camera>();
        (camera.Orthographic, camera.OrthographicSize, camera.NearPlane, camera.FarPlane) = (true, 1, -10, 10);
        camera.Object.AddComponent<EventCamera>();
        UI = Shown = new SceneObject("UI Root");
        UI.AddComponent<UIRoot>();
        UI.AddComponent<Panel>();
    }

    public override void Dispose()
    {
        base.Dispose();
        Font.Default = null;
        Atlas.Default = null;
        GC.SuppressFinalize(this);
    }

    /// <summary>Shows a layout, given as XML or as the name of a content file, and runs one frame. `prepare` runs
    /// before the components' callbacks.</summary>
    protected SceneObject Show(string layout, Action<SceneObject>? prepare = null)
    {
        Shown = Template(layout).Instantiate(UI, prepare: prepare);
        Step();
        return Shown;
    }

    /// <summary>Creates the template of a layout. Other layouts can then include it by name with `use`.</summary>
    protected SceneObject Template(string layout)
    {
        if (!layout.TrimStart().StartsWith('<'))
            return FindTemplate(layout).OrNull() ?? throw new ArgumentException($"There is no layout {layout}");
        var file = new LayoutFile("test.xml", layout);
        return templates[file.Name] = LayoutBuilder.Build(file, this);
    }

    /// <summary>Allows missing pictures, because real layouts refer to sprites that aren't loaded here.</summary>
    public bool IsStrict => false;

    public virtual SceneObject? FindTemplate(string name)
    {
        if (templates.TryGetValue(name, out var known))
            return known;
        return ContentLayouts.Find(name) is { } file ? templates[name] = LayoutBuilder.Build(file, this) : null;
    }

    public virtual object? FindAsset(Type type, string name)
        => type == typeof(Atlas) ? Atlas.Default
            : type == typeof(Font) ? Font.Default : type == typeof(Texture) ? Atlas.Default!.Pages[0] : null;

    /// <summary>Finds an object by its path in the current screen, or else among all active objects.</summary>
    protected SceneObject Find(string path)
        => (path.Length == 0 ? Shown : Shown.Find(path).OrNull() ?? World.Find(path)).OrNull()
            ?? throw new ArgumentException($"There is no {path}{WhyNot(path)}");

    // Explains why an object wasn't found: which parent is hidden or which part of the path is missing. Adds the last
    // log lines.
    string WhyNot(string path)
    {
        var all = World.FindComponents<Transform>(includeInactive: true).ConvertAll(place => place.Object);
        var known = path;
        SceneObject? nearest = null;
        while (known != "" && (nearest = all.Find(o => $"/{o}".EndsWith("/" + known, StringComparison.Ordinal))) == null)
            known = known.LastIndexOf('/') is > 0 and var slash ? known[..slash] : "";
        var hidden = nearest;
        while (hidden is { ActiveSelf: true })
            hidden = hidden.Parent;
        var reason = nearest == null ? "" : hidden != null ? $": {hidden} is hidden" : $": {known} has no such part";
        return $"{reason}. Logged last:\n{string.Join('\n', LogLines.TakeLast(12).Select(line => line.Text))}";
    }

    protected T Get<T>(string path = "") where T : class
        => Find(path).GetComponentBelow<T>(includeInactive: true)
            ?? throw new ArgumentException($"{path} has no {typeof(T).Name}");

    /// <summary>Returns the displayed text, without markup but with its line breaks.</summary>
    protected string Read(string path = "") => WeftText.StripSymbols(Get<Label>(path).ShownText);

    /// <summary>Returns the centre of an object's collider, or of its widgets, in screen pixels.</summary>
    protected Vector2 Place(string path)
    {
        var o = Find(path);
        var box = o.GetComponent<BoxCollider>() is { } collider ? new Bounds(collider.center, collider.size)
            : Bounds.OfWidgets(o, o.Transform);
        return EventCamera.ToPixels(o.Transform.ToWorld(box.IsNothing ? default : box.Center), o.Layer);
    }

    protected void Click(string path) => Click(Place(path));

    protected static void Click(Vector2 at)
    {
        CheckShow();
        Press(at);
        Release(at);
    }

    protected static void Press(Vector2 at)
    {
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Step();
    }

    protected static void Release(Vector2 at)
    {
        Input.Post(new(InputKind.PointerUp, at));
        Step();
    }

    /// <summary>Moves the pointer in equal steps, one per frame.</summary>
    protected static void Move(Vector2 from, Vector2 to, int frames = 6)
    {
        for (var i = 1; i <= frames; i++)
        {
            Input.Post(new(InputKind.PointerMove, Vector2.Lerp(from, to, i / (float)frames)));
            Step();
        }
    }

    /// <summary>Presses the centre of an object, drags by this number of pixels and releases.</summary>
    protected void Drag(string path, Vector2 by, int frames = 6)
    {
        var from = Place(path);
        Press(from);
        Move(from, from + by, frames);
        Release(from + by);
    }

    protected void Wheel(string path, float turns)
    {
        Input.Post(new(InputKind.PointerMove, Place(path)));
        Step();
        Input.Post(new(InputKind.Wheel, new(0, turns)));
        Step();
    }

    protected static void Type(string text)
    {
        Input.Post(new(InputKind.Text, Text: text));
        Step();
    }

    /// <summary>Simulates an input method that composes a syllable and then delivers it, for example `Compose("ㅎ", "하",
    /// "한")`.</summary>
    protected static void Compose(params string[] steps)
    {
        foreach (var step in steps)
        {
            Input.Post(new(InputKind.Composition, Text: step));
            Step();
        }
        Input.Post(new(InputKind.Composition, Text: ""));
        Type(steps[^1]);
    }

    /// <summary>Presses all keys one after the other while holding the earlier ones, then releases them in reverse
    /// order.</summary>
    protected static void Type(params Key[] keys)
    {
        foreach (var key in keys)
            Input.Post(new(InputKind.KeyDown, Key: key));
        Step();
        foreach (var key in keys.Reverse())
            Input.Post(new(InputKind.KeyUp, Key: key));
        Step();
    }

    sealed class Clipboard : IClipboard
    {
        public string Text { get; set; } = "";
    }

    // A font in which Latin letters are half as wide as they are high, and Korean letters are square.
    sealed class EvenFont : IDynamicFont
    {
        static int lastId = 2000000;

        public int InstanceId { get; } = ++lastId;

        public void RequestCharacters(string text, int size, FontStyle style) { }

        public bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info)
        {
            var width = character < '\u1100' ? size / 2 : size;
            info = new() { MaxX = width, MaxY = size, Advance = width, UvTopLeft = new(0, 1), UvBottomRight = new(1, 0) };
            return true;
        }
    }
}
