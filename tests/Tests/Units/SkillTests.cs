using vq;

namespace Larkfield.Tests.Units;

public class SkillTests : FieldObjectTest
{
    const int Dash = 10102;
    const byte Slot = 2;

    readonly ZUnitObject hero;
    readonly ZSkillInfo skill;
    int changes;

    public SkillTests()
    {
        hero = AddHero();
        skill = Learn(Slot, Dash);
        skill.onChanged += () => changes++;
    }

    ZSkillInfo Learn(byte slot, int id)
    {
        Apply(new VMsgSkillInfo { ObjId = HeroId, SkillIdx = slot, SkillGIdx = id, Opened = true, SkillLevel = 1 });
        return hero.skills![slot];
    }

    void Cool(uint milliseconds) => Apply(new VMsgSkillUpdate { ObjId = HeroId, SkillIdx = Slot, Remain = Ms(milliseconds) });
    void Close() => Apply(new VMsgSkillClosed { ObjId = HeroId, SkillIdx = Slot });
    void Open(byte slot = Slot) => Apply(new VMsgSkillOpened { ObjId = HeroId, SkillIdx = slot });

    [Fact]
    public void A_press_goes_to_the_server_and_the_cooldown_that_it_answers_ends_by_itself()
    {
        Assert.True(skill.ready);
        skill.Click();
        var attack = Assert.IsType<CUnitMsgAttack>(Assert.Single(Sent));
        Assert.Equal((HeroId, Slot, 10000, true), (attack.ObjId, attack.SkillId, attack.Angle, attack.Pressing));

        Apply(new VMsgSkillUsed { ObjId = HeroId, SkillIdx = Slot });
        Step(1, 1000);
        Assert.False(skill.ready);
        Cool(2000);
        Step(19, 0.1);
        Assert.Equal((false, 2), (skill.ready, changes));
        Step(5, 0.1);
        Assert.Equal((true, 3), (skill.ready, changes));
    }

    [Fact]
    public void A_cooldown_that_the_server_ends_early_tells_only_once()
    {
        Cool(2000);
        Apply(new VMsgSkillReady { ObjId = HeroId, SkillIdx = Slot });
        Step(30, 0.1);
        Assert.Equal((true, 2), (skill.ready, changes));
    }

    [Fact]
    public void A_cooldown_stands_still_while_its_slot_is_closed_and_passes_to_a_slot_of_its_group()
    {
        var variant = Learn(9, Dash);
        Cool(4000);
        Close();
        Step(10, 1);
        Close();   // Closing a slot that is already closed must not change its saved cooldown.
        Assert.False(skill.sk.Opened);

        Open();
        Open(9);
        Step(39, 0.1);
        Assert.False(skill.ready || variant.ready);
        Step(2, 0.1);
        Assert.True(skill is { ready: true, sk.Opened: true } && variant.ready);
    }

    [Fact]
    public void A_ready_skill_opens_ready_and_an_unknown_one_keeps_no_cooldown()
    {
        Close();
        Open();
        Assert.Equal((true, 0), (skill.ready, changes));

        Learn(Slot, 999999);
        hero.remains!.Clear();
        Cool(4000);
        Close();
        Assert.Empty(hero.remains);
        // The test listens to the skill object that `Learn` has replaced. It must no longer raise events.
        Assert.Equal(0, changes);
    }

    [Fact]
    public void Silence_and_blinking_redraw_the_button()
    {
        Apply(new VMsgSkillDisabled { ObjId = HeroId, SkillIdx = Slot });
        Assert.True(skill.disabled);
        var blink = new VMsgBlinkChanged { ObjId = HeroId, SkillId = Slot, Enable = true };
        Apply(new VMsgSkillEnabled { ObjId = HeroId, SkillIdx = Slot }, blink, blink);
        Assert.Equal((false, true, 3), (skill.disabled, skill.blink, changes));
    }

    sealed class LevelListener(bool stays) : ISKillLevelChanged
    {
        public readonly List<uint> Levels = [];

        public bool OnSkillLevelChanged(ZSkillInfo skill)
        {
            Levels.Add(skill.sk.SkillLevel);
            return stays;
        }
    }

    [Fact]
    public void A_new_level_goes_to_the_first_slot_of_its_skill()
    {
        var later = Learn(9, Dash);
        LevelListener leaving = new(false), staying = new(true);
        skill.AddOnSkillLevelChanged(leaving);
        skill.AddOnSkillLevelChanged(staying);
        foreach (var level in (uint[])[2, 2, 3])
            Apply(new VMsgSkillLevelUpdate { ObjId = HeroId, SkillGUID = Dash, SkillLevel = level });
        Assert.Equal([2], leaving.Levels);
        Assert.Equal([2, 3], staying.Levels);
        Assert.Equal(1u, later.sk.SkillLevel);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(3, true)]
    [InlineData(1, false)]
    public void A_held_skill_roots_the_hero_until_the_server_frees_its_release(int keepType, bool roots)
    {
        skill.cinfo = new() { SKILL_KEEP_TYPE = keepType };
        skill.ClickEx(true);
        Assert.Equal(roots, KBattleScript.s_immovableFlag);
        skill.ClickEx(false);

        Assert.Equal([true, false], Sent.OfType<CUnitMsgAttack>().Select(attack => attack.Pressing));
        Assert.Equal(roots, Sent[^1] is CMsgImmovableClient);
        Assert.Equal((false, roots ? 1 : 0), (KBattleScript.s_immovableFlag, KBattleScript.s_immovableCount));
        Apply(new VMsgImmovableClientFree { FreeCount = roots ? 1 : 0 });
        Assert.Equal(0, KBattleScript.s_immovableCount);
    }
}
