using rk;

namespace Larkfield.LocalWorld;

/// <summary>Random draws from the pools of the table GACHA, for boxes and summons.</summary>
static class Draws
{
    /// <summary>Returns a random result from the rows of the table GACHA whose GACHA_IDX is `pool`. If `pickedIdx` is
    /// set, the result is this item. Gear for another hero's class is replaced by the main hero's equivalent.</summary>
    public static Goods From(Player player, int pool, int pickedIdx = 0)
    {
        var (tables, chance) = (player.Tx.Tables, player.Tx.Chance);
        var results = tables.Where((Gacha row) => row.GACHA_IDX, pool)
            .Where(row => row.DELETED_YN != "Y" && (pickedIdx == 0 || ItemsOf(tables, row).Contains(pickedIdx))).ToList();
        if (results.Count == 0)
            throw new CallError(ERR_CODE_ITEM_NO_GACHA_INFO);
        var result = chance.Pick(results, row => row.WEIGHT);
        return result.RESULT_TYPE is "ITEM" or "ITEM_GROUP"
            ? Gear.Fitted(player,
                Goods.Item(pickedIdx != 0 ? pickedIdx : chance.Pick(ItemsOf(tables, result)), Math.Max(1, result.RESULT_CNT)))
            : new(result.RESULT_TYPE!, result.RESULT_VALUE);
    }

    // Returns the items that a row of a random draw can give.
    static List<int> ItemsOf(Tables tables, Gacha row) => row.RESULT_TYPE switch
    {
        "ITEM" => [row.RESULT_VALUE],
        "ITEM_GROUP" =>
        [
            .. tables.Where((rk.Item member) => member.ITEM_GROUP_IDX, row.RESULT_VALUE).Select(member => member.ITEM_IDX)
        ],
        _ => [],
    };
}
