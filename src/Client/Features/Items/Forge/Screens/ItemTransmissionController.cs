namespace Larkfield;

/// <summary>Transfers the tier of an item to another one of the same name. Costs a number of stones.</summary>
public class ItemTransmissionController : MakeComposeParent
{
    public DataMapper? stone_Dm;

    /// <summary>Names an item whose tier the player can transfer.</summary>
    public Label? giverLabel;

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
        if (giverLabel.Alive())
            giverLabel.text = BestGiver() is { } giver
                ? rk.Texts.Fill("지금 옮길 수 있는 강화: {0} +{1}", giver.Row.ITEM_NAME, giver.TIER) : L.T("지금은 옮길 수 있는 강화가 없습니다.");
    }

    // Returns the item with the highest tier that another item of the same name can take over. Prefers weapons.
    static rk.UserItem? BestGiver()
    {
        var gear = (Items?.getItemList() ?? []).FindAll(owned
            => ItemProvider.IsEquip(owned.Row.ITEM_TYPE) && owned.Row.AVAIL_TIER_TRANSMISSION != "N");
        return gear.Where(giver => giver.LOCKED_YN != "Y" && gear.Exists(other => CanGive(giver, other)))
            .OrderByDescending(giver => giver.Row.ITEM_TYPE == "WEAPON").ThenByDescending(giver => giver.TIER).FirstOrDefault();
    }

    static bool CanGive(rk.UserItem giver, rk.UserItem other)
        => other.ITEM_IDX == giver.ITEM_IDX && other.TIER < giver.TIER && other.MAX_TIER >= giver.TIER;

    // Never suggests to take the tier of what a hero wears.
    internal override bool Suggests(rk.UserItem ui) => target.IS_AVAIL ? !ui.IN_EQUIP_SET
        : Items?.getItemList().Exists(giver => giver.LOCKED_YN != "Y" && !giver.IN_EQUIP_SET && CanGive(giver, ui)) == true;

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
