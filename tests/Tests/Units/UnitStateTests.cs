using vq;

namespace Larkfield.Tests.Units;

public class UnitStateTests : FieldObjectTest
{
    const int Pet = 401, Ride = 402;

    [Fact]
    public void The_own_unit_is_built_once_and_becomes_the_controlled_one()
    {
        var info = Monster(39, 21.5f);
        (info.PlayerId, info.HERO_IDX, info.CampIndex, info.SHOW_ALWAYS) = (MyPlayer, Haram, MyCamp, false);
        (info.PosL, info.GuildName, info.TITLE_IDX) = (new() { Point = Point(39, 21.5f, 2.5f) }, "종달새", 1);
        Apply(info, new VMsgUnitInfo { ObjId = info.ObjId, HERO_IDX = Capling });
        var hero = Scene.getCurrentUnitObject()!;
        Until(() => hero.isRealized);

        Assert.Same(info, hero.x);
        Assert.Same(hero, Assert.Single(Scene.data.myPlayerInfo.units).Value);
        Assert.IsType<CMsgSetAutoMode>(Assert.Single(Sent));
        Near(new(39, 2, 21.5f), hero.displayPosition, 0.15f);
        Assert.Equal(("<종달새>", '★'), (hero.x.GuildName, hero.text["Title"][0]));
        Assert.Contains(hero.mgoUnit.rt!.Object.GetComponentsBelow<XUIHeroElement>(true), element => element.Alive());
    }

    [Fact]
    public void A_unit_of_an_unknown_job_costs_only_itself()
    {
        var info = Monster(4, 2);
        info.HERO_IDX = 77;
        Apply(info, new VMsgUnitMove { ObjId = info.ObjId }, new VMsgObjectDestroyed { ObjectId = info.ObjId });
        Assert.Equal(["CRASHED : config is null [77]"], Errors);
        Assert.Single(Scene.data.camp2Players[MonsterCamp]);
        Assert.Equal([Add()], Scene.data.vobjects.Values);
    }

    [Fact]
    public void Every_message_about_an_unknown_object_is_dropped()
    {
        AddHero();
        var messages = KBattleScript.HandledMessages.Where(type => type != typeof(VMsgUnitInfo))
            .Select(type => (Type: type, Id: type.GetField("ObjId") ?? type.GetField("ObjectId")))
            .Where(found => found.Id != null).ToList();
        Assert.True(messages.Count > 60);
        foreach (var (type, id) in messages)
        {
            var message = (IServerMessage)Activator.CreateInstance(type)!;
            id!.SetValue(message, 4242u);
            Apply(message);
        }
        Assert.Single(Scene.data.vobjects);
        Assert.Empty(Sent);
    }

    [Fact]
    public void A_new_unit_s_target_gets_its_own_target_that_was_unknown_when_it_came()
    {
        var first = Add(change: info => info.Target = info.ObjId + 1);
        var second = Add();
        Assert.Null(first.target);
        var third = Add(change: info => info.Target = first.getId);
        Assert.Equal((first, second), (third.target, first.target));

        // `first` has lost its target. A unit that arrives later must not bring it back.
        Aim(first, null);
        Add(change: info => info.Target = first.getId);
        Assert.Null(first.target);
    }

    [Fact]
    public void Units_that_came_fought_and_went_leave_nothing_behind()
    {
        var hero = AddHero();
        (int, int, int) Counts()
        {
            Step(30, 0.1);
            return (World.FindComponents<Transform>(true).Count, Scene.ModuleCount, Scene.data.vobjects.Count);
        }
        void ComeAndGo()
        {
            var unit = Add(change: info => info.PET_IDX = Pet);
            Aim(unit, hero);
            Aim(hero, unit);
            Apply(new VMsgSkillInfo { ObjId = unit.getId, Remain = Ms(600_000) },
                new VMsgDamaged { ObjId = unit.getId, Prefab = Asset("DamageText") },
                new VMsgObjectDestroyed { ObjectId = unit.getId });
        }
        ComeAndGo();
        var before = Counts();
        for (var i = 0; i < 100; i++)
            ComeAndGo();
        Assert.Equal(before, Counts());
        Assert.False(hero.IsAimMe);
    }

    [Fact]
    public void A_trap_stands_as_it_was_placed_and_jumps_when_it_is_moved()
    {
        Apply(new VMsgObjectInfo { ObjId = 5000, Prefab = Asset("ThornTrap"), PosL = At(6, 2, 300) });
        var trap = Assert.Single(Copies("ThornTrap")).Transform;
        Near(new(6, 0, 2), trap.Position);
        Apply(new VMsgUnitMove { ObjId = 5000, Pos = At(9, 2), Duration = 5000 });
        Near(new(9, 0, 2), trap.Position);
        Assert.Equal(30, trap.Euler.Y, 0.1f);
    }

