namespace Larkfield.Benchmarks;

public static class WidgetBenchmarks
{
    sealed class NoSource : ILayoutSource
    {
        public SceneObject? FindTemplate(string name) => null;
        public object? FindAsset(Type type, string name) => null;
    }

    sealed class Ticking : Component
    {
        int ticks;
        protected override void OnUpdate() => ticks++;
    }

    sealed class SquareFont : IDynamicFont
    {
        public int InstanceId => 3000000;
        public void RequestCharacters(string text, int size, FontStyle style) { }

        public bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info)
        {
            info = new() { MaxX = size, MaxY = size, Advance = size };
            return true;
        }
    }

    internal static SceneObject Begin()
    {
        World.Reset();
        Font.Default = new Font("Squares", new SquareFont());
        Atlas.Default = new Atlas("Any", new Texture("Any", 64, 64, TextureFormat.Color), [new("any", 0, 0, 64, 64, 8, 8, 8, 8)]);
        var root = new SceneObject("UI Root");
        root.AddComponent<UIRoot>();
        var camera = new SceneObject("UI Camera").AddComponent<Camera>();
        (camera.Orthographic, camera.OrthographicSize, camera.NearPlane, camera.FarPlane) = (true, 1, -10, 10);
        camera.Object.AddComponent<EventCamera>();
        Input.Post(new(InputKind.PointerMove, new(600, 300)));
        root.AddComponent<Panel>();
        return root;
    }

    // Creates a window with 33 buttons, each with a background, a text and an icon.
    static SceneObject Popup()
    {
        var slots = string.Concat(Enumerable.Range(0, 33).Select(i => $"""
            <Object name="Slot{i}" at="{i % 6 * 110 - 270} {i / 6 * 60 - 150}"><Sprite spriteName="any" width="100" height="50" /><BoxCollider /><Button />
              <Object name="Text"><Label text="확인 {i}" fontSize="22" width="80" height="24" /></Object>
              <Object name="Icon" at="-30 0"><Sprite spriteName="any" width="24" height="24" /></Object>
            </Object>
            """));
        return LayoutBuilder.Build(new("popup.xml", $"<Layout name='Popup'><Panel />{slots}</Layout>"), new NoSource());
    }

    [Measure("widgets popup")]
    public static void OpenPopup()
    {
        var root = Begin();
        var template = Popup();
        Bench.Beside("widgets popup of 100 objects, copied", () => Bench.Work(() => template.Instantiate(root).Destroy()), 0.11,
            Yardstick.Layouts);
        Bench.Beside("widgets popup of 100 objects, to its first frame", () => Bench.Work(() =>
        {
            var popup = template.Instantiate(root);
            Frame.Step();
            popup.Destroy();
        }), 0.4, Yardstick.Layouts);
    }

    [Measure("widgets still")]
    public static void StandStill()
    {
        var root = Begin();
        for (var i = 0; i < 5; i++)
            Popup().Instantiate(root);
        Bench.Beside("widgets frame of an unchanged screen, 500 objects", () => Bench.Work(() => Frame.Step(), 10), 0.013,
            Yardstick.Steps);
        Bench.Within("widgets memory of an unchanged frame", Bench.Allocated(() => Frame.Step()), 0.5, "bytes");
    }

    [Measure("widgets updates")]
    public static void UpdateComponents()
    {
        Begin();
        for (var i = 0; i < 100; i++)
        {
            var o = new SceneObject("many");
            for (var j = 0; j < 100; j++)
                o.AddComponent<Ticking>();
        }
        Bench.Beside("widgets 10,000 components updated", () => Bench.Work(() => Frame.Step()), 0.055, Yardstick.Steps);
    }
}
