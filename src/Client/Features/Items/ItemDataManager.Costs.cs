namespace Larkfield;

// Prices that an item in the bag can pay in place of a currency.
public partial class ItemDataManager
{
    public rk.CostTypeValue GetWarpCost()
    {
        var cost = new rk.CostTypeValue
        {
            COST_TYPE = SettingProvider.GlobalSetting.COST_TYPE_TELEPORT,
            COST_VALUE = SettingProvider.GlobalSetting.COST_TELEPORT,
        };
        getCostItem("TELEPORT", ref cost);
        return cost;
    }

    internal void getCostItem(string type, ref rk.CostTypeValue cost)
    {
        if (MainDataManager.unitMgr?.MAIN_UNIT != null
            && Items.FirstOrDefault(owned => owned.ITEM?.ITEM_TYPE == type) is { ITEM_CNT: > 0 } first)
            cost = new() { COST_TYPE = "ITEM", REF_ID = first.ITEM_IDX, COST_VALUE = 1 };
    }
}
