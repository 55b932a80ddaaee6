using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Cameras;

/// <summary>Tests visual effects that the server triggers on the client, when they overlap, repeat or are
/// interrupted.</summary>
public sealed class PresetTests : EngineTest
{
    static readonly Vector4 red = new(1, 0, 0, 1), blue = new(0, 0, 1, 1);

    readonly Stage stage;

    public PresetTests()
    {
        MotiveConst.DefineLayers();
        TypeTable.Add(typeof(CSkillPreset).Assembly);
        stage = new();
    }

    static T Preset<T>() where T : Component, new() => new SceneObject(typeof(T).Name).AddComponent<T>();

    [Theory]
    [InlineData(false, 2, 1, 0.5f, 0.5f)]
    [InlineData(false, 6, 0.5f, 0, 0.5f)]
    // After 9 quarter seconds, the effect is over, and the material has its original colour again, which is white.
    [InlineData(false, 9, 1, 1, 1)]
    [InlineData(true, 10, 0.5f, 0, 0.5f)]   // When the effect repeats, it continues from its last colour.
    public void A_colour_goes_from_keyframe_to_keyframe(bool loop, int quarterSeconds, float r, float g, float b)
    {
        var preset = Preset<CShaderColorEffectPreset>();
        preset.model = new() { NAME = "_Color" };
        preset.model.ITEMS = [new() { duration = 1, color = red }, new() { duration = 1, color = blue }];
        var cache = RendererCache.Get(Shapes.Create(Shapes.Cube).GetComponent<MeshRenderer>())!;
        var context = new XContext();
        Step(1, 0.25);
        var work = preset.factories[0].XDoShaderWork(loop, cache, context);
        for (var i = 0; i < quarterSeconds && work.MoveNext(); i++)
            Step(1, 0.25);
        Assert.Equal(new(r, g, b, 1), cache.GetColor(MotiveConst._Color));
        Assert.Equal(quarterSeconds == 9, context.isEnd);
    }

    [Fact]
    public void Of_hud_presets_with_one_tag_the_equal_takes_over_and_the_lower_shows_nothing()
    {
        var contexts = new List<XContext>();
        string Invoke(string part, int priority)
        {
            new SceneObject(part, stage.Hud, active: false);
            var preset = Preset<CUIEffectPreset>();
            preset.model = new() { TAG = "Frame", PRIORITY = priority, OBJECTS = [part, "Missing"] };
            contexts.Add(new());
            preset.OnInvoke(stage, null!, contexts[^1]);
            return Showing();
        }
        string Showing() => string.Concat(stage.Hud.Children.Where(part => part.ActiveSelf).Select(part => part.Name));

        Assert.Equal(["A", "A", "C", "C"], [Invoke("A", 5), Invoke("B", 3), Invoke("C", 5), Invoke("D", 4)]);
        contexts[2].setEnd();
        Assert.Equal("", Showing());
        Assert.Empty(stage.uiTag2Context());
    }

    [Fact]
    public void A_layer_and_a_backdrop_return_when_the_last_of_their_contexts_ends()
    {
        var layers = stage.mainCamera!.Object.AddComponent<CameraLayerController>();
        var backdrop = new SceneObject("Stars", active: false);
        XContext first = new(), second = new();
        foreach (var context in (XContext[])[first, second])
        {
            layers.SetLayer("NPC", false, context);
            layers.SetLayer("No such layer", false, context);
            layers.SetCustomBG(backdrop, context);
        }
        var copy = Assert.Single(layers.Object.Children);
        first.setEnd();
        Assert.Equal((~Layers.Mask("NPC"), true), (stage.mainCamera.CullingMask, copy.ActiveSelf));
        second.setEnd();
        Assert.Equal((-1, false), (stage.mainCamera.CullingMask, copy.ActiveSelf));

        // A screen that covers the field hides all of its layers, and shows them again when it closes.
        var third = new XContext();
        stage.mainCamera.CullingMask = 0;
        layers.SetLayer("UnitName", false, third);
        stage.mainCamera.CullingMask = -1;
        third.setEnd();
        Assert.Equal(-1, stage.mainCamera.CullingMask);
    }

