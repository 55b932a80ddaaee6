namespace Larkfield;

// Inserts crystals into gear. The player can start from the gear and pick a crystal, or from a crystal and pick the
// gear.
public partial class ItemDetailInfoController2
{
    const string NoCrystalsInBulkSale = "일괄 판매 중에는 크리스탈을 장착/해제할 수 없습니다.";

    /// <summary>The list of crystals that fit the selected socket, and the list of gear with a socket for the selected
    /// crystal.</summary>
    public SceneObject? CrystalSelectLayer, AvailItemListLayer;
    [State] public rk.UserItemOpt? SelectedCrystalSlot;

    public void setSelectedCrystalSlot(rk.UserItemOpt? socket) => SelectedCrystalSlot = socket;
    public void ResetSelectedCrystalSlot() => Mark(SelectedCrystalSlot, false);

    static void Mark(rk.UserItemOpt? socket, bool isSelected)
    {
        socket?.IS_SELECTED_CRYSTAL = isSelected;
        Guard.Run(() => socket?.DoMapperUpdate());
    }

    public string getAttachedCrystalName(rk.UserItem ui) => ui.CRYSTAL_LIST is not { Count: > 0 } sockets ? ""
        : !ui.ATTACHED_CRYSTAL_EXIST ? L.T("장착중인 크리스탈이 없습니다.") + "\n"
        : string.Concat(sockets.Where(socket => socket.OPT_ITEM_SEQ != 0)
            .Select(socket => rk.Texts.Fill("{0} (장착중)\n", socket.ITEM?.ITEM_NAME)));

    public void showAvailItemListLayer()
    {
        if (AvailItemListLayer.OrNull()?.GetComponent<AvailItemListController>() is not { } list
            || getItem().Row.ITEM_TYPE?.Split('_') is not [_, var tab, ..])
            return;
        list.Object.SetActive(true);
        list.setFilter(tab);
    }

    /// <summary>Called when a socket is clicked. Offers crystals for an empty socket, or removal of the crystal from a
    /// filled one.</summary>
    public void showCrystalLayer(rk.UserItemOpt? socket)
    {
        if (ItemDialogs.RefuseInBulkSale("크리스탈 장착/해제 불가", NoCrystalsInBulkSale) || socket == null)
            return;
        ResetSelectedCrystalSlot();
        Mark(SelectedCrystalSlot = socket, true);
        CrystalSelectLayer.OrNull()?.SetActive(socket.OPT_ITEM_SEQ == 0);
        if (socket.OPT_ITEM_SEQ > 0)
            AskToDetach(socket);
        else if (CrystalSelectLayer.Alive())
        {
            hec.OrNull()?.CloseTheOtherOne(Object);
            CrystalSelectLayer.GetComponent<CrystalListController>().OrNull()?.setTargetOption(socket);
        }
    }

    void AskToDetach(rk.UserItemOpt socket)
    {
        if (socket.ITEM is not { } crystal)
        {
            Log.Error("no uio Item");
            return;
        }
        var cost = new rk.CostTypeValue { COST_TYPE = crystal.TAKE_OFF_COST_TYPE, COST_VALUE = Items.DetachCost(crystal) };
        ItemDialogs.AskCost("크리스탈 해제", "크리스탈을 해제하시겠습니까?", cost, "RuneCrystalCostConfirmPopup",
            () => Items.detachCrystalFromItem(socket, socket.OPT_SEQ, Close, () => this.OrNull()?.Refresh()),
            ResetSelectedCrystalSlot);
    }

    /// <summary>Inserts a crystal into the selected socket of the displayed gear.</summary>
    public void attachCrystalToItem(rk.UserItem crystal)
    {
        if (SelectedCrystalSlot is not { } socket)
        {
            Log.Error("select crystal is null");
            return;
        }
        AskToAttach(socket, crystal, crystal.Row.ITEM_NAME, () =>
        {
            CrystalSelectLayer.OrNull()?.SetActive(false);
            this.OrNull()?.Refresh();
        });
    }

    /// <summary>Inserts the displayed crystal into the selected socket.</summary>
    public void attachCrystalToItem2()
    {
        if (!ItemDialogs.RefuseInBulkSale("크리스탈 장착/해제", NoCrystalsInBulkSale) && SelectedCrystalSlot is { } socket)
            AskToAttach(socket, getItem(), socket.MAIN_ITEM?.Row.ITEM_NAME, Close);
    }

    static void AskToAttach(rk.UserItemOpt socket, rk.UserItem crystal, string? name, Action done)
        => PopupManager.showBoundedAlertPopup2(socket.MAIN_ITEM?.TRADE_YN, L.T("크리스탈 장착"), null,
            rk.Texts.Fill("[{0}]\n 장비에 크리스탈을 장착하시겠습니까?", name),
            L.T("[미귀속]장비에 크리스탈을 장착하면 캐릭터에 귀속되어 거래가 불가능합니다."), L.T("크리스탈 해제 시 골드가 필요합니다."), L.T("장착"), "",
            () => Items.attachCrystalToItem(socket, socket.OPT_SEQ, crystal.ITEM_SEQ, done))
            .OrNull()?.GetComponentBelow<StepHand>().OrNull()?.condition = "CRYSTAL_SET";
}