    [Theory]
    [InlineData(3, "", "<옛>")]   // Without a name in the message, the guild keeps its old name.
    [InlineData(0, "", "")]
    [InlineData(3, "새", "<새>")]
    public void A_guild_message_changes_the_name_and_tells_the_listeners(int emblem, string name, string shown)
    {
        var hero = AddHero(change: info => info.GuildName = "옛");
        string? heard = null;
        hero.AddGuildChanged(() => heard = hero.x.GuildName);
        Apply(new VMsgGuildChanged { ObjId = HeroId, GuildSeq = 8, GuildEmblem = emblem, GuildName = name });
        Assert.Equal((shown, 8), (heard, Scene.guildSeq));
    }

    [Fact]
    public void A_title_comes_and_goes()
    {
        var hero = AddHero();
        var heard = new List<string>();
        hero.AddTitleChanged(() => heard.Add(hero.text["Title"]));
        foreach (var title in (int[])[1, 999999, 0])
            Apply(new VMsgTitleChanged { ObjId = HeroId, TITLE_IDX = title });
        Assert.Equal(["★" + MainDataProvider.getTitleProvider()!.getInfo(1)!.TITLE_NAME, "", ""], heard);
    }

    [Fact]
    public void A_change_of_the_own_party_is_what_other_units_are_ranked_by()
    {
        AddHero();
        foreach (var (party, ranked) in ((int, int)[])[(4, 4), (0, int.MaxValue)])
        {
            Apply(new VMsgPartyIdChanged { ObjId = HeroId, PartyId = party });
            Assert.Equal((party, party, ranked), (Scene.partyId, Scene.data.currentPartyId, Scene.data.currentPartyId_NoZero));
        }
    }

    [Fact]
    public void New_gear_changes_the_look_unless_other_players_gear_is_hidden()
    {
        GraphicOptionSetter.GetOption(GameOptionController.SHOW_OTHER_EQUIP).setVal(0);
        ZUnitObject hero = AddHero(), other = AddPlayer(2);
        static Mesh?[] Look(ZUnitObject unit)
            => [.. unit.mgoUnit.gameObject!.GetComponentsBelow<SkinnedMeshRenderer>(true).Select(skin => skin.Mesh)];
        var (heroBefore, otherBefore) = (Look(hero), Look(other));

        Apply(new VMsgPartChanged { ObjId = other.getId, ITEM_IDX = [16101, 16201] },
            new VMsgPartChanged { ObjId = HeroId, ITEM_IDX = [16101, 16201] });

        Until(() => !Look(hero).SequenceEqual(heroBefore));
        Assert.Equal(otherBefore, Look(other));
    }

    [Fact]
    public void The_hero_mounts_and_dismounts_and_the_camera_follows_suit()
    {
        var hero = AddHero();
        Apply(new VMsgRide { ObjId = HeroId, RideId = Ride });
        Until(() => hero.mgoUnit.rideObject.Alive());
        var ride = hero.mgoUnit.rideObject;
        Assert.Same(hero.currentView.defaultUnitCameraOption, hero.currentCameraParam);

        Apply(new VMsgRide { ObjId = HeroId, RideId = Ride });
        Assert.True(ride.Alive());
        Apply(new VMsgRide { ObjId = HeroId });
        Assert.Equal((false, 0), (ride.Alive(), hero.x.RIDING));
        Assert.Same(hero.currentView.defaultUnitCameraOption, hero.currentCameraParam);
    }

