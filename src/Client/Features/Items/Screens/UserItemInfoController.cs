namespace Larkfield;

/// <summary>Contains the click handlers of buttons that belong to an item or a crystal socket, such as the one that
/// sells the item.</summary>
public class UserItemInfoController : Component
{
    static ItemDataManager Items => MainDataManager.itemMgr!;

    ItemDetailInfoController? itemDetail => GetComponentAbove<ItemDetailInfoController>();
    HeroEquipController? hqc => GetComponentAbove<HeroEquipController>();
    rk.UserItemOpt? Socket => this.Bound<rk.UserItemOpt>();

    protected override void OnStarted()
    {
        if (GetComponent<DataMapper>() is { } mapper)
            itemDetail.OrNull()?.addCurrentCrystalSlot(mapper);
    }

    public rk.UserItem getUserItem() => this.Bound<rk.UserItem>() ?? ItemDataManager.EMPTY;
    public void setAlchemyCrystal(rk.UserItem ui) => Object.Bind(ui);

    public void showUserItemInfo()
    {
        if (hqc is { } screen)
            screen.selectItem(this.Bound<rk.InvenSlot>()?.USER_ITEM);
        else
            Log.Warning("no hqc exist");
    }

    public void showInvenItemInfo()
        => GetComponentAbove<InvenDetailInfoController>().OrNull()?.setDetailInfo(this.Bound<rk.InvenSlot>());
    public void moveToInven() => Items.moveInven(getUserItem().ITEM_SEQ, "INV", PopupManager.CloserOfFront());
    public void useItem() => Items.useItem(getUserItem().ITEM_SEQ, PopupManager.CloserOfFront());

    public void sellUserItem()
    {
        var ui = getUserItem();
        var question = L.T("선택한 아이템을 판매 하시겠습니까?");
        if (Items.getUserItemCountByInvenType(ui.ITEM_IDX, "") == 0)
            ItemDialogs.Alert("아이템 없음", "이미 판매했거나 아이템이 없습니다.");
        else if (!ui.IsStack)
            ItemDialogs.AskToSell(ui, question, () => Items.sellItem(ui, 1, true, null));
        else
            PopupManager.showConfirmPopup(L.T("아이템 판매"), question, popupName: "SellItemCountPopup").OrNull()
                ?.GetComponent<ItemCountController>().OrNull()?.setData(ui);
    }

    // --- Sockets

    public void SelectCrystalOption() => GetComponentAbove<ItemDetailInfoController2>().OrNull()?.showCrystalLayer(Socket);

    /// <summary>Selects the socket that this slot shows. If the item belongs to the player, opens the list of crystals
    /// for it.</summary>
    public void SelectCrystalOption2()
    {
        if (hqc is not { } screen || itemDetail is not { } popup || !popup.crystalListGO.Alive() || Socket is not { } socket)
            return;
        Items.setSelectedCrystalSlot(socket.SLOT_IDX);
        if (socket.USER_SEQ == Session.vsession?.userInfo?.USER_SEQ)
        {
            if (popup.crystalListGO_side == ItemDetailInfoController.SIDE.NONE)
                return;
            popup.crystalListGO.Transform.LocalPosition
                = popup.crystalListGO_side == ItemDetailInfoController.SIDE.RIGHT ? popup.rightPos : popup.leftPos;
            screen.selectItemCrystalSlot(socket, popup.crystalListGO);
        }
        popup.reloadCrystalSlots();
    }

    // --- Buttons on the market's screens

    public void SelectTradeCrystalOption()
        => GetComponentAbove<TradeEquipInfoPopoupController>().OrNull()?.showCrystalLayer(Socket);

    public void showTradePopup()
    {
        if (GetComponentAbove<TradeListController>().OrNull()?.CheckRegist() == true)
            GetComponentAbove<TradeRegisterController>().OrNull()?.showTradeItemLayer(getUserItem());
    }
}
