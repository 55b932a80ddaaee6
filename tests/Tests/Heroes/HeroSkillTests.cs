using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the lists and texts of the main hero's skills, and how chosen skill variants are saved, discarded and
/// reset.</summary>
public sealed class HeroSkillTests : GameTest
{
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    public HeroSkillTests() => TestTables.Use(
        "GUID: GUKEY,GUIDX; HP,1; F_MOVE_SPEED,2; B_MON,3",
        "STAT_DEF: STAT_IDX; 1; 2; 3",
        "SETTING: SETTING_KEY,SETTING_VALUE; SKILL_FORMAT_P,{0:0.#}%; SKILL_FORMAT_D,{0:0.#}; "
            + "SKILL_INFO_HIGHLIGHT_COLOR,E2B04AFF",
        "HERO: HERO_IDX; 1; 2",
        "TALENT_CONDITION: HERO_IDX,LEVEL,LEVEL_IDX,TALENT1_IDX,DP; 1,5,1,21,Y",
        "TALENT: TALENT_IDX,TALENT_NAME; 21,a; 31,b; 32,c",
        "HERO_SKILL: SKILL_IDX,HERO_IDX,SKILL_TYPE,SKILL_GROUP,TALENT_IDX,LOCKED_STRING,OPEN_CONDITION,MAX_LEVEL,VALUE; "
            + "11,1,Active,1,0,1,LV>=1,10,10; 12,1,Passive,2,0,10,LV>=10,10,10; 13,1,Active,1,31,1,LV>=1,10,10; "
            + "14,1,Active,1,32,1,LV>=1,10,10; 21,2,Active,1,0,1,LV>=1,10,10");

    static string Hero(int seq, int level, string leader)
        => $$"""{"UNIT_SEQ":{{seq}},"HERO_IDX":{{seq}},"LEVEL":{{level}},"LEADER":"{{leader}}","EQUIP_SETTING_IDX":1,"TALENT_PAGE":1}""";

    void Load(string talents = "")
    {
        Heroes.InitUser();
        Server.Answer("unit.get_unit_list", $"\"_0\":[{Hero(1, 10, "Y")},{Hero(2, 3, "N")}]");
        Server.Answer("unit.get_unit_equip_set_list", "\"_0\":[]");
        Server.Answer("unit.get_unit_info", $"\"_0\":{Hero(1, 10, "Y")}");
        Server.Answer("unit.get_unit_talent_list", $"\"_0\":[{talents}]");
        Server.Answer("unit.get_skill_level", """ "_0":true,"_1":{"1":{"SKILL_GROUP":1,"LEVEL":10}}""");
    }

    static string Skills(int hero = 1) => string.Join(' ', Heroes.getSkillListByUnit(Heroes.getUnitInfoByHeroIdx(hero))!
        .Select(skill => $"{skill.SKILL_IDX}:{skill.SKILL_LEVEL}"));

    [Theory]
    [InlineData("10,SLV*5", 2, "10,10", "10,15")]
    [InlineData("SLV*0.25,3", 1, "0.25,3", "0.5,3")]
    [InlineData("", 1, "", "")]
    public void Numbers_follow_the_level(string value, int level, string now, string next)
    {
        var skill = new rk.HeroSkill { VALUE = value, SKILL_LEVEL = level };
        Heroes.UpdateSkillValue(skill);
        Assert.Equal((now, next), (skill.EX_VALUE, skill.NEXT_EX_VALUE));
    }

    [Fact]
    public void Texts_show_them()
    {
        Assert.Equal("a [E2B04AFF]12.5[-]%", Heroes.GetDpSkillInfo("a {0}%", "12.5"));
        Assert.Equal("a {0}", Heroes.GetDpSkillInfo("a {0}", ""));
        // There is no value for this placeholder.
        Assert.Equal("a [E2B04AFF]{3}[-]", Heroes.GetDpSkillInfo("a {3}", "1"));
        Assert.Contains("CRASHED : SKILL_INFO_LONG ", Errors);
        Assert.Equal(["피해 10% 12%", "대상 4 "], Heroes.GetDpSkillStatInfoList("피해,대상", "10,4", "12", "P")
            .Select(line => $"{line.SKILL_STAT_NAME} {line.EX_VALUE} {line.NEXT_EX_VALUE}"));
    }

    [Fact]
    public void A_hero_has_what_its_level_opens()
    {
        Load();
        Assert.Equal([12], Heroes.getNewSkills(Heroes.MAIN_UNIT)!.Select(skill => skill.SKILL_IDX));
        Assert.Equal([12], Heroes.getNewSkills2(Heroes.MAIN_UNIT)!.Select(skill => skill.SKILL_IDX));
        Assert.Equal((11, 0, 0), (Heroes.getFirstActiveSkillIdx(1), Heroes.getFirstActiveSkillIdx(0), Heroes.getFirstActiveSkillIdx(9)));
        Assert.Equal((20, 10), (10 + Heroes.GetMaxAvailSkillPoint(), Heroes.GetUseSkillPoint()));
    }

    [Fact]
    public void A_variant_that_isnt_saved_never_comes_back_nor_reaches_another_hero()
    {
        Load("""{"UNIT_SEQ":1,"TALENT_IDX":31,"LEVEL":1,"PAGE_NUM":1}""");
        Assert.Equal("12:0 13:10", Skills());
        Heroes.SetSkillTalent(1, 32);
        Assert.Equal("12:0 14:10", Skills());
        Assert.Equal("21:0", Skills(hero: 2));
        Heroes.RestoreSkillTalented();
        Assert.Equal("12:0 13:10", Skills());

        // Choose another talent without saving it. A successful reset of the skills must discard this choice.
        Heroes.SetSkillTalent(1, 32);
        Heroes.ResetSkillPoint(null);
        Server.Answer("unit.reset_skill_level", "\"_0\":true");
        Heroes.RestoreSkillTalented();
        Assert.Equal("11:0 12:0", Skills());

        // A save must take effect even if the reply arrives after the player has left the screen.
        Heroes.SetSkillTalent(1, 31);
        Heroes.SkillLevelUp(new() { [1] = 10 }, null);
        Heroes.RestoreSkillTalented();
        Server.Answer("unit.skill_level_up", "\"_0\":true");
        Assert.Equal("12:0 13:0", Skills());

        // Changing heroes discards unsaved choices. Saved ones must reappear when the player returns to the first hero.
        Heroes.SetSkillTalent(1, 32);
        Heroes.SkillLevelUp(new() { [1] = 10 }, null);
        Server.Answer("unit.skill_level_up", "\"_0\":true");
        Heroes.SetSkillTalent(1, 31);
        Lead(2, 1);
        Heroes.RestoreSkillTalented();
        Assert.Equal(0, Heroes.GetSkillTalented(1));
        Lead(1, 2);
        Assert.EndsWith("14:0", Skills());

        void Lead(int hero, int other)
        {
            Heroes.setLeaderUnit(Heroes.getUnitInfo(hero)!, false, true);
            Server.Answer("unit.set_leader_unit", "\"_0\":true");
            Server.Answer("unit.get_changed_unit_list", $"\"_0\":[{Hero(other, 10, "N")},{Hero(hero, 10, "Y")}]");
        }
    }
}
