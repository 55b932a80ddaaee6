using vq;

namespace Larkfield.Tests.Units;

public class TargetingTests : FieldObjectTest
{
    readonly XUICurrentTarget targetFrame;
    readonly XUICurrentToT targetOfTargetFrame;
    readonly ZUnitObject hero;

    public TargetingTests()
    {
        Scene.uiCache.currentTarget = [targetFrame = new SceneObject().AddComponent<XUICurrentTarget>()];
        Scene.uiCache.currentToT = [targetOfTargetFrame = new SceneObject().AddComponent<XUICurrentToT>()];
        targetFrame.Object.AddComponent<Shown>();
        targetOfTargetFrame.Object.AddComponent<Shown>();
        hero = AddHero(28, 5);   // A long wall stands just to the east of the hero.
    }

    // Added to a HUD frame to record which unit the frame shows.
    sealed class Shown : XUIHeroElement
    {
        public ZUnitObject? Unit;
        public override void OnSetHero(ZUnitObject x) => Unit = x;
    }

    static ZUnitObject? UnitOf(XUIRoot frame) => frame.Object.ActiveSelf ? frame.GetComponent<Shown>()!.Unit : null;

    (ZUnitObject?, ZUnitObject?) Frames => (UnitOf(targetFrame), UnitOf(targetOfTargetFrame));

    IEnumerable<uint> Proposed => Sent.OfType<CMsgSetTarget>().Select(message => message.TargetId);

    // Runs one frame with the targeting step, like the game's frame loop.
    void StepTargeting(double seconds = 0.02, bool justStopped = false)
    {
        Step(1, seconds);
        Scene.StepTargeting(justStopped);
        KBattleScript.hitByVQ = false;
    }

    void Hit(ZUnitObject victim, ZUnitObject by)
        => Apply(new VMsgDamaged { ObjId = victim.getId, CasterId = by.getId, Prefab = Asset("DamageText"), Damage = 5 });

    [Fact]
    public void The_hero_s_target_gets_the_frame_and_the_ring_and_loses_both_when_it_is_removed()
    {
        ZUnitObject first = Add(26, 5), second = Add(24, 5);
        Aim(hero, first);
        Aim(first, hero);
        Assert.Equal((first, hero), Frames);
        Assert.Equal([first], hero.GetAimedMe());

        Aim(hero, second);
        Step();
        Assert.Equal((second, null), Frames);
        Assert.Equal((false, false, true), (first.IsAimMe, first.IsMainTargetted(), second.IsMainTargetted()));
        Step(60, 1);
        Near(second.displayPosition, Assert.Single(Copies("TargetRingLook")).Transform.Position);

        Apply(new VMsgObjectDestroyed { ObjectId = second.getId }, new VMsgObjectDestroyed { ObjectId = first.getId });
        Assert.Equal((null, null), Frames);
        Assert.Empty(Copies("TargetRingLook"));
        Assert.Equal((null, second, false), (hero.target, hero.prevTarget, hero.IsAimMe));
    }

    [Fact]
    public void While_the_hero_fights_he_and_his_target_have_an_outline_of_their_own()
    {
        ZUnitObject target = Add(26, 5), other = Add(24, 5);
        Aim(hero, target);
        Step(3);
        Assert.Equal([false, false, false], Outlined());
        hero.SetBattleMode(true);
        Step(3);
        Assert.Equal([true, true, false], Outlined());

        // A guard's outline doesn't take its place.
        KBattleScript.worldParam.GetPrefab<CSkillPreset>(Asset("GuardOutline"), true, true)!.OnInvoke(Scene, target, new XContext());
        Step(3);
        Assert.Equal([true, true, false], Outlined());
        Aim(hero, other);
        Step(3);
        Assert.Equal([true, false, true], Outlined());
        Aim(hero, null);   // The hero looks for the next one.
        Step(3);
        Assert.Equal([true, false, false], Outlined());
        Aim(hero, target);
        var lesson = new SceneObject("Lesson").AddComponent<FieldCover>();
        Step(3);
        Assert.Equal([false, false, false], Outlined());
        lesson.Destroy();
        Step(3);
        Assert.Equal([true, true, false], Outlined());

        // The hero is silenced, and then aims at somebody else.
        string[] night = ["NightOutline", "NightViolet"];
        var silence = Show(night);
        Aim(hero, other);
        Step(3);
        Assert.NotEqual(1, HeroRed());
        silence.setEnd();
        Step(3);
        Assert.Equal(1, HeroRed());
        Aim(hero, null);
        hero.SetBattleMode(false);   // The hero doesn't keep his outline either: the fight is over.
        Step(3);
        Assert.Equal([false, false, false], Outlined());

        // He is silenced while he guards himself, which lasts longer.
        Show("GuardOutline");
        silence = Show(night);
        Step(3);
        silence.setEnd();
        Step(15);
        Assert.Equal([true, false, false], Outlined());

        XContext Show(params string[] presets)
        {
            var context = new XContext();
            foreach (var preset in presets)
                KBattleScript.worldParam.GetPrefab<CSkillPreset>(Asset(preset), true, true)!.OnInvoke(Scene, hero, context);
            return context;
        }

        float HeroRed() => hero.mgoUnit.gameObject!.ActiveParts<ModelRenderer>()
            .Max(part => part.Properties?.TryGet(ShaderProperty.Id("_OutlineColor"), out var color) == true ? color.X : 0);

        bool[] Outlined() => [.. new[] { hero, target, other }.Select(unit => unit.mgoUnit.gameObject!.ActiveParts<ModelRenderer>()
            .Exists(part => part.Properties?.TryGet(ShaderProperty.Id("_OutlineBorder"), out var width) == true && width.X > 1.2f))];
    }

