namespace Larkfield.LocalWorld;

public static class VipPrices
{
    /// <summary>Returns the value in LEVEL_ST for this LV_KEY at the player's VIP level, or 0.</summary>
    public static int VipValue(this Player player, string? key) => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_KEY, key)
        .FirstOrDefault(row => row.LV_TYPE == "VIP" && row.LEVEL == player.VipLevel)?.VALUE ?? 0;

    /// <summary>Reduces `amount`, a price or a number of materials, by one of the player's VIP discounts. `key` selects
    /// the discount by its LV_KEY in the table LEVEL_ST.</summary>
    public static int VipReduced(this Player player, string? key, int amount)
    {
        var percent = player.VipValue(key);
        return player.VipLevel == 0 || percent <= 0 ? amount : amount - (int)((long)amount * percent / 100);
    }

    /// <summary>Returns the goods that the player gets for a reward in this stage, with the VIP bonus.</summary>
    public static Goods RewardIn(this Player player, int stageIdx, rk.Reward row)
    {
        var goods = Goods.From(row, player.MainHero?.Level ?? 1);
        return goods.Idx == 0 && !string.IsNullOrEmpty(row.REWARD_CALC)
            && player.Tx.Tables.Find<rk.Stage>(stageIdx) is { STAGE_TYPE: "EXPDUNGEON" or "GOLDDUNGEON" } stage
            ? goods with { Amount = goods.Amount + goods.Amount * player.VipValue($"V_{stage.STAGE_TYPE}_REWARD_UP") / 100 }
            : goods;
    }
}
