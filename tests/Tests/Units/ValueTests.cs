/*
 * Checks how stats, timed tags and texts reach a unit, and how its formulas, events and listeners
 * react. The tests add units, feed them messages through Apply or SetStat, and compare what
 * handlers gathered in a local list or counter with the exact sequence expected. SetStat takes
 * thousandths, so 80_000 is an HP of 80; a stat's `value` is its whole part, while Eval keeps the
 * fraction. Unless a test changes them, units start with an HP of 80 and an HP_MAX of 100, on
 * which the expected numbers rest.
 */
using vq;

namespace Larkfield.Tests.Units;

public class ValueTests : FieldObjectTest
{
    [Fact]
    public void Stats_arrive_in_three_widths_and_move_the_formulas_over_them()
    {
        var unit = Add();
        var ratios = new List<float>();
        unit.hpRatio!.onChanged_t += () => ratios.Add(unit.hpRatio.ex.Eval());

        // The UInt8 message carries whole points and the U32 message thousandths, so 50 and 50_000
        // are the same HP. With an HP_MAX of 100 the ratio becomes 0.5 and then 0.25.
        Apply(new VMsgStatChangedUInt8 { ObjId = unit.getId, StatId = Stat("HP"), Value = 50 },
            // The same value again, so no event must be raised.
            new VMsgStatChangedU32 { ObjId = unit.getId, StatId = Stat("HP"), Value = 50_000 },
            new VMsgStatChangedU32 { ObjId = unit.getId, StatId = Stat("HP"), Value = 25_000 });
        Assert.Equal([0.5f, 0.25f], ratios);

        // The whole part, 5,000,000,000, doesn't fit in 32 bits, so neither the message nor the
        // value may be narrowed.
        SetStat(unit, "HP_MAX", 5_000_000_000_500);
        Assert.Equal(5_000_000_000, unit.HP_MAX!.value);
        // The whole part is cut towards zero: -1.5 gives -1, not -2.
        SetStat(unit, "HP", -1500);
        Assert.Equal((-1, -1.5f), (unit.HP!.value, unit.HP.Eval(null)));
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(999, true)]
    [InlineData(1000, false)]
    [InlineData(-1000, false)]
    public void A_unit_is_dead_while_its_whole_HP_is_0(long milliValue, bool isDead)
    {
        // 999 thousandths have the whole part 0 and count as dead, but -1000 gives -1, which isn't
        // 0, so the unit lives.
        var unit = Add();
        var deaths = 0;
        unit.OnDeadEvent += _ => deaths++;
        SetStat(unit, "HP", milliValue);
        Assert.Equal((isDead, isDead ? 1 : 0), (unit.isDead, deaths));
        SetStat(unit, "HP", 5000);
        Assert.False(unit.isDead);
    }

    [Fact]
    public void An_unknown_stat_costs_only_itself()
    {
        // One unknown number comes with the unit's first data and another in a later message.
        // Neither may be stored or keep the known stats from being read.
        var unit = Add(change: info => info.Stats![60000] = 1);
        Apply(new VMsgStatChanged { ObjId = unit.getId, StatId = 60001, Value = 1 });
        Assert.DoesNotContain(unit.zValuesByNo.Keys, no => no >= 60000);
        Assert.Equal(80, unit.HP!.value);
        Assert.Null(unit.GetValueByKeyName("NO_STAT"));
        // The result is just 7, so an unknown name counts as 0 in a formula instead of making it
        // fail. c.HP is 0 too, not this unit's own 80.
        Assert.Equal(7, unit.GetExpression("NO_STAT+c.HP+7").ex.Eval());
    }

    [Fact]
    public void A_stat_that_is_asked_for_before_it_arrives_is_the_same_value_afterwards()
    {
        var unit = Add(change: info => info.Stats = null);
        Assert.False(unit.isDead);
        // Formulas and screens may hold this object early, so the later message must fill it and
        // not put another in its place.
        var hp = unit.GetValueByKeyName("HP")!;
        SetStat(unit, "HP", 3000);
        Assert.Equal(3, hp.value);
    }

    [Fact]
    public void Stat_listeners_hear_every_message_and_may_leave_meanwhile()
    {
        var unit = Add();
        var heard = new List<string>();
        void Once(ushort no, long value)
        {
            heard.Add("once");
            unit.RemoveStatChangeEvent(Once);
        }
        void Always(ushort no, long value) => heard.Add($"{value}");
        // Once removes itself while the listeners are being called, which must not make the call
        // skip Always. Always is added twice but is heard once per message.
        unit.AddStatChangeEvent(Once);
        unit.AddStatChangeEvent(Always);
        unit.AddStatChangeEvent(Always);

        // HP is 80 already, so neither message changes it. Listeners still hear both, unlike
        // onChanged_t, and get the raw thousandths.
        SetStat(unit, "HP", 80_000);
        SetStat(unit, "HP", 80_000);

        Assert.Equal(["once", "80000", "80000"], heard);
    }

