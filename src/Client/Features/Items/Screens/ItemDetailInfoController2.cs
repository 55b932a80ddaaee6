namespace Larkfield;

/// <summary>The item panel of the equipment screen, with all actions for the displayed item.</summary>
public partial class ItemDetailInfoController2 : Component
{
    /// <summary>Whether the hero's model wears the item as a preview while the panel is open.</summary>
    public bool TempEquip;
    public UITableReposition[]? tableRepositions;

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static long HeroSeq => MainDataManager.unitMgr!.getMainUnit().UNIT_SEQ;

    HeroEquipController? hec => GetComponentAbove<HeroEquipController>();

    public rk.UserItem getItem() => this.Bound<rk.UserItem>() ?? this.Bound<rk.InvenSlot>()?.USER_ITEM ?? ItemDataManager.EMPTY;

    protected override void OnEnabled()
    {
        CrystalSelectLayer.OrNull()?.SetActive(false);
        AvailItemListLayer.OrNull()?.SetActive(false);
        RepositionTables();
        setItem();
    }

    protected override void OnDisabled()
    {
        SelectedCrystalSlot?.IS_SELECTED_CRYSTAL = false;
        if (hec is not { IsActiveAndEnabled: true } screen)
            return;
        screen.AllowSwipe(true);
        if (TempEquip)
            screen.drawTempUnit(null);
    }

    public void setItem()
    {
        var ui = getItem();
        if (!TempEquip || hec is not { } screen || ui is not { ITEM_SEQ: not 0, Row.AVAIL_EQUIP: "Y" }
            || ui.Row.ITEM_CATEGORY2 is "CRYSTAL" or "RUNE" || !ui.Row.Fits(screen.getUnitInfo().HERO_IDX))
            return;
        if (ui.Row.ITEM_TYPE == "RIDE")
            screen.collection_controller.OrNull()?.IsRealRide = false;
        screen.drawTempUnit(ui);
    }

    /// <summary>Called after the items were synchronised with the server. Updates the displayed item, or closes the
    /// panel if the item no longer exists.</summary>
    public void Refresh()
    {
        if (Items.getUserItemInfo(getItem().ITEM_SEQ) is not { } current)
        {
            Close();
            return;
        }
        current.RELATED_INV_SLOT = getItem().RELATED_INV_SLOT;
        Object.Bind(current);
    }

    public void Close() => this.OrNull()?.Object.SetActive(false);
    public void SetPopupActivation(string name, bool status) => hec.OrNull()?.ChangePopupActivation(name, status);
    public void drawDropRewardList(SceneObject? popup, rk.UserItem? ui) => Log.Error("사용하지 않습니다.");

    public void RepositionTables()
    {
        foreach (var table in tableRepositions ??= [.. Object.GetComponentsBelow<UITableReposition>(includeInactive: true)])
            table.OrNull()?.Reposition();
    }

    // --- Putting the item on the hero, taking it off, and using it

    public void doEquip()
    {
        if (ItemDialogs.RefuseInBulkSale("장착 불가", "일괄 판매 중에는 아이템을 장착할 수 없습니다."))
            return;
        var ui = getItem();
        switch (ui.Row.ITEM_CATEGORY2)
        {
            case "EQUIP" or "COLLECTION" when ui.Row.AVAIL_EQUIP == "N":
                ItemDialogs.Alert("장착 불가", "장착할 수 없는 장비입니다.");
                break;
            case "EQUIP" or "COLLECTION" when hec is { } screen:
                Confirm(ui, "아이템 장착", "[미귀속]아이템을 장착하면 캐릭터에 귀속되어 거래가 불가능합니다.",
                    () => Items.attachItemToUnit(HeroSeq, ui, screen.GetSettingIdx(),
                        () => FinishWearing(screen, ui, isOn: true)));
                break;
            case "RUNE" when !ItemDialogs.RefuseIfLocked("RUNE"):
                VLTabManager.setTabMenu("HERO_RUNE", ui.Row.ITEM_TYPE!);
                Close();
                MainSceneItem.LoadScenes("UI_Hero_Rune", true, null, true);
                break;
            case "CRYSTAL":
                hec.OrNull()?.CloseOnlyEquipLayer();
                showAvailItemListLayer();
                break;
        }
    }