    [Fact]
    public void A_unit_s_aggro_effects_stay_on_its_target_until_it_aims_elsewhere_or_goes()
    {
        ZUnitObject monster = Add(26, 5), other = Add(20, 5);
        monster.jobConfigSet.AGGRO_EFFECTS = hero.jobConfigSet.LOCK_ON_TARGETING_EFFECTS;
        foreach (var target in (ZUnitObject[])[hero, other])
        {
            Aim(monster, target);
            Near(target.displayPosition, Assert.Single(Copies("LockOnRingLook")).Transform.Position);
        }
        Apply(new VMsgObjectDestroyed { ObjectId = monster.getId });
        Assert.Empty(Copies("LockOnRingLook"));
    }

    [Fact]
    public void Lock_on_is_sent_when_it_changes_or_is_forced_and_changes_the_ring()
    {
        Scene.SetLockOn(false, force: false);
        Aim(hero, Add(26, 5));
        Scene.SetLockOn(true, force: false);
        Scene.SetLockOn(true, force: false);
        Scene.SetLockOn(true, force: true);
        Assert.Equal([true, true], Sent.Cast<CMsgLockOnTarget>().Select(message => message.LockOn));
        Assert.Equal((0, 1), (Copies("TargetRingLook").Count, Copies("LockOnRingLook").Count));
    }

    [Fact]
    public void The_nearest_target_is_the_nearest_on_foot_within_the_allowed_detour()
    {
        var behindWall = Add(32.5f, 5);
        Assert.Null(Scene.FindShortestTarget(10, null));
        Assert.Equal(behindWall, Scene.FindShortestTarget(45, null));

        ZUnitObject open = Add(20, 5), asFar = Add(20, 5);
        Assert.Equal(open, Scene.FindShortestTarget(45, null));
        Assert.Null(Scene.FindShortestTarget(7.9f, null));
        Assert.Equal([behindWall, open, asFar], Scene.FindTargetInRadius(9));
    }

    [Fact]
    public void Only_living_targetable_units_of_another_camp_and_party_are_enemies()
    {
        Apply(new VMsgPartyIdChanged { ObjId = HeroId, PartyId = 4 });
        Add(27, 5, info => info.CampIndex = MyCamp);
        Add(27, 5, info => info.Untargetable = true);
        SetStat(Add(27, 5), "HP", 0);
        var partner = Add(27, 5, info => info.PARTY_ID = 4);
        Assert.Null(Scene.FindShortestTarget(20, new HashSet<int> { Capling }));

        Apply(new VMsgPartyIdChanged { ObjId = HeroId }, new VMsgPartyIdChanged { ObjId = partner.getId });
        Assert.Equal(partner, Scene.FindShortestTarget(20, null));
    }

    [Fact]
    public void A_herb_is_found_only_by_its_kind()
    {
        var monster = Add(24, 5);
        Apply(new VMsgHerbalInfo { ObjId = 5000, MOB_IDX = 2020, Pos = At(27, 5), Prefab = Asset("ThornTrap") });
        Assert.Equal(monster, Scene.FindShortestTarget(20, null));
        Assert.Equal(5000u, Scene.FindShortestTarget(20, new HashSet<int> { 2020, Capling })!.getId);
        Assert.Null(Scene.FindShortestTarget(20, new HashSet<int> { 1 }));
    }

    [Fact]
    public void Cycling_visits_every_enemy_before_it_returns_and_forgets_after_five_seconds()
    {
        ZUnitObject near = Add(24, 5), far = Add(16, 5), middle = Add(20, 5);
        uint Cycle(double secondsLater)
        {
            Step(1, secondsLater);
            Scene.FindAnotherTarget();
            Apply(new VMsgUnitTarget { ObjectId = HeroId, TargetId = Proposed.Last() });
            return hero.target!.getId;
        }
        uint[] visited = [Cycle(0.1), Cycle(0.1), Cycle(0.1), Cycle(0.1), Cycle(0.1), Cycle(6)];
        Assert.Equal(((ZUnitObject[])[near, middle, far, near, middle, near]).Select(unit => unit.getId), visited);
    }

