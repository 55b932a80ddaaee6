using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Battle;

/// <summary>Tests skills, buffs and monster behaviour with the game's own tables.</summary>
public sealed class FightTests
{
    const int Capling = 2001, Sporecap = 2003, Mosshorn = 2004, KingCap = 2007, Flower = 2020;
    const int Shield = 17001, Stun = 17002, Chill = 17003, Poison = 17005;

    // Common monsters that are meant to be much weaker or stronger than others of their level.
    static readonly int[] unlikeOthers = [25204, 25224, 25208, 25228, 20803, 21821];

    readonly Arena arena = new();

    [Fact]
    public void A_client_learns_who_it_is_then_its_hero_with_every_slot_then_the_others_and_last_to_set_up()
    {
        var meadow = new Arena(Meadow);
        meadow.Play(0);
        var seat = meadow.Join(level: 2);
        meadow.Play(0);
        var kinds = seat.Messages.Select(message => message.GetType().Name[4..]).TakeWhile(kind => kind != "SetupUI").ToList();
        Assert.Equal(["PlayerId", "LoadLevel", "DebugMsg", "UnitInfo", "SkillInfo"], kinds[..5]);
        Assert.Contains("UnitInfo", kinds[10..]);
        Assert.Equal([(10101, true), (10102, true), (10103, false), (10153, false), (10104, false), (10105, false),
            (10152, false), (10162, false), (10163, false)],
            seat.Got<VMsgSkillInfo>().Select(slot => (slot.SkillGIdx, slot.Opened)));
        var own = seat.Got<VMsgUnitInfo>().First();
        Assert.Equal((seat.Got<VMsgPlayerId>().Single().PlayerId, 5000, Haram), (own.PlayerId, own.USER_SEQ, own.HERO_IDX));
        Assert.Equal((4600, seat.Hero.HpMax * 1000), (own.Stats![(ushort)Built.Stat.Speed], own.Stats[(ushort)Built.Stat.Hp]));
    }

    [Theory]
    [InlineData(Haram)]
    [InlineData(Dodam)]
    [InlineData(Mirinae)]
    public void Each_hero_fells_the_common_monsters_of_its_level_in_a_few_seconds(int hero)
    {
        foreach (var kind in Built.Monsters.Values.Where(kind
            => kind.Row.MOB_TYPE == "NORMAL" && !unlikeOthers.Contains(kind.Row.MOB_IDX)))
        {
            var duel = new Arena();
            var (seat, monster) = (duel.Join(hero, kind.Row.LEVEL), duel.Add(kind.Row.MOB_IDX, 11));
            seat.Track(monster, walkId: 9);
            Assert.InRange(duel.PlayUntil(() => !monster.IsAlive), 1, 15);
            duel.Play(0.1);
            Assert.True(seat.Hero.Hp * 2 > seat.Hero.HpMax);
            Assert.Equal((9, false), seat.Got<VMsgDoneMoveTo>().Select(done => (done.WALK_ID, done.IS_CACNEL)).Single());
            Assert.Equal(0u, seat.Got<VMsgUnitTarget>().Last(target => target.ObjectId == seat.Hero.Id).TargetId);
        }
    }