    [Fact]
    public void A_target_s_value_follows_the_target()
    {
        ZUnitObject hero = AddHero(), first = Add(), second = Add();
        SetStat(second, "HP", 30_000);
        // HP_MAX contributes 100 * 10 = 1000. The first result, 999, shows that t.HP counts as -1
        // while there is no target; with a target of 80 HP it is 1080.
        var formula = hero.GetExpression2("t.HP+c.HP_MAX*10");
        var seen = new List<float> { formula.ex.Eval() };
        formula.onChanged_t += () => seen.Add(formula.ex.Eval());

        Aim(hero, first);
        SetStat(first, "HP", 70_000);
        Aim(hero, second);
        // The first unit is no longer the target, so its change must add nothing to `seen`.
        SetStat(first, "HP", 60_000);
        Assert.Equal(30, hero.GetExpression2("t.HP").ex.Eval());
        Aim(hero, null);

        Assert.Equal([999, 1080, 1070, 1030, 999], seen);
    }

    [Fact]
    public void A_prebound_formula_serves_many_units_and_follows_the_controlled_one()
    {
        // The formula is prepared before any unit exists. Its results are 0 - 80 = -80 without a
        // controlled unit, 80 - 80 = 0 once the hero is selected, then 90 - 80 = 10 and 90 - 50 =
        // 40.
        var pre = ZUnitObject.PreBindForSelectUnit(new("c.HP-HP+NO_STAT"));
        ZUnitObject hero = AddHero(), monster = Add(), other = Add();
        var bound = monster.BindEquationWithCaster2(pre);
        other.BindEquationWithCaster2(pre);
        var formula = new VLExNotify<VLExpression>(bound.ex, bound.h);
        var seen = new List<float> { formula.ex.Eval() };
        formula.onChanged_t += () => seen.Add(formula.ex.Eval());

        Scene.OnSelectedUnit(hero);
        SetStat(hero, "HP", 90_000);
        SetStat(monster, "HP", 50_000);
        // This unit shares the prepared formula, but its HP must not disturb the monster's
        // binding.
        SetStat(other, "HP", 1000);

        Assert.Equal([-80, 0, 10, 40], seen);
        Assert.Single(pre.h!);
    }

    [Fact]
    public void A_timed_tag_runs_for_whole_seconds()
    {
        var unit = Add();
        var tag = unit.GetExpireTagValue("HP")!;
        // 2999 milliseconds are cut to 2 seconds, not rounded to 3.
        Apply(new VMsgTagExpire { ObjId = unit.getId, StatNo = Stat("HP"), RemainMilliSeconds = 2999 });
        Assert.Equal((Clock.GameTime, Clock.GameTime + 2), (tag.startAt, tag.expireAt));
        Assert.Null(unit.GetExpireTagValue("NO_STAT"));
    }

    // The server reports the time left again after each scene, and in the next field, where the hero is a new unit.
    [Fact]
    public void The_bar_of_a_buff_is_full_again_only_when_the_buff_begins_anew()
    {
        var hero = AddHero();
        // The reports run from left to right, and the order matters. After 4 seconds, 4 of 8 are
        // left: the end is the same, so the start is kept and the bar is half full.
        Assert.Equal((1, 0.5), (Report(8, 0), Report(4, 4)));
        hero = AddHero(change: info => info.ObjId++);
        // The new unit takes over the old start: 2 of 8 seconds are left, hence 0.25. The other
        // reports move the end, to a later or an earlier time, so the buff counts as begun anew
        // and the bar is full.
        Assert.Equal((0.25, 1, 1, 1), (Report(2, 2), Report(8, 1), Report(10, 1), Report(4, 1)));

        // Returns the share of the bar that is full when the server has reported `left` seconds.
        double Report(uint left, int after)
        {
            Step(60 * after);
            Apply(new VMsgTagExpire { ObjId = hero.getId, StatNo = Stat("HP"), RemainMilliSeconds = left * 1000 });
            var tag = hero.GetExpireTagValue("HP")!;
            return Math.Round((tag.expireAt - Clock.GameTime) / (tag.expireAt - tag.startAt), 2);
        }
    }

    /// <summary>
    /// A placeholder with an unknown key is dropped and logged as an error, a second one stays as
    /// it is written, and one without a closing brace is plain text.
    /// </summary>
    [Theory]
    [InlineData("${Phase}: ${Phase}", "둘째: ${Phase}")]
    [InlineData("a${Other}b", "ab")]
    [InlineData("${Phase", "${Phase")]
    public void Only_the_first_placeholder_of_a_text_is_filled(string text, string expected)
    {
        var unit = Add();
        unit.SetText("Phase", "둘째");
        unit.SetText("Phase", "");
        Assert.Equal(expected, unit.TranslateText(text));
        Assert.Equal(text.Contains("Other"), Errors.Contains("No Key Other"));
    }
}
