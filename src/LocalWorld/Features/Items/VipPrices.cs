namespace Larkfield.LocalWorld;

public static class VipPrices
{
    /// <summary>What LEVEL_ST gives the player's VIP level under this key; 0 for nothing.</summary>
    public static int VipValue(this Player player, string? key) => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_KEY, key)
        .FirstOrDefault(row => row.LV_TYPE == "VIP" && row.LEVEL == player.VipLevel)?.VALUE ?? 0;

    /// <summary>A price or a count of materials, less the per cent that LEVEL_ST gives the player's VIP level under
    /// this key.</summary>
    public static int VipReduced(this Player player, string? key, int amount)
    {
        var percent = player.VipValue(key);
        return player.VipLevel == 0 || percent <= 0 ? amount : amount - (int)((long)amount * percent / 100);
    }

    /// <summary>What a row of REWARD gives in or for a stage: VIP levels raise the amounts that the row's formula gives in
    /// the experience and the gold dungeon.</summary>
    public static Goods RewardIn(this Player player, int stageIdx, rk.Reward row)
    {
        var goods = Goods.From(row, player.MainHero?.Level ?? 1);
        return goods.Idx == 0 && !string.IsNullOrEmpty(row.REWARD_CALC)
            && player.Tx.Tables.Find<rk.Stage>(stageIdx) is { STAGE_TYPE: "EXPDUNGEON" or "GOLDDUNGEON" } stage
            ? goods with { Amount = goods.Amount + goods.Amount * player.VipValue($"V_{stage.STAGE_TYPE}_REWARD_UP") / 100 }
            : goods;
    }
}
