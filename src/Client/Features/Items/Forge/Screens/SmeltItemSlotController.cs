namespace Larkfield;

/// <summary>A bag slot in the forge. A tap picks or unpicks its item, for the forge or for an open bulk sale. Holding
/// it shows details of the item.</summary>
public class SmeltItemSlotController : BagSlotTouch
{
    rk.InvenSlot inv => Slot ?? ItemDataManager.EMPTY_INV;
    MakeComposeParent? parent => GetComponentAbove<MakeComposeParent>();

    protected override bool TakesTouches => true;

    public override void selectItem() => ItemSelected();
    public void reloadData() => Object.GetComponent<DataMapper>().OrNull()?.reloadData();

    public override void OpenPopup()
    {
        if (inv.USER_ITEM is not { ITEM_SEQ: not 0 } item || GetComponentAbove<SmeltPopupController>() is not { } popupController)
            return;
        if (item.IS_SELECTED_ITEM)
            popupController._OpenEquippedItemLayer(item);
        else
            popupController._OpenInvenItemLayer(item);
    }

    public void ItemSelected()
    {
        if (inv.USER_ITEM is not { ITEM_SEQ: not 0 } item)
            return;
        if (PopupManager.CheckAutoOpen())
            PickForSale(item);
        else if (item.IS_SELECTED_ITEM && !item.IsStack)
            UnUse();
        else if (!item.IS_SELECTED_ITEM && !item.IS_AVAIL)
            PopupManager.showAlertPopup(L.T("사용 불가"), item.POPUP_MSG);
        else if (item.LEFT_CNT > 0)
            Use();
    }

    public void UnUse() => parent.OrNull()?.removeItem(inv.USER_ITEM, true, true);

    public void Use()
    {
        var (screen, item, main) = (parent, inv.USER_ITEM, MakeComposeParent.mainTarget);
        if (!screen.Alive() || item.ITEM_SEQ == 0 || screen.MAX_MATERIAL_CNT > 0
            && screen.getListCount() >= screen.MAX_MATERIAL_CNT)
            return;
        switch (screen)
        {
            case ItemLevelUpController levelController when levelController.getLeftExp(out var exp) && exp <= 0:
                PopupManager.showAlertPopup(L.T("최대 레벨"), L.T("더 이상 추가할 수 없습니다."));
                break;
            case ItemLevelUpController:
                ItemBuildOrCrystal(item, main, checkGrade: true, checkFusion: true, Pick);
                break;
            case ItemGradeChangeController:
                ItemBuildOrCrystal(item, main, checkGrade: false, checkFusion: true, Pick);
                break;
            case ItemFusionController fusionController:
                if (fusionController.MaxCountCheck(item.Row.ITEM_SUB_TYPE))
                    ItemBuildOrCrystal(item, main, checkGrade: true, checkFusion: false, Pick);
                break;
            default:
                Pick();
                break;
        }

        void Pick() => screen.OrNull()?.addItem(item, true);
    }

    /// <summary>Calls `cb`. If the material is valuable, asks the player for confirmation first.</summary>
    public static void ItemBuildOrCrystal(rk.UserItem item, rk.UserItem main, bool checkGrade, bool checkFusion, Action cb)
    {
        if (main.IS_AVAIL && ForgeWarnings.About(item, main, checkGrade, checkFusion) is not "" and var reasons)
            PopupManager.showConfirmPopup2(L.T("아이템 사용 경고"), L.T("선택한 장비에 아래의 경우가 포함되어 있습니다.\n진행하시겠습니까?"),
                reasons, cb, popupName: reasons.Split('\n').Length > 2 ? "ItemWarningsPopup" : "NormalConfirmPopup2");
        else
            cb();
    }

    // --- During a bulk sale

    void PickForSale(rk.UserItem item)
    {
        if (!ItemDataManager.CheckItemSellable(item))
            return;
        if (inv.AUTO_LEFT_CNT > 0)
            Use2();
        else
            UnUse2();
    }

    public void UnUse2() => BulkSale.OrNull()?.removeItem(inv, true);

    public void Use2()
    {
        // Keep the slot: the list may bind this object to another one while the player chooses the count.
        var slot = inv;
        if (slot.USER_ITEM.IsStack)
            ItemDialogs.Open<SellItemCheckController>("SellConfirmPopup3").OrNull()?.SetSellItemInfo(slot,
                slot.AUTO_LEFT_CNT, Pick);
        else if (slot.ITEM_SEQ != 0)
            Pick(1);

        void Pick(int count)
        {
            if (BulkSale is { } sale && !sale.addItem(slot, count, out var refusal) && !string.IsNullOrEmpty(refusal))
                PopupManager.showAlertPopup2(L.T("아이템 선택"), refusal);
        }
    }
}
