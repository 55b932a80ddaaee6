using RC;
using static Larkfield.LocalWorld.Smithy;

namespace Larkfield.LocalWorld;

/// <summary>The forge's calls that raise an item's level or grade by using up other items.</summary>
static class GrowthCalls
{
    [Handler]
    static item.item_levelup_res LevelUp(Call call, long seq, Dictionary<string, Dictionary<long, int>> counts)
    {
        call.Player.MustHaveOpened("ITEMLEVELUP");
        var smithy = new Smithy(call, seq);
        var (bag, target, row) = (smithy.Bag, smithy.Target, smithy.Row);
        Require(row.AVAIL_LEVELUP != "N", ERR_CODE_ITEM_LEVELUP_UNAVAIL_TYPE);
        Require(target.Level < smithy.TopLevel, ERR_CODE_ITEM_MAX_LEVEL);
        var picked = bag.Picked(counts, except: seq);
        Require(picked.Count > 0, ERR_CODE_ITEM_NO_ITEMS);
        Require(picked.Sum(entry => (long)entry.Count) <= call.Tables.Number("ITEM_LEVELUP_MATERIAL_CNT"),
            ERR_CODE_ITEM_ATTACH_OVERFLOW);
        Require(picked.Select(entry => bag.RowOf(entry.Item))
            .All(food => food.LEVELUP_MAT != "N" && food.ServesTab(row.TAB_TYPE)),
            ERR_CODE_ITEM_MATERIAL_NOT_MATCH);

        smithy.MustSpare(picked);
        var exp = picked.Sum(entry => entry.Count * ExpOf(call.Tables, entry.Item, bag.RowOf(entry.Item)));
        var price = call.Tables.Formula("ITEM_LEVELUP_COST_EQ", ("ITEM_LEVELUP_EXP_EQ", exp));
        smithy.Pay("ITEM_LEVELUP_COST_TYPE", call.Player.VipReduced("V_ITEM_LEVEL_UP_COST_REDUCE", price));
        picked.ForEach(entry => bag.Remove(entry.Item, entry.Count));

        target.Exp += exp;
        foreach (var level in Levels(call.Tables, row).Where(level => level.LEVEL >= target.Level))
        {
            if (level.LEVEL >= smithy.TopLevel || target.Exp < level.EXP)
                break;
            target.Exp -= level.EXP;
            target.Level++;
        }
        if (target.Level >= smithy.TopLevel)
            target.Exp = 0;
        return new() { _0 = true, _1 = smithy.Finish("LEVELUP") };
    }

    // Returns the experience that an item gives when it is used as a material. It depends on the item's data row and
    // the experience that it has gained.
    static int ExpOf(Tables tables, Item material, rk.Item row)
    {
        var funded = Levels(tables, row).Where(level => level.LEVEL < material.Level).Sum(level => level.EXP) + material.Exp;
        return tables.Formula("ITEM_LEVELUP_EXP_EQ", ("BASE", row.LEVEL_EXP), ("FUNDED", funded));
    }

    static List<rk.LevelExp> Levels(Tables tables, rk.Item row) =>
    [
        .. tables.Where((rk.LevelExp level) => level.LVEXP_KEY, $"LEVELUP_{row.ITEM_TYPE}_{row.ITEM_GRADE}")
            .OrderBy(level => level.LEVEL),
    ];

    // Raises an item to the next grade. The item keeps its id, tier, crystals and wearer, and restarts at level 1.
    [Handler]
    static item.item_upgrade_res GradeUp(Call call, long seq, Dictionary<string, Dictionary<long, int>> counts)
    {
        call.Player.MustHaveOpened("ITEMGRADEUP");
        var smithy = new Smithy(call, seq);
        var (bag, target, row) = (smithy.Bag, smithy.Target, smithy.Row);
        var next = smithy.NextGrade(ERR_CODE_ITEM_MAX_GRADE);
        Require(row.AVAIL_UPGRADE != "N", ERR_CODE_ITEM_NO_ITEM_INFO);
        Require(target.Level >= smithy.TopLevel, ERR_CODE_ITEM_NOT_MAX_LEVEL);
        var picked = bag.Picked(counts, except: seq);
        var materials = picked.ConvertAll(entry => bag.RowOf(entry.Item));
        Require(picked.Sum(entry => (long)entry.Count) == (int)smithy.Listed("ITEM_GRADEUP_MAT_COUNT", row.GRADE - 1)
            && materials.TrueForAll(material => material.UPGRADE_MAT != "N" && material.ServesTab(row.TAB_TYPE)),
            ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        Require(materials.TrueForAll(material => material.GRADE == row.GRADE), ERR_CODE_ITEM_GRADE_NOT_SAME);

        smithy.MustSpare(picked);
        smithy.Pay("ITEM_GRADEUP_COST_TYPE", (int)smithy.Listed("ITEM_GRADEUP_COST_VALUE", row.GRADE - 1));
        picked.ForEach(entry => bag.Remove(entry.Item, entry.Count));
        bag.Promote(target, next);
        return new() { _0 = seq, _1 = true, _2 = smithy.Finish("GRADE") };
    }
}