    [Fact]
    public void A_shake_is_a_sine_that_the_battle_camera_option_stops()
    {
        var preset = Preset<CCameraShakePreset>();
        preset.model = new() { LINK_DURATION = true, DISTANCE = new(0, 0.5f, 0), FREQUENCY = 2 };
        CameraControl.battleCamera = true;
        preset.OnInvoke(stage, null!, new XContext());
        // The shake has no duration of its own. It lasts until its `XContext` ends.
        Assert.Empty(stage.Expiries);
        float Next()
        {
            Step(1, 0.125);
            var pose = new CameraResult();
            pose.ApplyShakes(stage.Shakes);
            return MathF.Round(pose.pos.Y, 3);
        }
        Assert.Equal([0.5f, 0, -0.5f], [Next(), Next(), Next()]);
        CameraControl.battleCamera = false;
        Next();
        Assert.Empty(stage.Shakes);
    }

    [Fact]
    public void A_component_gets_back_the_values_that_the_preset_found()
    {
        var blur = stage.mainCamera!.Object.AddComponent<RadialBlurStEx>();
        blur.Enabled = false;
        var preset = Preset<CCameraComponentSetPreset>();
        preset.model = new()
        {
            LINK_DURATION = false, DURATION = 1.5f, COMPONENT_NAME = nameof(RadialBlurStEx), COMPONENT_TOGGLE = true,
            FLOATS = [new() { NAME = "unknown", VALUE = 1 }, new() { NAME = "blurWidth", VALUE = 3 }],
        };
        var context = new XContext();
        preset.OnInvoke(stage, null!, context);
        Assert.Equal((true, 3, 1.5f), (blur.Enabled, blur.blurWidth, stage.Expiries.Single()));
        context.setEnd();
        Assert.Equal((false, 1), (blur.Enabled, blur.blurWidth));
    }

    [Fact]
    public void Skill_presets_export_their_tree_and_escape_names()
    {
        var strike = Preset<Strike>();
        strike.model.effect = new SceneObject("Big \"Bang\"").AddComponent<ZPreset>();
        new SceneObject("Note", strike.Object);
        new SceneObject("Second", strike.Object).AddComponent<Strike>().Object.AddComponent<SetEffSeqId>().seqId = 2;
        var text = new StringWriter();
        new VLToJson().ToJsonAny(text, strike);
        Assert.Equal("""{"Type":"Strike","SubActionId":1,"Model":{"effect":"Big \"Bang\""},"SubActions":["""
            + """{"Type":"Strike","SubActionId":112,"Model":{"effect":null},"SubActions":[]}]}""", text.ToString());
    }

    public sealed class StrikeModel
    {
        public ZPreset? effect;
    }

    public sealed class Strike : ZSkillPreset<StrikeModel>;

    // A substitute for the battle scene, with only the parts that the camera and screen effects in these tests use.
    sealed class Stage : IXShortcutProvider
    {
        readonly Dictionary<string, C> tags = [];

        public SceneObject Hud { get; } = new("Hud");
        public List<float> Expiries { get; } = [];
        public List<IEnumerator<Vector3>> Shakes { get; } = [];
        public Camera? mainCamera { get; } = new SceneObject("Main Camera").AddComponent<Camera>();
        public FieldSetting? fieldSetting => null;
        public uint playerId => 1;
        public uint campIndex => 1;
        public long guildSeq => 0;
        public int partyId => 0;

        public Dictionary<string, C> uiTag2Context() => tags;
        public Transform? GetShortCut(string name) => name == "-" ? mainCamera!.Transform : Hud.Find(name).OrNull()?.Transform;
        public Transform? GetShortCut(ushort i) => null;
        public void ExpireContext(ISkillContextEndCheck context, float t) => Expiries.Add(t);
        public void ApplyCameraShake(IEnumerator<Vector3> it) => Shakes.Add(it);
        public void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items, ISkillContextEndCheck end, bool mustDo) { }
        public void SetCustomBG(SceneObject? go, IXContext context) { }
        public void SetLayer(string name, bool value, IXContext context) { }
        public void Send(vq.IPacketEncoder e) { }
        public PlayerAutoMode IsAutoAttack(ZUnitObject caster) => default;
    }
}
