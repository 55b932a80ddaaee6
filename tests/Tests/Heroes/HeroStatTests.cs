using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests how the main hero's stats, talents and equipment sets follow from the tables and the server's
/// replies.</summary>
public sealed class HeroStatTests : GameTest
{
    const string Main =
        """{"UNIT_SEQ":11,"HERO_IDX":1,"LEVEL":20,"LEADER":"Y","EQUIP_SETTING_IDX":1,"TALENT_PAGE":1,"PVP_LV":2}""";

    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    public HeroStatTests() => TestTables.Use(
        "GUID: GUKEY,GUIDX; HP,1; F_MOVE_SPEED,2; B_MON,3; P_ATT,4; HP_MAX,5; T_POWER,6; P_DEF,7",
        "STAT_DEF: STAT_IDX; 1; 2; 3; 4; 5; 6; 7",
        "HERO: HERO_IDX; 1",
        "HERO_STAT: HERO_IDX,StatInfoKV; 1,P_ATT:LV*2 HP_MAX:P_ATT*10+LV",
        "FORMULA_DEF: NAME_IDX,PRIORITY,STAT; 1,1,P_DEF=P_ATT*T_POWER",
        "TALENT: TALENT_IDX,TALENT_STAT_IDX; 21,6; 22,6; 23,6; 31,6; 32,6",
        "TALENT_CONDITION: HERO_IDX,LEVEL,LEVEL_IDX,TALENT1_IDX,TALENT2_IDX,TALENT3_IDX,DP; 1,5,1,21,22,23,Y; 1,10,2,31,32,0,Y",
        "AW_STONE: AWAKENING_IDX,STAT_IDX,VALUE; 1,4,5; 2,4,100",
        "LEVEL_ST: LV_TYPE,LV_KEY,LEVEL,STAT_IDX,VALUE; PVP_LEVEL,,2,4,5; PVP_LEVEL,,3,4,50");

    static string Talent(int idx, int level, int page = 1)
        => $$"""{"UNIT_SEQ":11,"TALENT_IDX":{{idx}},"LEVEL":{{level}},"PAGE_NUM":{{page}}}""";

    static string Worn(string bag, int setting, int part, int item)
        => $$"""{"INVEN_TYPE":"{{bag}}","SETTING_IDX":{{setting}},"PART_IDX":{{part}},"ITEM_SEQ":{{item}}}""";

    void Load(string talents = "", string worn = "")
    {
        Heroes.InitUser();
        Server.Answer("unit.get_unit_list", $"\"_0\":[{Main}]");
        Server.Answer("unit.get_unit_equip_set_list", $"\"_0\":[{worn}]");
        Server.Answer("unit.get_unit_info", $"\"_0\":{Main}");
        Assert.Null(Heroes.GetEquipSetStat(1));
        Server.Answer("unit.get_unit_talent_list", $"\"_0\":[{talents}]");
        Assert.Equal(["unit.get_skill_level", "unit.get_aw_stone_info", "unit.get_all_uniq_passive"], Server.Open);
        Server.Answer("unit.get_aw_stone_info", """ "_0":[{"AWAKENING_IDX":1,"STAT_LEVEL":2}]""");
    }

    [Fact]
    public void Every_source_counts_and_a_new_level_computes_all_again()
    {
        Load($"{Talent(21, 1)},{Talent(32, 2)},{Talent(22, 9, page: 2)}");
        var stats = Heroes.GetEquipSetStat(1)!;
        Assert.Equal((55, 165, 0, 0), (stats.P_ATT, stats.P_DEF, stats.STAT![2], stats.BATTLE_POWER));
        Assert.Equal(570 + 550, stats.HP_MAX);
        Assert.Same(stats, Heroes.GetEquipSetStat(1));
        Assert.Equal(1155, Heroes.calcEquation("LV*55+P_ATT+Nothing"));

        Heroes.updateUnitExp(new() { HERO_IDX = 1, LEVEL = 21, PVP_LV = 2 });
        Server.Answer("unit.get_unit_info", $"\"_0\":{Main.Replace("20", "21")}");
        Assert.Equal((57, 21), (Heroes.GetEquipSetStat(1)!.P_ATT, Heroes.calcEquation("LV")));
    }

    [Fact]
    public void Stats_that_were_read_before_the_stones_came_are_not_kept()
    {
        Load();
        Heroes.loadUnitAwStoneStatList(null);
        Assert.Equal(55, Heroes.calcEquation("P_ATT"));
        Server.Answer("unit.get_aw_stone_info", """ "_0":[{"AWAKENING_IDX":2,"STAT_LEVEL":1}]""");
        Assert.Equal(145, Heroes.calcEquation("P_ATT"));
    }

    [Theory]
    [InlineData("", "21 22 23|31 32 0")]
    [InlineData("23 21 22", "21 22 23")]
    [InlineData("22 23", "22 23 21")]
    [InlineData("31", "31 32 0")]
    public void Each_tier_ends_with_three_choices(string sent, string tiers)
    {
        Load(string.Join(',', sent.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(idx => Talent(int.Parse(idx), 1))));
        Assert.Equal(tiers, string.Join('|', Heroes.getUnitTalentGroupByPage(11, 1)!.DIC!.Values
            .Select(tier => string.Join(' ', tier.UNIT_TALENT_LIST!.Select(talent => talent.TALENT_IDX)))));
        Assert.Equal(2, Heroes.getUnitTalentGroupByPage(11, 3)!.DIC!.Count);
    }

    [Fact]
    public void Equipment_sets_answer_what_is_worn_where()
    {
        Load(worn: string.Join(',', Worn("1", 2, 3, 70), Worn("1", 2, 1, 71), Worn("1", 1, 1, 71),
            Worn("COL_1", -1, 202, 0), Worn("COL_1", -1, 102, 72)));
        Assert.Null(Heroes.getUnitEquipItem(2, 2));
        Heroes.getUnitEquipSet(2);
        Assert.Equal([3, 1, 2, 4, 5, 6, 7, 8], Heroes.getUnitEquipSet(2).Select(entry => entry.PART_IDX));
        Assert.Equal([102, 101, 103, 104, 105], Heroes.getUnitEquipCollection("SKIN")!.Select(entry => entry.PART_IDX));
        Assert.Equal((72, 0, 2),
            (Heroes.getUnitEquipItem(-1, 102)!.ITEM_SEQ, Heroes.getUnitEquipItem(9, 1)!.PART_IDX, Heroes.getUnitEquipSetCnt()));
        Assert.Equal((false, null), (Heroes.HasRide(), Heroes.getUnitEquipCollection("PET", 2)));
        Assert.Equal((true, false, true),
            (Heroes.IsInUnitEquipSet(70), Heroes.IsInMainEquipSet(70), Heroes.IsInMainEquipSet(71)));

        var isDone = false;
        Heroes.updateUnitEquipSet(11, 2, () => isDone = true);
        Server.Answer("unit.update_equip_set", """ "_1":500""");
        Server.Answer("unit.get_changed_unit_list");
        Assert.Equal((true, true, 500), (isDone, Heroes.IsInMainEquipSet(70), Heroes.MAIN_UNIT!.BATTLE_POWER));
    }
}
