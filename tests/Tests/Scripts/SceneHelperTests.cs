using System.Numerics;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Scripts;

/// <summary>Tests the helpers for scenes: paths, templates, layers and small components.</summary>
public sealed class SceneHelperTests : ScreenTest
{
    sealed class Actor : Component
    {
        public readonly List<string> heard = [];
        void Pause() => heard.Add("Pause");
        void Play() => heard.Add("Play");
    }

    public SceneHelperTests() => TypeTable.Add(typeof(PrefabLoader).Assembly);

    static SceneObject Make(string path)
    {
        SceneObject? o = null;
        foreach (var name in path.Split('/'))
            o = new SceneObject(name, o);
        return o!;
    }

    [Fact]
    public void Paths_lead_to_objects_and_back()
    {
        var ok = Make("Top/Window/Ok");
        ok.SetActive(false);
        Assert.Same(ok, TransformUtil.Find("Top/Window/Ok"));
        Assert.Same(ok.Parent, TransformUtil.Find("Window"));
        Assert.Null(TransformUtil.Find("Ok"));   // A path must begin at an active object, but "Ok" is hidden.
        Assert.Same(ok, TransformUtil.Find(ok.Root, "Window/Ok"));
        Assert.Null(TransformUtil.Find(ok.Root, "Window/Cancel"));
        Assert.Equal(("Window/Ok", "Top/Window/Ok", ""),
            (TransformUtil.getPathString(ok,
                false), VLUtil.FullPath(ok.Transform), TransformUtil.getPathString(ok.Root, false)));
    }

    [Fact]
    public void Templates_are_placed_at_their_parent_with_its_layer()
    {
        var template = Template("""<Layout name="T"><Object name="In" /></Layout>""");
        var parent = new SceneObject("Parent") { Layer = Layers.Find("UI") };
        parent.Transform.Position = new(1, 2, 3);
        parent.Transform.LocalEuler = new(0, 90, 0);
        var copy = TransformUtil.addChild(parent, template);
        Assert.Equal((parent, new Vector3(1, 2, 3), parent.Layer), (copy.Parent, copy.Transform.Position, copy.Layer));
        Assert.Equal(1, MathF.Abs(copy.Transform.Rotation.W), 0.001);

        var other = TransformUtil.addChild(null, template);
        TransformUtil.setGameObject(parent, other);
        Assert.Equal((parent, Vector3.Zero, Quaternion.Identity),
            (other.Parent, other.Transform.LocalPosition, other.Transform.LocalRotation));

        copy.Layer = Layers.Find("MiniMap");
        VLUtil.ChangeLayers(parent, "Default");
        Assert.Equal((0, Layers.Find("MiniMap"), 0), (parent.Layer, copy.Layer, copy.Children[0].Layer));
        TransformUtil.DestroyChild(parent.Transform);
        Assert.Empty(parent.Children);
    }

    [Fact]
    public void A_value_goes_into_the_first_label_or_sprite()
    {
        Show("""
            <Layout name="Slots"><Object name="A"><Label text="" /><Sprite /></Object><Object name="B"><Sprite /><Label text="" /></Object><Object name="C" /></Layout>
            """);
        foreach (var slot in Shown.Children)
            VLUtil.GetStringSetComponent(slot.Transform).SetStringValue("any");
        Assert.Equal(("any", "", "", "any"),
            (Get<Label>("A").text, Get<Sprite>("A").spriteName, Get<Label>("B").text, Get<Sprite>("B").spriteName));
    }

    [Fact]
    public void A_sprite_takes_an_atlas_only_where_its_own_lacks_the_picture()
    {
        var sprite = new SceneObject("Icon").AddComponent<Sprite>();
        sprite.atlas = Atlas.Default;
        SpriteUtil.SetSprite(sprite, "any,AL_Item", "");
        Assert.Equal(("any", Atlas.Default), (sprite.spriteName, sprite.atlas));
        SpriteUtil.SetSprite(sprite, "7", "icon_{0}");
        Assert.Equal("icon_7", sprite.spriteName);
    }

