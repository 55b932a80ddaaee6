using System.Numerics;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Cameras;

/// <summary>Tests the game's effect presets as triggered by skills and buffs on the server. Screenshots are saved to
/// build/pictures.</summary>
public sealed class PresetPlayTests : PicturedPlayTest
{
    const int Mosshorn = 2004, Stun = 17002, Chill = 17003, Rage = 17006, Silence = 17008, Guard = 2;

    static KBattleScript Scene => KBattleScript.s_instance!;
    static Camera View => Scene.mainCamera!;
    static GroundProjector? Marker
        => World.FindComponent<CSkillAreaEffectPreset.TestScaler>().OrNull()?.GetComponentBelow<GroundProjector>();

    public PresetPlayTests() => KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, "OFF");

    // Adds a monster that is stunned, so that it doesn't act.
    MonsterUnit AddBeast(Vector3 offset)
    {
        var field = ServerHero.Field;
        Larkfield.Engine.Navigation.Sample(ServerHero.Position + offset, 5, out var place);
        var beast = field.Spawns.Place(field.Content.Monsters[Mosshorn], new(place, 0), camp: 2);
        Give(beast, Stun, 600);
        Play(1.5);
        return beast;
    }

    void Give(Unit unit, int buff, double seconds)
        => unit.AddBuff(unit.Field.Content.Buffs[buff], ServerHero, 1, (long)(seconds * 1000));

    static void Cast(Unit caster, int skill, Unit target) => caster.Field.Blows.Begin(caster.Field.Content.Skills[skill],
        new(100), caster, target, Flat.Heading(caster.Position, target.Position), canBeBroken: false);

    static ZUnitObject OnScreen(Unit unit) => (ZUnitObject)Scene.data.GetDisplayObject(unit.Id)!;

    // `heroAt` is where the hero must stand within the warning marker, from its lower edge (-1) to its upper edge (1).
    // Null skips this check.
    [Theory]
    [InlineData("circle", 200203, 6, 1, null)]
    [InlineData("arc", 200202, 6, 1, 5 / 6f)]
    [InlineData("box", 200802, 6, 0.25f, -1 / 6f)]
    public void A_warning_lies_where_the_blow_lands_and_fills_until_it_does(string name, int skill,
        float size, float aspect, float? heroAt)
    {
        Enter();
        Larkfield.Engine.Navigation.Sample(new(-6, 3, 24), 10, out var slope);
        ServerHero.Place(slope, ServerHero.Heading);
        Play(2);
        var beast = AddBeast(new(3, 0, 4));
        Cast(beast, skill, ServerHero);
        PlayUntil(() => Marker != null, "marker", 1);
        Play(0.3);
        var early = Marker!.Material!.GetFloat(MotiveConst._Progress);
        Play(0.5);
        Picture($"marker-{name}");

        Assert.Equal(size, Marker.orthographicSize, 0.001f);
        Assert.Equal(aspect, Marker.aspectRatio, 0.001f);
        Assert.InRange(Marker.Material.GetFloat(MotiveConst._Progress) - early, 0.3f, 0.42f);
        var hero = Vector3.Transform(OnScreen(ServerHero).displayPosition, Marker.WorldToPicture);
        if (heroAt is { } y)
            Assert.True(Vector2.Distance(new(0, y), new(hero.X, hero.Y)) < 0.08f, $"The hero is at {hero} of the marker");
        Assert.InRange(hero.Z, -1, 1);
        Play(1);
        Assert.Null(Marker);
    }

    [Fact]
    public void Flashes_tints_and_sizes_end_with_their_effects()
    {
        Enter();
        var beast = AddBeast(new(2.5f, 0, 4));
        var figure = OnScreen(beast).mgoUnit!;
        var skin = figure.gameObject!.GetComponentBelow<SkinnedMeshRenderer>()!;
        var (material, height) = (skin.Material, skin.Transform.WorldScale.Y);
        bool IsShaken() => figure.rtRotation!.LocalPosition != default;
        PlayUntil(IsShaken, "stagger", 0.5);

        // Heroes who have just arrived are protected and can't cause damage either.
        PlayUntil(() => !ServerHero.IsSafe, "end of the protection", 10);
        Cast(ServerHero, 200202, beast);
        PlayUntil(() => skin.Properties != null, "flash", 2);
        Picture("preset-flash");
        Play(0.5);
        Assert.Null(skin.Properties);

        Give(beast, Rage, 2);
        Give(ServerHero, Guard, 2);
        Play(1);
        Picture("preset-rage");
        Assert.Equal(height * 1.18f, skin.Transform.WorldScale.Y, 0.01f);
        Assert.NotNull(skin.Properties);
        Play(1.2);
        Assert.Equal(height, skin.Transform.WorldScale.Y, 0.001f);
        Assert.Null(skin.Properties);

        Give(beast, Chill, 1);
        Give(ServerHero, Silence, 1);
        Play(0.5);
        Picture("preset-chill");
        Play(3);
        Assert.Null(skin.Properties);
        Assert.Same(material, skin.Material);
        Assert.Equal(Vector4.One, material!.GetColor(MotiveConst._Color));
        Assert.False(IsShaken());
    }

    [Fact]
    public void A_cast_glints_and_a_shield_streams_until_they_are_over()
    {
        const int StarShot = 10301, Shield = 17001;
        Enter("meadow:103");
        var beast = AddBeast(new(1, 0, 6));
        bool Glints() => World.FindComponents<Flare>().Any(flare => flare.Object.Parent!.Name.StartsWith("Glint"));

        Give(ServerHero, Shield, 2);
        Cast(ServerHero, StarShot, beast);
        PlayUntil(Glints, "glint", 1);
        Play(0.1);
        Picture("preset-glint");
        Play(1);
        Picture("preset-shield");
        Assert.False(Glints());
        Assert.Equal(1, World.FindComponent<UvMaskAni>()!.m_fAlpha);
        Play(1.5);
        Assert.Null(World.FindComponent<UvMaskAni>());
    }

    [Fact]
    public void An_ultimate_takes_the_camera_and_the_stage_and_gives_them_back()
    {
        Enter();
        var beast = AddBeast(new(1, 0, 7));
        Play(1);
        var (mask, driver) = (View.CullingMask, Scene.camCon!);
        bool IsStaged() => View.CullingMask != mask && View.Object.Find("Sparks")!.ActiveSelf;
        bool[] Parts() => [driver.itCameraWalk != null, IsStaged(), View.GetComponent<CameraScOverlay>()!.Enabled,
            Scene.GetShortCut("CinemaBars")!.Object.ActiveSelf];

        Cast(ServerHero, 10105, beast);
        Play(0.5);
        Picture("preset-ultimate-windup");
        Assert.Equal([true, true, true, true], Parts());
        PlayUntil(() => driver.cameraShakes.Count > 0, "shake", 1);
        Play(0.15);
        Picture("preset-ultimate-blow");
        Assert.True(View.GetComponent<MobileBloomGlow>()!.Enabled);
        Play(1.5);
        Assert.Equal([false, false, false, false], Parts());
        Assert.Empty(driver.cameraShakes);

        Cast(ServerHero, 200904, beast);
        PlayUntil(() => View.GetComponent<ThunderLightningAni>() is { Enabled: true, Power: < 0.9f }, "lightning", 3);
        Picture("preset-storm");
        Cast(ServerHero, 10102, beast);
        PlayUntil(() => View.GetComponent<RadialBlurStEx>()!.Enabled, "blur", 1);
        Play(0.15);
        Picture("preset-rush");
        Play(1);
        Assert.DoesNotContain(View.Object.GetComponents<ImageEffect>(),
            effect => effect is not PostProcessing && effect.Enabled);
    }

    [Fact]
    public void The_profile_freezes_a_blurred_picture_of_the_field_and_lets_go_of_it()
    {
        Enter();
        Play(2);
        var (mask, wasGraded) = (View.CullingMask, View.GetComponent<PostProcessing>()!.Enabled);
        Cast(ServerHero, 10105, ServerHero);
        PlayUntil(() => View.GetComponent<CameraScOverlay>()!.Enabled, "shade", 1);
        var popup = PopupManager.showPopup("ProfilePopup")!;
        Play(0.5);
        Picture("preset-blur");
        Assert.True(View.GetComponent<UIBlur>()!.m_bBlurOn);
        Assert.Equal(0, View.CullingMask);
        Play(2);   // Let the skill's effect end while the popup is still open.
        PopupManager.close(popup);
        Play(0.2);
        Assert.False(View.GetComponent<CameraScOverlay>()!.Enabled);
        Assert.Equal((mask, wasGraded), (View.CullingMask, View.GetComponent<PostProcessing>()!.Enabled));
        Assert.False(View.GetComponent<UIBlur>()!.Enabled);
    }
}