    static void Confirm(rk.UserItem ui, string title, string note, Action wear)
        => PopupManager.showBoundedAlertPopup(ui.TRADE_YN, L.T(title), sub_msg: L.T(note), ok_btn_label: L.T("장착"),
            cancel_btn_label: "", cb: wear);

    public void doDeEquip()
    {
        if (ItemDialogs.RefuseInBulkSale("해제 불가", "일괄 판매 중에는 아이템을 해제할 수 없습니다.") || hec is not { } screen)
            return;
        var ui = getItem();
        Items.detachItemFromUnit(ui, HeroSeq, screen.GetSettingIdx(), () => FinishWearing(screen, ui, isOn: false));
    }

    void FinishWearing(HeroEquipController screen, rk.UserItem ui, bool isOn)
    {
        if (!screen.Alive())
            return;
        Close();
        screen.setEquipSlots();   // must come first, because the code below takes the mount from its equipment slot
        if (ui.Row.ITEM_TYPE != "RIDE" || screen.collection_controller is not { } collection)
            return;
        if (isOn)
            collection.Ride();
        else
            collection.UnRide();
    }

    public void doRuneEquip()
    {
        var rune = getItem();
        Confirm(rune, "룬 장착", "[미귀속]룬을 장착하면 캐릭터에 귀속되어 거래가 불가능합니다.", () => Items.addRuneToUnit(rune.ITEM_SEQ, HeroSeq, () =>
        {
            Close();
            ItemDialogs.TellRunesChanged();
        }));
    }

    public void doRuneDeEquip() => ItemDialogs.AskToTakeOffRune(getItem(), "RuneCrystalCostConfirmPopup", Close, Close);

    public void UseItem()
    {
        if (ItemDialogs.RefuseInBulkSale("사용 불가", "일괄 판매 중에는 아이템을 사용할 수 없습니다."))
            return;
        var ui = getItem();
        var isBox = ui.Row.USE_TYPE == "GACHA";
        var room = 1;
        if (isBox && ui.ITEM_CNT >= 2 && !HasRoomForBoxes(ui, out room))
            return;
        if (ui.Row.ITEM_SUB_TYPE == "PICK")
            ItemDialogs.Open<UseGachaPickController>("SelectItemFromBoxPopup").OrNull()?.setData(ui, Close);
        else if (room != 1)
            ItemDialogs.Open<UseGachaCountController>("StackCountPopup").OrNull()?.InitUserItem(ui, room, Close);
        else
            ItemDialogs.AskToUse(ui, "인벤토리 {0}칸을 확장하시겠습니까?\n(최대 {1}칸까지 적용됩니다.)",
                isBox ? () => Items.useItems(ui.ITEM_SEQ, 0, 1, Close) : () => Items.useItem(ui.ITEM_SEQ, Close));
    }

    // Checks whether the bag has room for the contents of the boxes, and tells the player if not. `room` is the number
    // of free slots, or 0 for boxes that contain no items.
    static bool HasRoomForBoxes(rk.UserItem boxes, out int room)
    {
        room = 0;
        if (MainDataProvider.getGachaProvider() is not { } gachas || !gachas.IsItemGacha(boxes, out var isCollection))
            return true;
        room = isCollection
            ? ItemDataManager.Capacity(ItemDataManager.CollectionBag) - Items.getCollectionInvenItemList("").Count
            : ItemDataManager.Capacity(ItemDataManager.MainBag) - Items.getInvenSlotSize();
        if (room < 1)
            ItemDialogs.Alert("인벤토리 부족",
                isCollection ? "컬렉션 인벤토리가 부족합니다." : RkErrors.ErrString[RkErrors.ERR_CODE_ITEM_NO_INVEN_SPACE]);
        return room > 0;
    }

    // --- Selling and locking

    public void SellItem()
    {
        if (ItemDialogs.RefuseInBulkSale("판매 불가", "일괄 판매 중에는 아이템을 따로 판매할 수 없습니다."))
            return;
        var ui = getItem();
        if (ui.ITEM_IDX == 0)
            Log.Error("no item");
        else if (!ItemDataManager.CheckItemSellable(ui))
            return;
        else if (ui.IsStack)
            ItemDialogs.AskHowManyToSell(ui, ui.TOTAL_CNT, Close);
        else
            ItemDialogs.AskToSell(ui, SaleWarning(ui), () => Items.sellItem(ui, 1, true, Close));
    }