    [Theory]
    [InlineData(10_000, 20_000, -256, -128)]
    [InlineData(110_000, 70_000, 256, 128)]
    [InlineData(60_000, 45_000, 0, 0)]
    public void A_spot_has_its_place_on_the_map(int x, int y, float left, float up)
    {
        var stage = new rk.Stage { POS_X1 = 10, POS_Y1 = 20, POS_X2 = 110, POS_Y2 = 70, MAP_WIDTH = 512, MAP_HEIGHT = 256 };
        Assert.Equal(new Vector3(left, up, 0), VLUtil.ToMinimapPos(new() { X = x, Y = y, Z = 5000 }, stage));
    }

    [Fact]
    public void Entries_outside_the_view_are_told()
    {
        var panel = new SceneObject("Panel").AddComponent<Panel>();
        panel.clipping = Clipping.Soft;
        panel.SetSize(300, 400);
        var entry = new SceneObject("Entry").Transform;
        bool IsOver(float y, float offset)
        {
            entry.LocalPosition = new(0, y, 0);
            panel.clipOffset = new(0, offset);
            return VLUtil.CheckOffsetOver(entry, panel, 50);
        }
        Assert.Equal([false, false, true, true], [IsOver(0, 0), IsOver(450, 0), IsOver(451, 0), IsOver(0, 7)]);
        Assert.False(VLUtil.CheckOffsetOver(entry, null, 0));
    }

    [Fact]
    public void Materials_are_the_renderers_own()
    {
        var shared = new Material(Shader.Read("any.glsl", "//! shader Any\n//! float _Alpha 1\n"));
        var top = new SceneObject("Model");
        top.AddComponent<MeshRenderer>().Materials = [shared, shared];
        new SceneObject("Hidden", top, active: false).AddComponent<MeshRenderer>().Material = shared;
        var found = VLUtil.GetAllMaterialsInChildren(top).ToList();
        Assert.Equal(3, found.Distinct().Count());
        Assert.DoesNotContain(shared, found);
        Assert.Equal([true, false, true], [VLUtil.HasProperties(shared, "_Alpha"),
            VLUtil.HasProperties(shared, "_Alpha", "_Rim"), VLUtil.HasProperties(shared)]);
    }

    [Fact]
    public void Square_roots_are_rounded_down()
        => Assert.Equal([0, 1, 1, 3, 4, 4, 46340], new[] { 0, 1, 3, 15, 16, 17, int.MaxValue }.Select(VLUtil.iSqrt));

    [Fact]
    public void A_scene_waits_and_then_lets_its_parent_play()
    {
        var parent = new SceneObject("Stage");
        var actor = parent.AddComponent<Actor>();
        var handler = new SceneObject("Handler", parent, active: false).AddComponent<SceneEventHandler>();
        (handler.sleepDuration, handler.showDuration) = (2, 1);
        handler.Object.SetActive(true);
        Step(5, 0.25);
        Assert.Equal(["Pause"], actor.heard);
        // The object is hidden now. `PlayScene` must work nevertheless.
        Assert.False(handler.Object.ActiveSelf);
        Step(5, 0.25);
        handler.PlayScene();
        Assert.Equal(["Pause", "Play"], actor.heard);
    }

    [Fact]
    public void A_template_is_put_below_its_loader()
    {
        Template("""<Layout name="Tree"><Object name="Top" at="0 3" /></Layout>""");
        Show("""<Layout name="Wood"><PrefabLoader PREFAB="@Tree" /></Layout>""");
        Assert.Equal("Top", Find("Tree").Children.Single().Name);
    }

    [Theory]
    [InlineData("X", LogLevel.Error, "Invalid Command X")]
    [InlineData("P:Run=false", LogLevel.Info, "BOool false Run=false")]
    [InlineData(" ; N:Boss; P:Speed = 1.5", LogLevel.Info, "FLOAT Speed 1.5")]
    [InlineData("P:Go", LogLevel.Info, "Trigger Go")]
    [InlineData("P:Speed=fast", LogLevel.Error, "Invalud float value Speed=fast fast")]
    public void Movements_give_small_commands(string commands, LogLevel level, string log)
    {
        new SceneObject("Boss").AddComponent<Animator>();
        var here = new SceneObject("Here");
        here.AddComponent<Animator>();
        here.AddComponent<DCAnimEvent>().Event(commands);
        Assert.Contains(LogLines, l => (l.Level, l.Text) == (level, log));
    }
}