    [Theory]
    [InlineData(Haram, false)]
    [InlineData(Haram, true)]
    [InlineData(Dodam, false)]
    [InlineData(Dodam, true)]
    [InlineData(Mirinae, false)]
    [InlineData(Mirinae, true)]
    public void Three_monsters_at_once_fell_a_hero_whom_nobody_plays_and_none_who_uses_its_skills(int hero, bool isPlayed)
    {
        var seat = arena.Join(hero, Built.Monsters[Capling].Row.LEVEL);
        MonsterUnit[] pack = [arena.Add(Capling, 3), arena.Add(Capling, 2, 3), arena.Add(Capling, 0, 4)];
        arena.PlayUntil(() =>
        {
            if (seat.Hero is { IsAlive: true, Target: not { IsAlive: true } } && Array.Find(pack, foe => foe.IsAlive) is { } next)
                if (isPlayed)
                    seat.Track(next);
                else if (seat.Hero.Hp < seat.Hero.HpMax)
                    seat.StrikeBack(next);
            return !seat.Hero.IsAlive || !Array.Exists(pack, foe => foe.IsAlive);
        }, 120);
        Assert.Equal(isPlayed, seat.Hero.IsAlive);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_was_sent_out_fights_back_with_all_it_has_and_who_stands_idle_now_and_then(bool isSentOut)
    {
        var seat = arena.Join();
        if (isSentOut)
            seat.TravelTo(new(0, 0, -20));
        arena.Play(0.5);
        seat.StrikeBack(arena.Add(KingCap, 3));
        arena.Play(8);
        Assert.Equal(isSentOut, seat.Got<VMsgSkillUsed>().Count() > 2);
    }

    [Theory]
    [InlineData(0, "")]
    [InlineData(1, "10101")]
    [InlineData(2, "10101 10102 10103")]
    public void The_auto_mode_says_which_skills_are_used_and_none_uses_the_ultimate(byte mode, string used)
    {
        var seat = arena.Join();
        seat.Say(new CMsgSetAutoMode { Auto = mode }, new CMsgSetTarget { TargetId = arena.Add(KingCap, 5).Id });
        arena.Play(8);
        var skills = seat.Got<VMsgSkillUsed>().Select(use => seat.Hero.Slots[use.SkillIdx].Skill.SKILL_IDX);
        Assert.Equal(used, string.Join(' ', skills.Distinct().Order()));
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void Only_who_fights_by_himself_steps_out_of_marked_areas(byte mode, bool isHit)
    {
        const int nightBurst = 200904;
        var (seat, boss) = (arena.Join(), arena.Add(KingCap, 40));
        arena.Play(4);   // wait until the hero's protection after arriving has ended
        seat.Say(new CMsgSetAutoMode { Auto = mode });
        arena.Field.Blows.Begin(arena.Field.Content.Skills[nightBurst], default, boss, seat.Hero, 0, canBeBroken: false);
        arena.Play(3);
        Assert.Equal(isHit, seat.Hero.DamageTaken > 0);
    }

    [Theory]
    [InlineData(200904)]   // damage and silence
    [InlineData(200914)]   // damage, push and stun
    public void Who_has_left_a_marked_area_is_spared_by_all_that_happens_there(int skill)
    {
        const int silence = 17008;
        var (seat, boss) = (arena.Join(), arena.Add(KingCap, 40));
        arena.Play(4);   // wait until the hero's protection after arriving has ended
        arena.Field.Blows.Begin(arena.Field.Content.Skills[skill], default, boss, seat.Hero, 0, canBeBroken: false);
        arena.Play(0.5);
        var outside = new Vector3(0, 0, -6);
        seat.Hero.Place(outside, 0);
        arena.Play(2);
        Assert.Equal((0, outside), (seat.Hero.DamageTaken, seat.Hero.Position));
        Assert.False(seat.Hero.HasBuff(Stun) || seat.Hero.HasBuff(silence));
    }

    [Fact]
    public void A_hunt_goes_on_with_a_target_chosen_during_it_but_not_after_the_kill()
    {
        var seat = arena.Join();
        MonsterUnit[] prey = [arena.Add(Capling, 10), arena.Add(Capling, -10)];
        seat.Track(prey[0]);
        arena.Play(0.2);
        seat.Say(new CMsgSetTarget { TargetId = prey[1].Id });
        arena.PlayUntil(() => !prey[1].IsAlive);
        seat.Say(new CMsgSetTarget { TargetId = prey[0].Id });
        arena.Play(10);
        Assert.Equal(prey[0].HpMax, prey[0].Hp);
    }

    [Fact]
    public void A_chase_leaves_the_skills_to_a_player_who_attacks_by_hand()
    {
        var (seat, boss) = (arena.Join(), arena.Add(KingCap, 2));
        seat.Say(new CMsgSetTarget { TargetId = boss.Id }, new CUnitMsgAttack { Pressing = true });
        seat.Track(boss);
        arena.Play(5);
        Assert.All(seat.Got<VMsgSkillUsed>(), use => Assert.Equal(0, use.SkillIdx));
    }

    [Fact]
    public void Heroes_who_chase_one_monster_stand_apart()
    {
        Seat[] seats = [arena.Join(Dodam, level: 1), arena.Join(Dodam, level: 1), arena.Join(Dodam, level: 1)];
        var boss = arena.Add(KingCap, 12);
        Array.ForEach(seats, seat => seat.Track(boss));
        arena.PlayUntil(() => seats.All(seat => seat.Got<VMsgSkillUsed>().Any()));
        Assert.All(seats, seat => Assert.True(seats.All(other => other == seat || other.Hero.GapTo(seat.Hero) > 0)));
    }

    [Theory]
    [InlineData(Capling, 30, false)]
    [InlineData(Capling, 20, true)]
    [InlineData(KingCap, 30, true)]   // everybody in a boss fight wants to see his health
    public void An_idle_hero_lets_go_of_a_monster_that_is_far_away(int mobIdx, float distance, bool isKept)
    {
        var (seat, monster) = (arena.Join(), arena.Add(mobIdx, 10));
        seat.Say(new CMsgSetTarget { TargetId = monster.Id });
        arena.Play(1);
        Assert.Same(monster, seat.Hero.Target);
        seat.Hero.Place(monster.Position - new Vector3(distance, 0, 0), 0);
        arena.Play(1);
        Assert.Equal(isKept, seat.Hero.Target == monster);
        // The player may also click on a monster that is far away.
        seat.Say(new CMsgSetTarget { TargetId = monster.Id });
        arena.Play(1);
        Assert.Same(monster, seat.Hero.Target);
    }

    [Fact]
    public void Who_is_led_to_a_place_where_somebody_stands_steps_aside()
    {
        Seat[] seats = [arena.Join(), arena.Join(), arena.Join()];
        foreach (var seat in seats)
        {
            seat.TravelTo(new(20, 0, 0), stopShort: 2000);
            arena.PlayUntil(() => seat.Got<VMsgDoneMoveTo>().Any());
        }
        Assert.All(seats, seat => Assert.True(seats.All(other => other == seat || Distance(other, seat) > 0.8f)));
        Assert.All(seats, seat => Assert.InRange(Vector3.Distance(seat.Hero.Position, new(20, 0, 0)), 1.5f, 3.5f));

        static float Distance(Seat a, Seat b) => Vector3.Distance(a.Hero.Position, b.Hero.Position);
    }

    [Fact]
    public void A_press_finds_a_foe_and_walks_to_it_and_a_held_one_repeats()
    {
        var (seat, monster) = (arena.Join(level: 1), arena.Add(Mosshorn, 9));
        arena.Play(0);
        seat.Tap(10101);
        arena.Play(4);
        Assert.Single(seat.Got<VMsgSkillUsed>());
        Assert.Same(monster, seat.Hero.Target);

        seat.Say(new CUnitMsgAttack { Pressing = true });
        arena.Play(2);
        seat.Say(new CUnitMsgAttack { Pressing = false });
        arena.Play(2);
        Assert.InRange(seat.Got<VMsgSkillUsed>().Count(), 4, 5);
    }

    [Fact]
    public void A_press_without_a_target_meets_attackers_first_then_the_monsters_of_a_quest_then_the_nearest()
    {
        var seat = arena.Join(HeroSheet.Plain(Built, 5000, "길손", Haram, 12) with { Prey = [Capling] });
        arena.Play(3.1);   // Until then, nobody attacks who has just arrived.
        MonsterUnit near = arena.Add(Mosshorn, 8), wanted = arena.Add(Capling, 10), attacker = arena.Add(Mosshorn, -11);
        attacker.Taunt(seat.Hero);
        arena.Play(0.1);
        foreach (var expected in new[] { attacker, wanted, near })
        {
            seat.Tap(10101);
            arena.Play(0.1);
            Assert.Same(expected, seat.Hero.Target);
            expected.Lose(expected.Hp, null);
        }
    }

    // While the player steers, the hero doesn't walk to an enemy. His blow meets the one beside him then.
    [Fact]
    public void Who_attacks_in_passing_hits_the_monster_beside_him_and_not_a_distant_attacker()
    {
        var seat = arena.Join();
        arena.Play(3.1);
        MonsterUnit beside = arena.Add(Mosshorn, 2), attacker = arena.Add(Mosshorn, -11);
        attacker.Taunt(seat.Hero);
        arena.Play(0.1);
        seat.StepTo(new(0.1f, 0, 0));
        seat.Tap(10101);
        arena.Play(0.1);
        Assert.Same(beside, seat.Hero.Target);
    }

    // A hero automatically attacks the next enemy within twelve metres, so no mushroom may stand that close to the
    // boss.
    [Fact]
    public void Blows_at_the_first_mushrooms_lead_no_newcomer_to_the_field_boss()
    {
        var spawns = new Arena(Arena.Meadow).Field.Spawns.All.ToList();
        var boss = spawns.Single(spawn => spawn.IsFieldBoss).Home.Position;
        Assert.All(spawns.Where(spawn => spawn.Kind.Row.MOB_IDX == Capling),
            spawn => Assert.True(Vector3.Distance(spawn.Home.Position, boss) > 13, $"{spawn.Home.Position}"));
    }

    // Both bosses of the meadow stand between the old stones.
    [Fact]
    public void The_field_boss_spares_who_comes_for_the_boss_of_his_quest_until_he_is_attacked()
    {
        var meadow = new Arena(Arena.Meadow);
        var bosses = meadow.Field.Spawns.All.Where(spawn => spawn.Row.SPOT_NAME == "OldStones").ToList();
        var (visitor, wanted) = (bosses.Single(spawn => spawn.IsFieldBoss), bosses.Single(spawn => !spawn.IsFieldBoss));
        var sheet = HeroSheet.Plain(meadow.Field.Content, 5000, "길손", Haram, 20);
        var seat = meadow.Join(sheet with { QuestSteps = [(wanted.Row.QUEST_IDX, wanted.Row.QUEST_ORDER)] }, wanted.Home);
        meadow.Field.Spawns.WakeFieldBoss(visitor.Row.MOB_IDX, 0);
        meadow.PlayUntil(() => visitor.Unit != null && wanted.Unit != null, 5);
        seat.Track(wanted.Unit!);
        meadow.PlayUntil(() => !wanted.Unit!.IsAlive, 60);
        seat.Hero.ChangeSheet(sheet);
        for (var i = 0; i < 10; i++)   // The player still presses the button, and the client proposes the next enemy.
        {
            Strike();
            meadow.Play(0.5);
        }
        Assert.Equal((null, visitor.Unit!.HpMax), (visitor.Unit.Target, visitor.Unit.Hp));
        seat = meadow.Rejoin(seat);
        meadow.Play(10);
        Assert.Null(visitor.Unit.Target);
        Strike();
        meadow.PlayUntil(() => visitor.Unit.Target == seat.Hero, 10);

        void Strike()
        {
            seat.Say(new CMsgSetTarget { TargetId = visitor.Unit!.Id });
            seat.Tap(10101);
        }
    }

    // The client tells its player that he has failed.
    [Fact]
    public void Only_who_has_fought_the_field_boss_hears_that_he_has_left()
    {
        var meadow = new Arena(Arena.Meadow);
        var boss = meadow.Field.Spawns.All.Single(spawn => spawn.IsFieldBoss);
        var (hunter, stroller) = (meadow.Join(), meadow.Join());
        meadow.Field.Spawns.WakeFieldBoss(boss.Row.MOB_IDX, 0);
        meadow.Play(1);
        boss.Unit!.Lose(1, hunter.Hero);
        hunter = meadow.Rejoin(hunter);
        meadow.Field.Spawns.DismissFieldBoss(boss.Row.MOB_IDX);
        for (var steps = 0; boss.Unit.IsInField; steps++)
        {
            Assert.True(steps < 1200, "The boss doesn't leave.");
            meadow.Play(1);
        }
        Assert.Contains(hunter.Got<VMsgFieldBoss>(), news => !news.Alive);
        Assert.DoesNotContain(stroller.Got<VMsgFieldBoss>(), news => !news.Alive);
    }

    [Fact]
    public void A_field_boss_is_gone_when_the_first_player_comes_back_after_his_visit()
    {
        var meadow = new Arena(Arena.Meadow);
        var boss = meadow.Field.Spawns.All.Single(spawn => spawn.IsFieldBoss);
        var witness = meadow.Join();
        meadow.Field.Spawns.WakeFieldBoss(boss.Row.MOB_IDX, 0);
        meadow.Play(1);
        Assert.True(boss.Unit!.IsInField);
        meadow.Field.Leave(witness.Hero);
        meadow.Field.Spawns.DismissFieldBoss(boss.Row.MOB_IDX);
        Assert.False(boss.Unit.IsInField);
    }

    [Fact]
    public void Every_refused_press_is_answered_or_its_button_would_stay_dead()
    {
        var seat = arena.Join(Mirinae, level: 2);
        (byte, uint) Answer(int skill)
        {
            seat.Messages.Clear();
            seat.Tap(skill);
            arena.Play(0);
            return seat.Got<VMsgSkillUpdate>().Select(later => (later.SkillIdx, later.Remain.milliSeconds))
                .Concat(seat.Got<VMsgSkillReady>().Select(now => (now.SkillIdx, 0u))).Single();
        }

        Assert.Equal((1, 0u), Answer(10302));   // The skill can't be used, because there is no target.
        Assert.Equal((4, 0u), Answer(10305));   // The server refuses this skill, because it is locked.
        arena.Play(2);
        arena.Add(KingCap, 8);
        arena.Play(0);
        Assert.Equal((1, 8000u), Answer(10302));
        Assert.Equal((1, 7950u), Answer(10302));
        seat.Hero.Lose(long.MaxValue, null);
        Assert.Equal((0, 0u), Answer(10301));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void One_can_step_out_of_a_warning(bool stepsOut)
    {
        var (seat, beast) = (arena.Join(), arena.Add(Mosshorn, 3));
        arena.PlayUntil(() => seat.Got<VMsgOpenAreaClientEffect>().Any());
        var warning = seat.Got<VMsgOpenAreaClientEffect>().Single();
        Assert.Equal((1, 4000, 600, 1300u), (warning.AreaType, warning.Radius, warning.Interior, warning.Duration.milliSeconds));
        seat.Messages.Clear();
        if (stepsOut)
            seat.StepTo(beast.Position + Vector3.UnitX * 2);
        arena.Play(1.4);
        Assert.Equal(stepsOut, !seat.Got<VMsgDamaged>().Any() && !seat.Got<VMsgNoDamaged>().Any());
        Assert.Contains(seat.Got<VMsgCloseEffect>(), closed => closed.EffectId == warning.EffectId);
    }

    [Fact]
    public void A_stun_breaks_a_warned_blow_but_not_a_boss()
    {
        var (seat, beast) = (arena.Join(Dodam), arena.Add(Mosshorn, 3));
        arena.PlayUntil(() => seat.Got<VMsgOpenAreaClientEffect>().Any());
        var boss = arena.Add(KingCap, -5);
        seat.Messages.Clear();
        seat.Tap(10205);
        arena.Play(2);
        Assert.Equal((true, false), (beast.HasBuff(Stun), boss.HasBuff(Stun)));
        Assert.DoesNotContain(seat.Got<VMsgDamaged>(), hit => hit.CasterId == beast.Id);
        Assert.Equal(beast.Id, seat.Got<VMsgAirBoneEnd>().Single().ObjId);
    }

    [Fact]
    public void Frost_slows_for_as_long_as_its_text_says_and_a_chain_jumps_to_four()
    {
        var seat = arena.Join(Mirinae);
        var pack = Enumerable.Range(0, 6).Select(i => arena.Add(KingCap, 10 + i * 6)).ToList();
        arena.Play(0);
        seat.Tap(10303);
        arena.Play(0.7);
        Assert.Equal(pack.Take(4).Select(unit => unit.Id), seat.Got<VMsgThreadEffect>().Select(tether => tether.Target));
        var heard = seat.Got<VMsgPlaySound>().Select(sound => sound.Name).ToList();
        Assert.Equal(heard.Distinct(), heard);   // The four hits sound as one.

        seat.Tap(10302);
        arena.PlayUntil(() => pack[0].HasBuff(Chill));
        Assert.Equal(1.1f, pack[0].Speed);
        Assert.Equal(3, arena.PlayUntil(() => !pack[0].HasBuff(Chill)), 0.06);
        Assert.Equal(2.2f, pack[0].Speed);
    }

    [Fact]
    public void A_guard_draws_monsters_off_a_friend_and_shelters_it()
    {
        var (guard, mage) = (arena.Join(Dodam), arena.Join(Mirinae, at: new(2, 0, 0)));
        var beast = arena.Add(Mosshorn, 5);
        arena.Play(0);
        mage.Tap(10301);
        guard.Tap(10203);
        arena.PlayUntil(() => mage.Got<VMsgDamaged>().Any(hit => hit.ObjId == mage.Hero.Id));
        Assert.Equal((true, mage.Hero.HpMax), (mage.Hero.HasBuff(Shield), mage.Hero.Hp));

        guard.Tap(10202);
        arena.PlayUntil(() => beast.Target == guard.Hero, seconds: 3);
    }

    [Fact]
    public void A_poison_cloud_stacks_on_who_stays_in_it_and_a_passive_skill_counts_for_good()
    {
        var seat = arena.Join();
        arena.Add(Sporecap, 5);
        arena.PlayUntil(() => seat.Hero.HasBuff(Poison));
        arena.Play(3.1);
        Assert.Equal(3, seat.Hero.Stats[Built.Names.Number(BattleNames.Stat, "TAG_POISON")]);
        var dodge = Built.Names.Number(BattleNames.Stat, "DODGE");
        Assert.Equal(seat.Hero.Sheet.Stats[dodge] + 26, seat.Hero.Stats[dodge]);
    }

    [Fact]
    public void A_pack_surrounds_its_prey_and_goes_home_healed_when_led_too_far()
    {
        var seat = arena.Join(Dodam, level: 30);
        var pack = Enumerable.Range(0, 4).Select(i => arena.Add(Capling, 6 + i)).ToList();
        arena.Play(3.1);
        pack.ForEach(monster => monster.Lose(10, seat.Hero));
        arena.Play(8);
        Assert.All(pack, monster => Assert.InRange(monster.GapTo(seat.Hero), -0.1, 0.95));
        Assert.All(pack, monster => Assert.True(pack.All(other => other == monster || other.GapTo(monster) > -0.45f)));

        seat.TravelTo(new(-40, 0, 0));
        arena.Play(25);
        Assert.All(pack, monster => Assert.True(monster is { Target: null, Position.X: > 3 } && monster.Hp == monster.HpMax));
    }

    [Fact]
    public void Monsters_leave_a_hero_alone_while_it_loads_or_watches_a_scene()
    {
        var loading = arena.Field.Enter(HeroSheet.Plain(Built, 1, "", Haram, 1), new(default), new());
        var (seat, beast) = (arena.Join(), arena.Add(Mosshorn, 2));
        seat.Say(new CMsgCutScene { IsScene = true });
        arena.Play(10);
        Assert.Null(beast.Target);
        seat.Say(new CMsgCutScene());
        arena.PlayUntil(() => seat.Hero.Hp < seat.Hero.HpMax);
        Assert.Equal(loading.HpMax, loading.Hp);
    }

    [Theory]
    [InlineData("never says that it has loaded")]
    [InlineData("stays in its flight")]
    [InlineData("claims a safe zone after each blow")]
    public void No_client_fights_unhurt_because_it(string does)
    {
        var lark = new rk.Npc { NPC_TYPE = "NPC_PEGASUS", PREFAB_NAME = "Away" };
        var field = new Arena(Plain with { Npcs = [new(lark, 3008, default)] });
        var hero = field.Field.Enter(HeroSheet.Plain(Built, 1, "", Mirinae, 1), new(default), new());
        var beast = field.Add(Mosshorn, 2);
        if (does != "never says that it has loaded")
            hero.Obey(new CLoadedLevel());
        if (does == "stays in its flight")
            hero.Obey(new CMsgFlyStart { PREFAB_NAME = "Away" });
        var (hasHit, wasHurt) = (false, false);
        for (var step = 0; step < 200; step++, field.Play(0))
        {
            hero.Obey(new CMsgPeace { IsPeace = true });
            hero.Obey(new CMsgSetTrackTarget { TargetId = beast.Id, WALK_NOTIFY_ID = 1 });
            hasHit |= beast.Hp < beast.HpMax;
            wasHurt |= hero.Hp < hero.HpMax;
        }
        Assert.Equal(hasHit, wasHurt);
    }

    [Theory]
    [InlineData(Haram, 10102, 10103, 1.3)]
    [InlineData(Dodam, 10202, 10201, 1.5)]
    [InlineData(Mirinae, 10302, 10303, 1.3)]
    public void A_follow_up_is_offered_for_a_while_and_hits_as_much_harder_as_its_text_says(int hero, int opener,
        int followUp, double gain)
    {
        var (soon, late) = (FirstHit(after: 1), FirstHit(after: 5));
        Assert.InRange(soon / late, gain * 0.98, gain * 1.02);

        double FirstHit(double after)
        {
            var field = new Arena();
            var (seat, dummy) = (field.Join(hero), field.Add(2002, 3));
            seat.Tap(opener);
            dummy.Slots.Clear();
            field.Play(after);
            var blinks = seat.Got<VMsgBlinkChanged>().Where(blink => blink.SkillId == seat.SlotOf(followUp));
            Assert.Equal(after < 4 ? [true] : [true, false], blinks.Select(blink => blink.Enable));
            var act = Built.Skills[followUp].Acts.First(act => act.DO == Outcome.Damage);
            return field.Field.Eval(act.AMOUNT!, seat.Hero, dummy, new(100, 0, 0));
        }
    }

    [Fact]
    public void In_a_channel_a_boss_fight_is_shown_to_its_fighters_only_and_a_late_viewer_learns_the_phase()
    {
        var field = new Arena(Plain with { Row = new() { FIELD_NAME = "Plain", FIELD_TYPE = "MMO" } });
        var (fighter, bystander) = (field.Join(Dodam, level: 300), field.Join(at: new(-30, 0, 0)));
        var boss = field.Add(2012, 4);
        field.Play(3.1);
        boss.Lose(boss.HpMax * 2 / 3, fighter.Hero);
        field.PlayUntil(() => boss.HasBuff(17006));
        var late = field.Join(at: new(-30, 0, 0));
        field.Play(0);
        boss.Lose(long.MaxValue, fighter.Hero);
        field.Play(0.1);
        Assert.Equal([true, false], fighter.Got<VMsgBossBattle>().Select(battle => battle.Flag));
        Assert.Equal(0, fighter.Got<VMsgCameraRotFix>().Last().DAnglePerSec);
        Assert.Empty(bystander.Got<VMsgBossBattle>());
        var phases = bystander.Got<VMsgSetText>().Select(text => text.Value).ToList();
        Assert.Equal(2, phases.Distinct().Count());
        Assert.Equal(phases[^1], late.Got<VMsgSetText>().Single().Value);
    }

    // If a hero could dash through a boss, the camera would turn around each time, because it always faces the boss.
    [Theory]
    [InlineData(Mosshorn, true)]
    [InlineData(2012, false)]
    public void A_dash_goes_through_a_monster_but_stops_before_a_boss(int mobIdx, bool goesThrough)
    {
        var (seat, foe) = (arena.Join(), arena.Add(mobIdx, 4));
        arena.Play(0);   // Simulates one step, because skills can't hit a new monster before its first step.
        seat.Tap(10102);
        arena.Play(0.5);
        Assert.True(seat.Hero.Position.X > 1);
        Assert.Equal(goesThrough, seat.Hero.Position.X > foe.Position.X);
    }

    [Fact]
    public void Kills_among_heroes_are_counted_and_told_to_all()
    {
        var (red, blue) = (arena.Join(camp: 1001), arena.Join(camp: 1002));
        foreach (var pause in (int[])[1, 20, 1])
        {
            blue.Hero.Lose(long.MaxValue, red.Hero);
            arena.Play(pause);
            blue.Hero.Revive(atStart: false);
        }
        red.Hero.Lose(long.MaxValue, blue.Hero);
        arena.Play(0);
        Assert.Equal([(1001, 1, 1, false), (1001, 2, 2, false), (1001, 1, 3, false), (1002, 1, 1, true)],
            blue.Got<VMsgKillingSpree>().Select(kill => (kill.KillerCamp, kill.MultiKill, kill.ChainKill, kill.Shutdown)));
    }

    [Fact]
    public void Those_who_dealt_damage_share_a_kill_and_the_greatest_share_loots()
    {
        var meadow = new Arena(Meadow);
        var (first, second) = (meadow.Join(), meadow.Join());
        meadow.Play(0);
        var capling = meadow.Field.Spawns.All[0].Unit!;
        var corpse = capling.Id;
        capling.Lose(capling.HpMax * 3 / 4, first.Hero);
        capling.Lose(long.MaxValue, second.Hero);
        Assert.Equal([(5000, 75, true, corpse), (5001, 25, false, corpse)],
            meadow.Field.Facts.Select(fact => (fact.UserSeq, fact.Share, fact.MayLoot, fact.Corpse)));
        Assert.Equal(5 + 8, meadow.PlayUntil(() => capling.IsAlive), 0.11);
        Assert.True(capling.Id > corpse);
    }

    [Fact]
    public void A_herb_is_gathered_once_however_often_the_hunt_asks_and_a_step_breaks_it()
    {
        var (seat, herb) = (arena.Join(), arena.Add(Flower, 4));
        seat.Track(herb);
        arena.PlayUntil(() => seat.Got<VMsgCastingStart>().Any());
        seat.StepTo(seat.Hero.Position + Vector3.UnitZ * 0.2f);
        arena.Play(1);
        Assert.Single(seat.Got<VMsgCastingCanceled>());

        byte walkId = 1;
        for (; herb.IsAlive && walkId < 20; arena.Play(0.3))
            seat.Track(herb, ++walkId);
        Assert.Equal(FactKind.Gathered, Assert.Single(arena.Field.Facts).Kind);
        arena.Play(0.1);
        Assert.Equal([(1, true), (walkId, false)], seat.Got<VMsgDoneMoveTo>().Select(done => (done.WALK_ID, done.IS_CACNEL)));
    }

    [Fact]
    public void A_client_cannot_grow_its_own_herbs_as_a_scenes_npcs()
    {
        arena.Join().Say(new CNewNpcMonster { NpcIdx = Flower, NpcKey = "herb" });
        Assert.Empty(arena.Field.Units.OfType<MonsterUnit>());
    }

    [Fact]
    public void Every_monster_uses_each_of_its_skills_and_leaves_nothing_open()
    {
        foreach (var kind in Built.Monsters.Values.Where(kind => kind.Brain.SKILLS.Length > 0))
        {
            var duel = new Arena();
            var (seat, monster) = (duel.Join(Dodam, level: 3000), duel.Add(kind.Row.MOB_IDX, 4));
            duel.Play(3.1);
            monster.Lose(monster.HpMax * 2 / 3, seat.Hero);
            for (var second = 0; second < 60; second++, duel.Play(1))
                seat.Hero.Place(monster.Position - Vector3.Normalize(monster.Position + Vector3.UnitX) * 2, 0);
            Assert.DoesNotContain(monster.Slots, slot => slot.Uses == 0);
            duel.Play(1);
            monster.Lose(long.MaxValue, seat.Hero);
            duel.Play(15);
            var audit = new StreamAudit().Follow(seat.Messages);
            Assert.Equal([seat.Hero.Id], audit.Units.Concat(audit.Objects).Concat(audit.Effects));
        }
    }

    [Fact]
    public void The_same_seed_and_commands_give_the_same_bytes_for_ten_minutes()
    {
        var seats = Hunt(seed: 7);
        Assert.Equal(seats.Select(seat => seat.Bytes.ToArray()), Hunt(seed: 7).Select(seat => seat.Bytes.ToArray()));
        Assert.NotEqual(seats[0].Bytes.ToArray(), Hunt(seed: 8)[0].Bytes.ToArray());
        Assert.All(seats,
            seat => Assert.True(seat.Hero.Kills > 30, $"{seat.Hero.Kills} kills, and last at {seat.Hero.Position}"));
        Assert.All(seats, seat => new StreamAudit().Follow(seat.Messages));

        static Seat[] Hunt(int seed)
        {
            var meadow = new Arena(Meadow, seed: seed);
            Seat[] seats = [meadow.Join(Haram, 5), meadow.Join(Dodam, 5), meadow.Join(Mirinae, 5)];
            for (var second = 0; second < 600; second++, meadow.Play(1))
                foreach (var seat in seats)
                    if (!seat.Hero.IsAlive)
                        seat.Hero.Revive(atStart: true);
                    else if (seat.Hero.Target == null && meadow.Field.Units.Where(seat.Hero.CanAttack)
                        .MinBy(seat.Hero.GapTo) is { } prey)
                        seat.Track(prey);
            return seats;
        }
    }
}
