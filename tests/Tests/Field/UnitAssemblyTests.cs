using System.Numerics;

namespace Larkfield.Tests.Field;

/// <summary>Tests how units are assembled from the real asset bundles and "unitcfg.db".</summary>
public class UnitAssemblyTests : UnitModelTest
{
    static int LiveBakes => UnitPartBuilder.cachedMeshBone.Values.Count(bake => bake.refCount > 0);

    static int CountObjects() => World.FindComponents<Transform>(includeInactive: true).Count;

    [Fact]
    public void A_hero_is_skinned_dressed_and_armed_and_changes_gear_without_missing_a_step()
    {
        var hero = Build(Hero, FirstGear);
        var (model, skin, firstMesh) = (hero.gameObject!, SkinOf(hero), SkinOf(hero).Mesh!);
        Assert.Equal(firstMesh.BindPoses.Length, skin.Bones.Count(bone => bone.Alive()));
        Assert.Equal(firstMesh.Parts.Count, skin.Materials.Length);
        // One weapon model for each level of detail
        Assert.Equal(3, hero.FindPivot("WeaponR")!.Object.Children.Count);
        Assert.Equal(500u, model.GetComponent<ObjectIdController>()!.id);

        hero.SetWalkSpeed(4200);
        var foot = model.FindBone("Foot.R")!.Transform;
        var stride = Enumerable.Range(0, 40).Select(_ => { Play(); return foot.Position.Z; }).ToArray();
        Assert.True(stride.Max() - stride.Min() > 0.5f, "The hero does not run");

        hero.SetEquip(BestGear);
        for (var time = hero.animator!.CurrentTime(); skin.Mesh == firstMesh; time = hero.animator.CurrentTime())
        {
            Assert.True(skin.Mesh.Alive() && Clock.Frame < 500, "The old clothes must show until the new ones have come");
            Play();
            Assert.InRange(hero.animator.CurrentTime() - time, 0.01f, 0.05f);
        }
        Assert.Same(model, hero.gameObject);
        Assert.True(skin.Mesh.Alive() && !firstMesh.Alive());
        Assert.Equal(3, hero.FindPivot("WeaponR")!.Object.Children.Count);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_dressed_hero_appears_as_soon_as_a_bare_one()
    {
        Build(Hero).Destroy();   // loads the animations, which both share
        Assert.Equal(FramesUntilSeen([]), FramesUntilSeen(FirstGear));

        int FramesUntilSeen(int[] gear)
        {
            var frames = 0;
            for (var hero = Request(Hero, gear); !hero.IsRealized; frames++)
            {
                SpinWait.SpinUntil(() => !Bundles.IsReading);
                Play();
            }
            return frames;
        }
    }

    [Fact]
    public void Pyjamas_hide_the_weapon_except_in_a_fight()
    {
        const int Pyjamas = 27511;
        string[] fight = ["Skill_", "Hit", "Pushed", "Lifted", "Stun", "Dead"];
        LocalSettingScript.s_settings = null;   // Other tests may have loaded settings without the built content.
        var hero = Build(Hero, [FirstGear[0], Pyjamas]);
        var weapon = hero.FindPivot("WeaponR")!.Object.Children[0];
        foreach (var state in hero.animator!.Controller!.Plan.layers[0].states)
        {
            hero.SetAnimState(Hash(state.name));
            Play(12);
            Assert.True(weapon.ActiveSelf == fight.Any(state.name.StartsWith), state.name);
        }
    }

    [Fact]
    public void A_hundred_equal_units_share_one_mesh_and_leave_nothing_behind()
    {
        // The first unit creates a loader object that remains, so build one before counting.
        Build(Monster).Destroy();
        var objects = CountObjects();
        var units = Enumerable.Range(0, 100)
            .Select(i => i % 2 == 0 ? Request(Hero, FirstGear, i % 10 == 0 ? Ride : 0)
                : Request(Hero, [.. FirstGear.Reverse()])).ToList();
        FinishLoading();
        var mesh = Assert.Single(units.Select(unit => SkinOf(unit).Mesh).Distinct());

        units.ForEach(unit => unit.Destroy());
        UnitMaker.CleanUp();
        Assert.False(mesh.Alive());
        Assert.Equal(objects, CountObjects());
        Assert.Empty(UnitMaker.cachedUnitMaker);
        Assert.Empty(UnitPartBuilder.cachedMeshBone);
        Assert.Empty(BattleSoundManager.handlers);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(4, true)]
    [InlineData(60, false)]
    public void A_unit_that_ends_while_it_loads_or_was_never_active_keeps_nothing(int frames, bool isRootActive)
    {
        Root.Object.SetActive(isRootActive);
        var unit = Request(Hero, FirstGear, Ride);
        Play(frames);
        unit.Destroy();
        FinishLoading();
        UnitMaker.CleanUp();
        Assert.Empty(UnitMaker.cachedUnitMaker);
        Assert.Equal(0, LiveBakes);
        Assert.Empty(World.FindComponents<Animator>(includeInactive: true));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_hidden_unit_frees_its_mesh_and_comes_back_in_the_phase_it_would_have_reached()
    {
        var (seen, hidden) = (Build(Hero, FirstGear), Build(Hero, BestGear));
        var realized = new List<bool>();
        hidden.AddOnRealizedChanged(() => realized.Add(hidden.IsRealized));
        seen.SetAnimState(Hash("Dead"));
        hidden.SetAnimState(Hash("Dead"));
        var mesh = SkinOf(hidden).Mesh;
        hidden.SetHide(true);
        Assert.False(mesh.Alive());

        Play(120);
        hidden.SetHide(false);
        FinishLoading();
        Play(3);
        Assert.Equal([true, false, true], realized);
        Assert.Equal(Hash("Dead"), hidden.animator!.CurrentState());
        Assert.Equal(seen.animator!.CurrentTime(), hidden.animator.CurrentTime(), 0.05f);
    }

    [Fact]
    public void A_blow_just_after_a_unit_came_into_sight_is_not_skipped_by_the_catch_up()
    {
        var (_, unit) = (Build(Hero, FirstGear), Build(Hero, FirstGear));
        unit.SetAnimState(0);
        unit.SetHide(true);
        Play(300);
        unit.SetHide(false);
        unit.SetAnimState(Hash("Skill_1"));
        unit.SetWalkSpeed(0);
        Play(12);
        Assert.Equal(Hash("Skill_1"), unit.animator!.CurrentState());
    }

    [Fact]
    public void An_unknown_model_item_or_animation_costs_that_one_thing_and_a_log_line()
    {
        var (unknown, hero) = (Request(999), Request(Hero, [.. FirstGear, 77]));
        FinishLoading();
        Assert.Same(Shapes.Sphere, unknown.gameObject!.GetComponent<MeshRenderer>()!.Mesh);
        Assert.Same(UnitMaker.GetModelConfig(998), unknown.animConfig);
        Assert.Same(SkinOf(Build(Hero, FirstGear)).Mesh, SkinOf(hero).Mesh);
        Assert.Contains("LLoad Failed unit 999_bone", Errors);
        Assert.Contains("LLoad Failed unit 101_77", Errors);

        unknown.SetWalkSpeed(3000);
        unknown.SetEquip(FirstGear);
        hero.SetAnimState(Hash("Juggle"));
        FinishLoading();
        Assert.Equal(MotiveConst.ANIM_STATE_LOCOMOTION, hero.animator!.CurrentState());
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    [Fact]
    public void A_rider_sits_on_the_ride_with_the_name_above_and_gets_off_also_while_hidden()
    {
        var hero = Build(Hero, FirstGear);
        var top = hero.FindPivot("Pivot_Top")!;
        var (onFoot, mounted) = (top.Position, 0);
        hero.SetRideAsync(Ride, () => mounted++);
        FinishLoading();
        hero.SetWalkSpeed(6000);
        hero.SetAnimState(Hash("Skill_1"));
        Play(30);
        Assert.Equal(1, mounted);
        Assert.Equal("RidePivot", hero.gameObject!.Parent!.Name);
        Assert.Equal(MotiveConst.ANIM_STATE_RIDE, hero.animator!.CurrentState());
        Assert.True(hero.GetBlendAnim_Ride("Vertical") > 0.5f);
        Assert.InRange(top.Position.Y - hero.gameObject.FindBone("Head")!.Transform.Position.Y, 0.3f, 0.9f);

        hero.SetHide(true);
        hero.SetRideAsync(0, () => mounted++);
        hero.SetHide(false);
        FinishLoading();
        Play(30);
        Assert.Equal((1, false, onFoot), (mounted, hero.IsRiding(), top.Position));
        Assert.Same(hero.rtActive!.Object, hero.gameObject!.Parent);
        Assert.False(hero.animator!.GetBool("Ride"));
        Assert.Equal(MotiveConst.ANIM_STATE_LOCOMOTION, hero.animator.CurrentState());
    }

    [Fact]
    public void A_unit_that_waited_for_its_ride_appears_when_the_ride_is_called_off()
    {
        Build(Hero, FirstGear);
        var hero = Request(Hero, FirstGear, Ride);
        Assert.False(hero.IsRealized);
        hero.SetRideAsync(0, null);
        FinishLoading();
        Assert.True(hero.IsRealized);
    }

    [Fact]
    public void A_ride_without_a_seat_keeps_its_rider_with_the_unit()
    {
        var hero = Build(Hero, FirstGear, ride: Monster);
        hero.SetPosition3(new(5, 0, 7));
        Assert.Equal(new Vector3(5, 0, 7), hero.gameObject!.Transform.Position);
        Assert.Contains("RidePivot", Assert.Single(Errors));
    }

    [Fact]
    public void A_unit_that_was_handed_over_outlives_its_first_owner()
    {
        Assert.Null(Request(Monster).Clone2());
        var hero = Build(Hero, FirstGear);
        var skin = SkinOf(hero);
        var flying = hero.Clone2()!;
        hero.SetHide(true);
        hero.Destroy();
        Assert.True(skin.Alive() && skin.Mesh.Alive());
        var mesh = skin.Mesh;
        flying.Destroy();
        Assert.False(skin.Alive() || mesh.Alive());
    }
}
