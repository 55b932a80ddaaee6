namespace Larkfield.LocalWorld;

public static class VipPrices
{
    /// <summary>What LEVEL_ST gives the player's VIP level under this key; 0 for nothing.</summary>
    public static int VipValue(this Player player, string? key) => player.Tx.Tables.Where((rk.LevelSt row) => row.LV_KEY, key)
        .FirstOrDefault(row => row.LV_TYPE == "VIP" && row.LEVEL == player.VipLevel)?.VALUE ?? 0;

    /// <summary>A reward of the experience or gold dungeon, with what LEVEL_ST adds at the player's VIP level. Things stay
    /// as they are.</summary>
    public static Goods VipRaised(this Player player, rk.Stage? stage, Goods reward)
        => stage?.STAGE_TYPE is not ("EXPDUNGEON" or "GOLDDUNGEON") || reward.Idx != 0 ? reward
            : reward with { Amount = reward.Amount + reward.Amount * player.VipValue($"V_{stage.STAGE_TYPE}_REWARD_UP") / 100 };

    /// <summary>A price or a count of materials, less the per cent that LEVEL_ST gives the player's VIP level under
    /// this key.</summary>
    public static int VipReduced(this Player player, string? key, int amount)
    {
        var percent = player.VipValue(key);
        return player.VipLevel == 0 || percent <= 0 ? amount : amount - (int)((long)amount * percent / 100);
    }
}