    [Fact]
    public void A_pet_rests_follows_jumps_after_its_owner_and_hides_with_it()
    {
        var hero = AddHero(2, 35, info => info.PET_IDX = Pet);
        var (pet, config) = ((PetObject)hero.pet!, UnitMaker.GetPetConfig(Pet)!);
        Until(() => pet.isRealized);
        void WalkTo(float x, int frames)
        {
            Apply(new VMsgSetUnitPos { ObjId = HeroId, Point = Point(x, 35) });
            Step(frames);
        }

        Assert.Equal(config.STAY_RADIUS / 2, pet.DistanceTo(hero), 0.01f);
        pet.SetPosition(Point(2, 35));
        WalkTo(2 + config.NEAR_RADIUS - 0.1f, 30);
        Near(new(2, 0, 35), pet.displayPosition);

        WalkTo(2 + config.NEAR_RADIUS + 0.1f, 1);
        Assert.Equal((true, 90), (pet.inWalking, MathF.Round(pet.angle)));
        Assert.Equal(4000 * config.NEAR_SPD, pet.mgoUnit.walkSpeed, 1f);
        Step(120);
        Assert.InRange(pet.DistanceTo(hero), config.STAY_RADIUS - 0.15f, config.STAY_RADIUS);
        Assert.Equal((false, 0), (pet.inWalking, pet.mgoUnit.walkSpeed));

        WalkTo(10 + config.TP_RADIUS, 1);
        Assert.Equal(config.STAY_RADIUS / 2, pet.DistanceTo(hero), 0.01f);

        // The model is loaded now, so a friend's pet has it from the beginning.
        var friend = AddPlayer(9, info => info.PET_IDX = Pet);
        Assert.Equal(config.STAY_RADIUS / 2, friend.DistanceTo(friend.pet!), 0.01f);

        hero.mgoUnit.SetHide(true);
        Step();
        Assert.False(pet.isRealized);
    }

    [Fact]
    public void A_pet_is_replaced_only_by_another_and_an_unknown_one_is_none()
    {
        var hero = AddHero();
        Apply(new VMsgPetUpdate { ObjId = HeroId, PetIdx = Pet });
        var pet = hero.pet!;
        Apply(new VMsgPetUpdate { ObjId = HeroId, PetIdx = Pet });
        Assert.Same(pet, hero.pet);
        Apply(new VMsgPetUpdate { ObjId = HeroId, PetIdx = 7 });
        Assert.Equal((true, null, 7), (pet.isEnd, hero.pet, hero.x.PET_IDX));
    }

    [Fact]
    public void Animation_messages_reach_the_animator_by_their_numbers()
    {
        var hero = AddHero();
        var animator = hero.mgoUnit.gameObject!.GetComponentBelow<Animator>()!;
        static int Hash(string name) => Animator.StringToHash(name);
        var stance = (byte)Tables.floats.Single(pair => pair.Value.key == Hash("BattleMode")).Key;
        var flinch = (byte)Tables.triggers.Single(pair => pair.Value == Hash("Hit")).Key;

        Apply(new VMsgAnimTrigger { ObjId = HeroId, Id = flinch });
        Step(10);
        Assert.Equal(Hash("Hit"), animator.CurrentState());

        Apply(new VMsgAnimState { ObjId = HeroId, State = (byte)Tables.animStatesString["Skill_5"] },
            new VMsgAnimFloat { ObjId = HeroId, Id = stance, Value = 0.5f });
        Step(20);
        Assert.Equal((Hash("Skill_5"), 0.5f), (animator.CurrentState(), animator.GetFloat(Hash("BattleMode"))));

        Tables.bools[200] = Hash("Ride");
        Apply(new VMsgAnimBooleanTrue { ObjId = HeroId, Id = 200 });
        Assert.True(animator.GetBool(Hash("Ride")));
        Apply(new VMsgAnimBooleanFalse { ObjId = HeroId, Id = 200 });
        Assert.False(animator.GetBool(Hash("Ride")));
        Tables.bools.Remove(200);
    }

    [Fact]
    public void An_unknown_animation_costs_a_log_line()
    {
        AddHero();
        Apply(new VMsgAnimState { ObjId = HeroId, State = 250 }, new VMsgAnimFloat { ObjId = HeroId, Id = 250 },
            new VMsgAnimTrigger { ObjId = HeroId, Id = 250 }, new VMsgAnimBooleanTrue { ObjId = HeroId, Id = 250 });
        Assert.Equal(["Unknown animator state 250", "Unknown animator float 250"], Errors.TakeLast(2));
    }

    [Fact]
    public void Death_and_revival_are_remembered_and_a_negative_penalty_is_ignored()
    {
        var (hero, heroes) = (AddHero(), MainDataManager.getUnitDataManager()!);
        KBattleScript.s_immovableCount = 2;
        Apply(new VMsgDead { KillerName = "갓돌이" }, new VMsgRebirth(),
            new VMsgRebirthDebuff { DebuffOn = true, Until = 180 }, new VMsgRebirthDebuff { Until = -1 });
        Assert.Equal((hero.displayPosition, 0), (Scene.deadPos, KBattleScript.s_immovableCount));
        Assert.Equal((true, 180), (heroes.IS_REBIRTH_DEBUFF, heroes.REBIRTH_DEBUFF_UNTIL));
    }
}
