namespace Larkfield;

/// <summary>An item that the player can win in a game mode, such as a dungeon. A tap opens a popup with its sources and
/// properties.</summary>
public class ModeMonsterRWSlotController : Component
{
    [State] public string popupname = "";

    public void ShowRewardPopup()
    {
        if (this.Bound<rk.Item>() is not { } item)
            return;
        popupname = item switch
        {
            { IS_EQUIP_ITEM: true } => "DungeonDropEquipItemPopup",
            { ITEM_TYPE: "BOX" } => "DungeonDropBoxPopup",
            { ITEM_TYPE_DP: "RUNE" or "CRYSTAL" } => "DropRouteRuneCrystalPopup",
            _ => "DropRoutePopup",
        };
        if (PopupManager.showPopup(popupname, isFirst: true) is not { } popup || !popup.Alive())
            return;
        popup.Bind(item);
        popup.GetComponentBelow<DungeonDropEquipItemController>().OrNull()?.SetDropData();
    }
}

/// <summary>Shows the details of a piece of equipment that may drop in a mode.</summary>
public class DungeonDropEquipItemController : Component
{
    public UIGrid? OptionGrid, CrystalGrid;
    public string OptionSlotName = "ItemOptionSlot", ExtraOptionSlotName = "ItemExtraOptionSlot",
        CrystalSlotName = "ItemInfoCrystalSlot";

    /// <summary>A line below the item's options that shows how many random options it gets in addition.</summary>
    public Transform? RandOptCntTF;

    [State] public rk.Item? Item;
    readonly rk.UserItemOpt emptyOpt = new();

    public void SetDropData()
    {
        Item = this.Bound<rk.Item>();
        if (Item == null)
            return;
        if (OptionGrid.Alive())
        {
            if (RandOptCntTF is { } kept && kept.Object.Alive())
                // Move the line with the random options out of the grid, because `Fill` removes all of the grid's
                // children.
                kept.Object.SetParent(Object);
            TradeGrids.Fill(OptionGrid, (OptionSlotName, Item.ORIGINAL_OPTIONS),
                (ExtraOptionSlotName == "" ? OptionSlotName : ExtraOptionSlotName, Item.EXTRA_OPTIONS));
            if (RandOptCntTF is { } line && line.Object.Alive())
            {
                line.Object.SetParent(OptionGrid.Object);
                OptionGrid.Reposition(true);
            }
        }
        TradeGrids.Fill(CrystalGrid, (CrystalSlotName, Enumerable.Repeat(emptyOpt, Item.C_SCK_CNT_MAX)));
    }
}
