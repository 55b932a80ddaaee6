using Larkfield.LocalWorld.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Battle;

/// <summary>Tests that talents, skill variants and seals have the effects that their descriptions promise.</summary>
public sealed class GrowthFightTests
{
    const int Dummy = 2002, Harmless = 25206;

    readonly BattleContent content = Built;

    // Creates a hero of the highest level with all skills at level 10. Each talent sets a stat of its own; `talents`
    // contains the names of these stats, such as "T_S1", separated by spaces.
    HeroSheet Sheet(int hero, string talents = "", int variant = 0, int seal = 0)
    {
        var sums = content.BaseSums(hero);
        foreach (var talent in talents.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            sums.Add(content.IdOf(talent), 1);
        return HeroSheet.Plain(content, 5000, "길손", hero, 30, sums, _ => 10, new HashSet<int> { variant }) with { Seal = seal };
    }

    static (Arena Arena, Seat Seat, MonsterUnit Foe) Duel(HeroSheet sheet, int foe = Dummy)
    {
        var arena = new Arena();
        return (arena, arena.Join(sheet), arena.Add(foe, 1.4f));
    }

    long Damage(int hero, int skill, string talents = "", int variant = 0)
    {
        var (arena, seat, foe) = Duel(Sheet(hero, talents, variant));
        if (skill == 10101)
            // Target the foe only when the basic attack is measured: a hero with a target also makes basic attacks,
            // which would add to the damage of other skills.
            seat.Track(foe);
        seat.Tap(skill);
        arena.Play(3.5);
        return seat.Hero.DamageDealt;
    }

    [Theory]
    [InlineData(Haram, 10101, "T_S1", 1.12), InlineData(Haram, 10102, "T_S3", 1.15), InlineData(Haram, 10105, "T_S7", 1.25)]
    [InlineData(Haram, 10105, "T_S9", 1.35), InlineData(Dodam, 10201, "T_S1", 1.12), InlineData(Dodam, 10205, "T_S7", 1.25)]
    [InlineData(Mirinae, 10301, "T_S1", 1.12), InlineData(Mirinae, 10302, "T_S3", 1.15), InlineData(Mirinae, 10305, "T_S9", 1.35)]
    [InlineData(Haram, 10101, "T_POWER", 1.03), InlineData(Haram, 10101, "T_S4", 1)]
    public void A_talent_makes_a_skill_as_much_stronger_as_it_says(int hero, int skill, string talent, double factor)
    {
        var plain = Damage(hero, skill);
        Assert.True(plain > 0);
        Assert.Equal(factor, Damage(hero, skill, talent) / (double)plain, tolerance: 0.02);
    }

    // The field's steps are longer than what the talent takes off Haram's cooldown.
    [Theory]
    [InlineData(Haram, 10101), InlineData(Dodam, 10201)]
    public void A_talent_makes_basic_attacks_as_much_faster_as_it_says(int hero, int skill)
    {
        double TimeOfAttacks(string talent)
        {
            var arena = new Arena();
            var seat = arena.Join(Sheet(hero, talent));
            var slot = seat.Hero.Slots.Single(slot => slot.Skill.SKILL_IDX == skill);
            seat.Say(new CUnitMsgAttack { ObjId = seat.Hero.Id, SkillId = slot.Index, Angle = 10000, Pressing = true });
            arena.PlayUntil(() => slot.Uses == 1);
            return arena.PlayUntil(() => slot.Uses == 14);
        }
        Assert.Equal(1.08, TimeOfAttacks("") / TimeOfAttacks("T_HASTE"), tolerance: 0.01);
    }

    // Each variant must replace the original skill, and have an effect on the enemy or the hero.
    [Fact]
    public void Each_variant_takes_the_place_of_its_skill()
    {
        foreach (var row in content.HeroSkills.SelectMany(rows => rows).Where(row => row.TALENT_IDX != 0))
        {
            var (arena, seat, foe) = Duel(Sheet(row.HERO_IDX, variant: row.TALENT_IDX));
            var ofGroup = seat.Hero.Slots.Where(slot => slot.IsOpen && slot.Skill.Shown!.SKILL_GROUP == row.SKILL_GROUP);
            Assert.Equal(row.SKILL_IDX, Assert.Single(ofGroup).Skill.SKILL_IDX);
            seat.Track(foe);
            seat.Tap(row.SKILL_IDX);
            arena.Play(0.1);
            Assert.True(seat.Hero.IsBusy, row.SKILL_NAME);
            arena.Play(2.5);
            Assert.True(seat.Hero.DamageDealt > 0 || seat.Hero.HasBuff(2) || seat.Hero.HasBuff(17001), row.SKILL_NAME);
        }
    }

    [Fact]
    public void A_seal_fights_along_until_another_is_worn()
    {
        const int Bark = 17111, Pot = 17141, Lantern = 17151, Ember = 17163, Shield = 17001;
        var defence = content.Names.Find(BattleNames.Stat, "P_DEF")!.Value;
        Assert.Equal(new Arena().Join(Sheet(Haram)).Hero.Stats[defence] * 106 / 100,
            new Arena().Join(Sheet(Haram, seal: Bark)).Hero.Stats[defence]);

        // The hero wears the seal `Ember`, which must burn enemies near him, but mustn't begin a fight.
        var (arena, seat, foe) = Duel(Sheet(Haram, seal: Ember), Harmless);
        arena.Play(3.5);
        Assert.Equal(foe.HpMax, foe.Hp);
        seat.Hero.Suffer(foe, 1, null);
        arena.Play(3);
        Assert.True(foe.Hp < foe.HpMax);
        seat.Hero.ChangeSheet(seat.Hero.Sheet with { Seal = Lantern });
        Assert.Equal((false, true), (seat.Hero.HasBuff(Ember), seat.Hero.HasBuff(Lantern)));
        arena = new();
        seat = arena.Join(Sheet(Haram, seal: Lantern));
        arena.Play(20.2);
        Assert.True(seat.Hero.HasBuff(Shield));
        seat.Hero.AddBuff(content.Buffs[Shield], seat.Hero, 1000, 30_000);
        arena.Play(20);
        Assert.True(seat.Hero.Suffer(arena.Add(Harmless, 1.4f), 500, null));
        Assert.Equal(seat.Hero.HpMax, seat.Hero.Hp);   // The seal's weaker shield mustn't replace that of a skill.

        long HealthAfterSixSeconds(int seal)
        {
            var alone = new Arena();
            var hero = alone.Join(Sheet(Haram, seal: seal)).Hero;
            hero.Lose(hero.Hp * 9 / 10, null);
            alone.Play(6);
            return hero.Hp;
        }
        var life = new Arena().Join(Sheet(Haram)).Hero.HpMax;
        Assert.Equal(life / 100, HealthAfterSixSeconds(Pot) - HealthAfterSixSeconds(0), tolerance: 1.0);

        arena = new();
        seat = arena.Join(Sheet(Haram, seal: Pot));
        arena.Play(6);
        Assert.DoesNotContain(seat.Messages, message => message is VMsgTextUp or VMsgPlaySound);   // Nobody was hurt.
    }
}
