namespace Larkfield.LocalWorld;

public static class VipPrices
{
    /// <summary>Returns the value that LEVEL_ST has for this LV_KEY and the player's VIP level, or 0.</summary>
    public static int VipValue(this Player player, string? key) => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_KEY, key)
        .FirstOrDefault(row => row.LV_TYPE == "VIP" && row.LEVEL == player.VipLevel)?.VALUE ?? 0;

    /// <summary>Reduces a price or a count of materials by `VipValue` per cent.</summary>
    public static int VipReduced(this Player player, string? key, int amount)
    {
        var percent = player.VipValue(key);
        return player.VipLevel == 0 || percent <= 0 ? amount : amount - (int)((long)amount * percent / 100);
    }

    /// <summary>Returns what a row of REWARD gives in a stage. In the dungeons of experience and of gold, the VIP level
    /// raises amounts that a formula gives.</summary>
    public static Goods RewardIn(this Player player, int stageIdx, rk.Reward row)
    {
        var goods = Goods.From(row, player.MainHero?.Level ?? 1);
        return goods.Idx == 0 && !string.IsNullOrEmpty(row.REWARD_CALC)
            && player.Tx.Tables.Find<rk.Stage>(stageIdx) is { STAGE_TYPE: "EXPDUNGEON" or "GOLDDUNGEON" } stage
            ? goods with { Amount = goods.Amount + goods.Amount * player.VipValue($"V_{stage.STAGE_TYPE}_REWARD_UP") / 100 }
            : goods;
    }
}
