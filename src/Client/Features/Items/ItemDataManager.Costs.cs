namespace Larkfield;

// Prices that can be paid with an item instead of a currency, and VIP discounts on prices.
public partial class ItemDataManager
{
    public rk.CostTypeValue GetWarpCost()
        => CostOrItem("TELEPORT", SettingProvider.GlobalSetting.COST_TYPE_TELEPORT, SettingProvider.GlobalSetting.COST_TELEPORT);

    public rk.CostTypeValue GetRebirthCost()
        => CostOrItem("REBIRTH", SettingProvider.GlobalSetting.COST_TYPE_REBIRTH, SettingProvider.GlobalSetting.COST_REBIRTH);

    rk.CostTypeValue CostOrItem(string itemType, string? costType, int costValue)
    {
        var cost = new rk.CostTypeValue { COST_TYPE = costType, COST_VALUE = costValue };
        getCostItem(itemType, ref cost);
        return cost;
    }

    internal void getCostItem(string type, ref rk.CostTypeValue cost)
    {
        if (MainHero != null && userItemList.Find(owned => owned.Row.ITEM_TYPE == type) is { ITEM_CNT: > 0 } first)
            cost = new() { COST_TYPE = "ITEM", REF_ID = first.ITEM_IDX, COST_VALUE = 1 };
    }

    public int getVipReduceItemValue(string vip_key, int origin_cnt)
    {
        if (Server.userInfo is not { VIP_LV: not 0 and var level }
            || MainDataProvider.getLevelStatProvider()?.getLevelStat("VIP", vip_key, level) is not { VALUE: > 0 and var percent })
            return origin_cnt;
        var reduce = (int)Math.Floor((double)origin_cnt * percent / 100);
        if (reduce >= 0)
            return origin_cnt - reduce;
        Log.Error("reduce cnt is less than 0");
        return origin_cnt;
    }
}
