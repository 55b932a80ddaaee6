namespace Larkfield;

/// <summary>Transfers the tier of an item to another one of the same name. Costs a number of stones.</summary>
public class ItemTransmissionController : MakeComposeParent
{
    public DataMapper? stone_Dm;

    rk.Item? stone;

    protected override string Mode => "TRANSMISSION";
    protected override int MaterialPlaces => 1;
    protected override bool IsReady => ToItem.IS_AVAIL && FromItem.IS_AVAIL;

    static rk.UserItem ToItem => target;
    rk.UserItem FromItem => subMaterials.FirstOrDefault() ?? EMPTY;

    protected override (string, string) MaterialQuery(ListController list)
        => ("getInvenSlotListByItemTypeGrade", $"{target.TAB_TYPE},{target.Row.ITEM_GRADE}");

    protected override rk.Item? WantedIn(DataMapper slot) => target.Row;

    protected override rk.UserItem Expected()
    {
        var result = ToItem.clone();
        result.TIER = Math.Max(ToItem.TIER, FromItem.TIER);
        return result;
    }

    protected override void OnCreated()
    {
        stone = MainDataProvider.getItemProvider()?.getInfo(Settings.TRANSMISSION_MATERIAL_IDX);
        if (stone != null)
            stone.REQ_MATERIAL_CNT = Settings.TRANSMISSION_MATERIAL_CNT;
    }

    protected override void setData()
    {
        base.setData();
        ShowCost(Settings.COST_TYPE_TRANSMISSION, Settings.COST_TRANSMISSION);
        if (stone != null)
            stone_Dm.OrNull()?.setData(stone);
    }

    public void ResetMaterial() => ResetMaterials(null);

    public void TierTransmission()
    {
        if (Require(ToItem.ITEM_SEQ != 0 && FromItem.ITEM_SEQ != 0, "사용하려는 아이템이 유효하지 않습니다..")
            && Require(IsReady, WrongState)
            && CostUtil.checkCostAndGo(Settings.COST_TYPE_TRANSMISSION, Settings.COST_TRANSMISSION)
            && RequireKnown(stone) && RequireStones(stone!))
            Items?.TierTransmission(ToItem.ITEM_SEQ, FromItem.ITEM_SEQ, reset, DropMaterials);
    }

    static bool RequireStones(rk.Item stone) => Require(stone.IS_MATERIAL_ENOUGH,
        rk.Texts.Fill("{0}이 부족합니다", stone.ITEM_NAME),
        rk.Texts.Fill("{0} 부족", stone.ITEM_NAME));
}