    internal static string SaleWarning(rk.UserItem ui)
    {
        var settings = SettingProvider.GlobalSetting;
        (bool Applies, string Word)[] kinds = [(ui.Row.IS_MASTERPIECE == "Y", "명품화"), (ui.Row.GRADE >= 4, "영웅 등급 이상")];
        (bool Applies, string Word)[] work =
            [(ui.LEVEL > settings.BASE_LEVEL_VALUE, "레벨업"), (ui.TIER > settings.BASE_TIER_VALUE, "강화"),
                (ui.ATTACHED_CRYSTAL_EXIST, "크리스탈이 장착")];
        var words = string.Join(',', kinds.Concat(work).Where(mark => mark.Applies).Select(mark => L.T(mark.Word)));
        return words == "" ? ""
            : rk.Texts.Fill(work.Any(mark => mark.Applies) ? "선택된 아이템은 [{0}]된 아이템 입니다." : "선택된 아이템은 [{0}] 아이템 입니다.", words);
    }

    public void LockItem()
    {
        if (ItemDialogs.RefuseInBulkSale("잠금 불가", "일괄 판매 중에는 아이템을 잠글 수 없습니다."))
            return;
        if (getItem() is not { ITEM_SEQ: not 0, Row.ITEM_CATEGORY2: "EQUIP" or "COLLECTION" } ui)
        {
            ItemDialogs.Alert("잠금 불가", "잠금 기능이 제공되지 않는 아이템입니다");
            return;
        }
        Items.setLockedItem(ui.ITEM_SEQ, changed =>
        {
            if (changed.LOCKED_YN == "Y")
                ItemDialogs.Alert("잠금 처리 완료", "아이템이 잠금 처리되었습니다.");
            else
                ItemDialogs.Alert("잠금 해제 처리 완료", "아이템 잠금이 해제되었습니다.");
            this.OrNull()?.Refresh();
            MainDataManager.unitMgr?.Fire("onItemListReloadData");
        });
    }

    // --- Navigation to other screens

    public void goLevelUp()
    {
        if (!ItemDialogs.RefuseInBulkSale("이동 불가", "일괄 판매 중에는 대장간으로 이동할 수 없습니다.")
            && !ItemDialogs.RefuseIfLocked("MAIN_FORGE", "ITEMLEVELUP"))
            OpenForge("UI_Make", "SMELT", "LEVELUP", "SMELT_INVEN");
    }

    public void goCompose()
    {
        var mode = getItem().Row.ITEM_CATEGORY2;
        if (!ItemDialogs.RefuseInBulkSale("이동 불가", "일괄 판매 중에는 연금술로 이동할 수 없습니다.")
            && !ItemDialogs.RefuseIfLocked("MAIN_COMPOSE", "COMPOSE" + mode))
            OpenForge("UI_Compose", "COMPOSE", mode, "COMPOSE_INVEN_" + mode);
    }

    void OpenForge(string scene, string modeTabs, string mode, string bagTabs)
    {
        if (getItem() is not { ITEM_SEQ: not 0 } ui)
            return;
        MakeComposeParent.tabName = mode;
        MakeComposeParent.setMainTarget(ui);
        VLTabManager.setTabMenu(modeTabs, mode);
        VLTabManager.setTabMenu(bagTabs, ui.Row.ITEM_TYPE_INVEN_DP);
        Close();
        MainSceneItem.LoadScenes(scene, true, null, true);
    }

    public void MoveCollectionUI()
    {
        if (!ItemDialogs.RefuseInBulkSale("이동 불가", "일괄 판매 중에는 컬렉션 도감으로 이동할 수 없습니다.")
            && !ItemDialogs.RefuseIfLocked("MAIN_COLLECTION", "SKIN_COLLECTION") && getItem() is { ITEM_IDX: not 0 } ui)
            MainDataManager.getCollectionDataManager()?.MoveCollectionUI(ui.ITEM_IDX);
    }
}