    [Fact]
    public void In_auto_mode_the_hero_proposes_a_target_twice_a_second_until_the_server_confirms_it()
    {
        // In automatic mode, the hero notices monsters at this distance. In manual mode, he doesn't.
        var monster = Add(12, 5);
        StepTargeting(1, justStopped: true);
        Assert.Empty(Proposed);

        Scene.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: true);
        Assert.Equal(2, Assert.IsType<CMsgSetAutoMode>(Assert.Single(Sent)).Auto);
        Step(1, 1);
        for (var frame = 0; frame < 40; frame++)
            StepTargeting();
        Assert.Equal([monster.getId, monster.getId], Proposed);
        Assert.Null(hero.target);

        Aim(hero, monster);
        StepTargeting(1);
        Assert.Equal(2, Proposed.Count());
    }

    [Fact]
    public void A_hero_who_stops_near_a_monster_takes_it_as_the_target_at_once()
    {
        var monster = Add(24, 5);
        StepTargeting();
        Assert.Null(hero.target);
        StepTargeting(justStopped: true);
        Assert.Equal(monster, hero.target);
        Assert.Equal([monster.getId], Proposed);
    }

    [Theory]
    [InlineData(3.5, "ON", "NORMAL", true)]
    [InlineData(2.5, "ON", "NORMAL", false)]
    [InlineData(3.5, "OFF", "NORMAL", false)]
    [InlineData(3.5, "ON", "PVP2", false)]
    public void An_idle_hero_turns_on_the_nearest_attacker(double idle, string option, string stageType, bool strikesBack)
    {
        KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, option);
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = new() { STAGE_TYPE = stageType };
        Add(27, 5);   // This enemy is the nearest, but it doesn't attack the hero. So the hero must ignore it.
        ZUnitObject archer = Add(20, 5), biter = Add(25, 5);
        Aim(archer, hero);
        Aim(biter, hero);
        Scene.TRACK_ID = 255;
        KBattleScript.s_lastCommandTime = Clock.GameTime;
        Step(1, idle);

        for (var hits = 0; hits < 2; hits++)
        {
            Hit(hero, archer);
            Scene.StepTargeting(false);
        }

        Assert.Equal(strikesBack ? biter : null, hero.target);
        Assert.Equal(strikesBack ? [(biter.getId, 1)] : [],
            Sent.Cast<CMsgSetTrackTarget>().Select(chase => (chase.TargetId, (int)chase.WALK_NOTIFY_ID)));
    }

    [Fact]
    public void A_hit_from_a_unit_that_aims_elsewhere_starts_a_search_and_a_hit_from_oneself_nothing()
    {
        var monster = Add(24, 5);
        KBattleScript.s_lastCommandTime = Clock.GameTime - 10;
        Hit(hero, hero);
        Scene.StepTargeting(false);
        Assert.Empty(Sent);
        Hit(hero, monster);
        Scene.StepTargeting(false);
        Assert.Equal([monster.getId], Proposed);
    }

    [Fact]
    public void The_battle_camera_is_chosen_by_the_target_s_size_and_distance()
    {
        CameraControl.battleCamera = true;
        ZUnitObject small = Add(26, 5), boss = Add(20, 5, info => info.HERO_IDX = Barkbeast);
        (small.jobConfigSet.HEIGHT_TYPE, boss.jobConfigSet.HEIGHT_TYPE) = (0, 3);
        var view = hero.currentView;
        void Fight(bool on) => Apply(new VMsgBattleMode { ObjId = HeroId, BattleMode = on });

        Aim(hero, boss);
        Assert.Same(view.defaultUnitCameraOption, hero.currentCameraParam);
        Fight(true);
        Assert.Same(view.cameraOptionForBigger, hero.currentCameraParam);
        Aim(hero, small);
        Aim(hero, null);   // Losing the target must not change the battle camera.
        Assert.Same(view.cameraOptionForSmall, hero.currentCameraParam);

        hero.bossDistance = 7;
        Aim(hero, boss);
        Assert.Same(view.cameraOptionForNoraml, hero.currentCameraParam);
        Assert.Same(boss, hero.focusTarget);
        Fight(true);
        Assert.Same(view.defaultUnitCameraOption, hero.currentCameraParam);
        SetStat(boss, "HP", 0);
        Assert.Null(hero.focusTarget);
    }

    [Theory]
    [InlineData(-30, 30, -1, 1)]
    [InlineData(-10, 0, -1, 0)]
    [InlineData(-5, 20, -0.25f, 1)]
    [InlineData(5, -5, 0, 0)]
    public void A_camera_range_is_scaled_to_its_farther_end(float low, float high, float min, float max)
        => Assert.Equal((min, max), KBattleScript.NormalizeLimits(low, high));
}
