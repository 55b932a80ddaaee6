using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Field;

/// <summary>Tests walls that fade in front of the camera, a map's settings and music, and the detection of the ground's
/// height.</summary>
public class SceneryTests : UnitModelTest
{
    static readonly WallHideOption usual = new();

    static (MeshRenderer, WallHideController2) AddWall(Material material)
    {
        var wall = Shapes.Create(Shapes.Cube);
        wall.GetComponent<MeshRenderer>()!.Material = material;
        return (wall.GetComponent<MeshRenderer>()!, wall.AddComponent<WallHideController2>());
    }

    static void Block(int frames, params WallHideController2[] walls)
    {
        for (var i = 0; i < frames; i++)
        {
            Array.ForEach(walls, wall => wall.SetHide(usual));
            Step();
        }
    }

    static float AlphaOf(ModelRenderer renderer)
        => renderer.Properties?.TryGet(MotiveConst._Alpha, out var value) == true ? value.X : 1;

    [Fact]
    public void A_wall_fades_while_it_is_in_the_way_comes_back_and_keeps_the_tint_that_it_got_meanwhile()
    {
        var stone = new Material();
        var (wall, fade) = AddWall(stone);
        Block(15, fade);
        Assert.Equal(0.625f, AlphaOf(wall), 0.01f);
        RendererCache.Get(wall)!.SetColor(MotiveConst._Color, Vector4.UnitX);
        Block(30, fade);
        Assert.Equal((0.25f, "Scenery_Alpha"), (AlphaOf(wall), wall.Material!.Shader.Name));

        Step(50);
        Assert.InRange(AlphaOf(wall), 0.8f, 0.95f);
        Step(10);
        Assert.Equal((1, stone, false), (AlphaOf(wall), wall.Material, fade.Enabled));
        Assert.True(wall.Properties!.TryGet(MotiveConst._Color, out _));
    }

    [Fact]
    public void Walls_of_one_material_share_its_twin_until_the_last_is_gone()
    {
        var stone = new Material();
        var ((first, firstFade), (second, secondFade)) = (AddWall(stone), AddWall(stone));
        Block(1, firstFade, secondFade);
        var twin = first.Material;
        Assert.Same(twin, second.Material);
        first.Object.Destroy();
        Assert.True(twin.Alive());
        second.Object.Destroy();
        Assert.True(stone.Alive() && !twin.Alive());
    }

    [Fact]
    public void A_giant_that_was_dressed_anew_fades_back_into_its_new_clothes()
    {
        var config = UnitMaker.GetModelConfig(Hero);
        config.hideConfig = new() { y = 1, height = 2, radius = 1, alpha = 0.5f };
        var giant = Build(Hero);
        var skin = SkinOf(giant);
        var fade = skin.GetComponent<WallHideController2>()!;
        Block(60, fade);
        Assert.Equal(0.5f, AlphaOf(skin));

        giant.SetEquip(FirstGear);
        FinishLoading();
        Block(5, fade);
        Step(90);
        Assert.Equal(giant.unitMakerInstance!.unitMaker!.lod00!.materials, skin.Materials);
        GC.KeepAlive(config);
    }

    static SceneObject Theme(string group, float volume)
    {
        var template = new SceneObject("Theme", new SceneObject("Templates", active: false));
        var sound = new SceneObject(group, template).AddComponent<SoundGroup>();
        (sound.loop, sound.volume, sound.clips) = (true, volume, [Bundles.BuiltIn!.Load<SoundClip>("Chime")!]);
        return template;
    }

    static MapSettingController AddMap(Action<MapSettingController> set)
    {
        var map = new SceneObject("MapSettingController", active: false).AddComponent<MapSettingController>();
        set(map);
        map.Object.SetActive(true);
        return map;
    }

    static (float Music, float Boss, bool BossPlays) Mix => (MathF.Round(SoundGroups.GetVolume("Music"), 2),
        MathF.Round(SoundGroups.GetVolume("Boss"), 2), SoundOutput.Sounds.Any(s => s.group is { Name: "Boss" } && !s.IsPaused));

    [Fact]
    public void The_boss_theme_mixes_in_by_distance_fades_out_and_survives_a_return_during_its_fade()
    {
        var map = AddMap(m => (m.m_Map_BGM_Sound, m.m_Map_Boss_Sound) = (Theme("Music", 0.8f), Theme("Boss", 1)));
        var root = new SceneObject("audioRoot");
        Step();
        map.SetBossDistance(15);
        Assert.Equal((0.4f, 0.4f, true), Mix);

        map.SetBossDistance(100);
        Step(10);
        map.SetBossDistance(0);
        Step(90);
        Assert.Equal((0, 0.8f, true), Mix);

        map.SetBossDistance(100);
        Step(60);
        Assert.Equal((0.8f, 0, false), Mix);

        // A movie can begin as soon as the boss has fallen. The map's music must stay silent then.
        map.SetBossDistance(0);
        map.SetBossDistance(100);
        map.SetSilent(true);
        Step(60);
        Assert.All(SoundOutput.Sounds, sound => Assert.True(sound.IsPaused));
        map.Object.Destroy();
        Assert.Empty(root.Children);
    }

    [Fact]
    public void A_map_that_ends_before_there_is_an_audio_root_leaves_its_templates_and_its_successor_alone()
    {
        var music = Theme("Music", 1);
        var (first, second) = (AddMap(m => m.m_Map_BGM_Sound = music), AddMap(_ => { }));
        first.Object.Destroy();
        Assert.True(music.Alive());
        Assert.Same(second, MapSettingController.instance);
    }

    [Theory]
    [InlineData(0, false, false, 80)]
    [InlineData(1, false, true, 80)]
    [InlineData(2, true, true, 90)]
    public void Decoration_fog_and_far_plane_follow_the_graphics_option(int level, bool decorated, bool foggy, float far)
    {
        var decoration = new SceneObject("_Dynamic", active: !decorated);
        var option = GraphicOptionSetter.GetOption("GraphicOption_dynamicObject");
        var before = option.val;
        option.setVal(level);
        AddMap(_ => { });
        var camera = new SceneObject("Main Camera") { Tag = "MainCamera" }.AddComponent<Camera>();
        Step();
        var seen = (decoration.ActiveSelf, Atmosphere.FogIsOn, camera.FarPlane);
        option.setVal(before);
        Atmosphere.FogIsOn = true;
        Assert.Equal((decorated, foggy, far), seen);
    }

    [Theory]
    [InlineData(2, 0.5f, 2, 0, 0)]
    [InlineData(46, 4.3f, 21.5f, 4, 4)]   // The point is on the bridge, which is 4 m high.
    [InlineData(46, 3.6f, 21.5f, 3.8f, 4)]   // A point slightly below the bridge's surface still belongs to the bridge.
    [InlineData(46, 0.2f, 21.5f, 0, 0)]   // A point below the bridge belongs to the ground, not to the bridge.
    [InlineData(500, 7, 500, 0, 7)]   // Far away from any ground
    public void The_ground_is_the_floor_that_one_was_on(float x, float y, float z, float last, float expected)
    {
        LevelSketch.Load(LevelSketch.Village);
        Assert.Equal(expected, StickToGroundController.GetGround(x, y, z, last), 0.15f);
    }
}
