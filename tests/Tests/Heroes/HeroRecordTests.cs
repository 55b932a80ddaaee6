using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the display properties of a hero's record.</summary>
public sealed class HeroRecordTests : GameTest
{
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    public HeroRecordTests()
    {
        TestTables.Use("HERO: HERO_IDX,HERO_NAME_S,HERO_TYPE,STAT_PROGRESS; 1,하람,Star,\"50,100\"; 2,도담,NONE,",
            "SETTING: SETTING_KEY,SETTING_VALUE; UNIT_MAX_LEVEL,50; SORT_ORDER_HERO_TYPE,\"BLADE,STAR\"; BATTLE_POWER_STANDARD,LV*100",
            "RANK: RANK_IDX,RANK_KEY,RANK_TYPE,RANK_VALUE1,RANK_NAME; 1,GUIDE,RATIO,100,A; 2,GUIDE,RATIO,70,C; 3,GUIDE,RATIO,0,D");
        MainDataManager.unitMgr!.loadUnitList(null);
        Server.Answer("unit.get_unit_list",
            """ "_0":[{"UNIT_SEQ":11,"HERO_IDX":1,"LEVEL":45,"LEADER":"Y","BATTLE_POWER":3200}],"_1":1""");
    }

    [Theory]
    [InlineData(11, 1, 45, "LEADER Flag_LeaderHero  A_0045 A_-0955 A_0001")]
    [InlineData(12, 1, 7, "CHANGE_HERO   B_0007 B_-0993 B_0001")]
    [InlineData(0, 2, 0, "BUY_HERO Slot_Locked Shadow_HeroBlack C_000 C_-1000 C_-0001")]
    public void Status_and_order(long seq, int idx, int level, string shown)
    {
        var hero = new rk.UnitInfo { UNIT_SEQ = seq, HERO_IDX = idx, LEVEL = level };
        Assert.Equal(shown, $"{hero.HERO_STATUS} {hero.SPRITE_STATUS} {hero.SPRITE_GRAY} {hero.SORT_LEVEL_LEADER_AS} "
            + $"{hero.SORT_LEVEL_LEADER_DES} {hero.SORT_HERO_TYPE_LEADER_AS}");
    }

    [Theory]
    [InlineData(1234, 0, "12.3 0.1234")]
    [InlineData(10000, 0, "99.9 1")]
    [InlineData(5000, 2, "50.0 2.5")]
    [InlineData(0, 2, "0.0 0")]
    public void Experience(int exp, int increment, string shown)
    {
        var hero = new rk.UnitInfo { LEVEL = 3, EXP = exp, UNIT_MAX_EXP = 10000, LEVEL_INCREMENT = increment };
        Assert.Equal(shown, $"{hero.LABEL_EXP_PERCENT} {hero.SLIDER_EXP}");
    }

    [Fact]
    public void A_weak_hero_is_told_once_a_level()
    {
        var main = Heroes.MAIN_UNIT!;
        Assert.Equal((4500, "C", true), (main.BATTLE_POWER_STANDARD, main.BATTLE_POWER_RANK, Heroes.IsRankLow(null)));
        Assert.False(Heroes.IsRankChecked());
        Heroes.SetRankChecked();
        Assert.True(Heroes.IsRankChecked());
        main.BATTLE_POWER = 5000;
        Assert.Equal(("A", false), (main.BATTLE_POWER_RANK, Heroes.IsRankLow(main)));
        main.LEVEL++;
        Assert.False(Heroes.IsRankChecked());
        Assert.Equal((1, 0), (main.HERO!.STAT_PROGRESS_2, main.HERO.STAT_PROGRESS_3));
        _ = Errors;   // Clears the log, because the missing third value has caused an error.
    }
}
