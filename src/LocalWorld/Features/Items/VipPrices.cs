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
}
