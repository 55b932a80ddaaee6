namespace Larkfield;

/// <summary>A bag slot on the equipment screen. Also used in the lists that open on top of it.</summary>
public class EquipedInfoController : BagSlotTouch
{
    HeroEquipController? hqc => GetComponentAbove<HeroEquipController>();
    ItemDetailInfoController2? idc => GetComponentAbove<ItemDetailInfoController2>();

    public void OnClick()
    {
        if (HandlesTouches && !PopupManager.CheckAutoOpen())
            OpenPopup();
    }

    public override void OpenPopup()
    {
        if (Slot is not { } slot)
            return;
        slot.USER_ITEM.RELATED_INV_SLOT = slot;
        hqc.OrNull()?.selectItem(slot.USER_ITEM);
    }

    public void selectItemForTuto() => OpenPopup();
    public virtual void selectItemINV() => hqc.OrNull()?.selectRune(Slot?.USER_ITEM);
    public void LockItem() { }

    // --- Selecting slots for a bulk action, such as selling them

    public override void selectItem()
    {
        if (!PopupManager.CheckAutoOpen() || Slot is not { } slot || !ItemDataManager.CheckItemSellable(slot.USER_ITEM))
            return;
        if (slot.AUTO_LEFT_CNT > 0)
            Use2();
        else
            UnUse2();
    }

    public void UnUse2() => BulkSale.OrNull()?.removeItem(Slot, true);

    public void Use2()
    {
        if (Slot is { } slot)
            BulkSale.OrNull()?.Offer(slot);
    }

    // --- Crystals

    /// <summary>Inserts this slot's crystal into the selected socket of the item whose details are open.</summary>
    public void selectCrystal()
    {
        if (Slot is { } slot)
            idc.OrNull()?.attachCrystalToItem(slot.USER_ITEM);
    }

    /// <summary>Inserts the crystal shown in the item details into a free socket of this slot's gear.</summary>
    public virtual void SelectTargetToAttach()
    {
        if (Slot is not { } slot || idc is not { } layer)
            return;
        if (slot.USER_ITEM.CRYSTAL_LIST is not { } sockets)
        {
            Log.Error("crystal list is null");
            return;
        }
        layer.setSelectedCrystalSlot(sockets.Find(socket => socket.OPT_ITEM_SEQ == 0 && socket.Accepts(layer.getItem().Row)));
        if (layer.SelectedCrystalSlot == null)
            PopupManager.ToastAlert(L.T("이 크리스탈이 들어가는 빈 홈이 없습니다."));
        else
            layer.attachCrystalToItem2();
    }

    public void showTradePopup()
    {
        if ((this.Bound<rk.UserItem>() ?? Slot?.USER_ITEM) is { } ui && GetComponentAbove<TradeListController>()
            .OrNull()?.CheckRegist() == true)
            GetComponentAbove<TradeRegisterController>().OrNull()?.showTradeEquipItemLayer(ui);
    }
}
