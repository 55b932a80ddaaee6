namespace Larkfield;

/// <summary>Sells all selected items in one request.</summary>
public class AutoSellPopupController : AutoFunctionParent
{
    const string Title = "아이템 일괄판매";

    public Label? TotalCount, TotalValue;

    static rk.GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    // Properties of items that need a warning before a sale.
    static readonly (string Line, Predicate<rk.UserItem> Applies)[] Warnings =
    [
        ("○ PvP 장비", ui => ui.Row.ITEM_SUB_TYPE == "PVP"),
        ("○ 크리스탈이 장착된 장비", ui => ui.ATTACHED_CRYSTAL_EXIST),
        ("○ 강화가 된 장비", ui => ui.TIER > Settings.BASE_TIER_VALUE),
        ("○ 레벨업이 된 장비", ui => ui.LEVEL > Settings.BASE_LEVEL_VALUE),
        ("○ 강화등급 A 장비", ui => ui.MAX_TIER == 12),
        ("○ 강화등급 S 장비", ui => ui.MAX_TIER == 15),
    ];

    public override void OnEvent()
    {
        TotalCount.OrNull()?.text = rk.Texts.Fill("[55E800FF]{0}개[-] 선택 ", getTotalCnt());
        TotalValue.OrNull()?.text = rk.Texts.Number(getTotalCost());
    }

    public override List<rk.InvenSlot> getFilteredList() =>
    [
        .. MainDataManager.itemMgr!.getInvenSlotListByTabTypes(TYPE)
            .Where(slot => slot.AUTO_LEFT_CNT > 0 && slot.ITEM.GRADE <= rk.ItemGrades.NumberOf(GRADE)
                && IsPlain(slot.USER_ITEM) && IsOnShownTab(slot))
            .OrderByDescending(slot => slot.ITEM.ITEM_GRADE, StringComparer.Ordinal),
    ];

    // Whether an item may be selected without asking: not locked, worn, upgraded or otherwise special, no better than
    // what the hero wears, and no healing potion.
    static bool IsPlain(rk.UserItem ui)
        => ui is { LOCKED_YN: "N", SETTING_TYPE: "NONE", ATTACHED_CRYSTAL_EXIST: false, IS_UPGRADE: false }
            && ui.Row is { IS_MASTERPIECE: "N", ITEM_SUB_TYPE: not "PVP", USE_TYPE: not "HEAL", SELL_COST_TYPE.Length: > 0 }
            && ui.LEVEL <= Settings.BASE_LEVEL_VALUE && ui.TIER <= Settings.BASE_TIER_VALUE;

    bool IsOnShownTab(rk.InvenSlot slot) => mng.OrNull()?.now_tabKey switch
    {
        "EQUIP" or "COLLECTION" => slot.BIG_TAB_TYPE == mng!.now_tabKey,
        "RUNE" or "CRYSTAL" => slot.TAB_TYPE == mng!.now_tabKey,
        "LEVELUP" or "GRADE" or "TIER" or "TRANSMISSION" or "CHANGE" or "MASTERPIECE"
            => slot.TAB_TYPE is "WEAPON" or "ARMOR" or "ACCESSORY",
        _ => true,
    };

    public void DoSell()
    {
        var items = selectList.ConvertAll(slot => slot.USER_ITEM);
        var lines = string.Join('\n',
            Warnings.Where(warning => items.Exists(warning.Applies)).Select(warning => L.T(warning.Line)));
        if (items.Count == 0)
            ItemDialogs.Alert(Title, "선택된 아이템이 없습니다.");
        else if (items.Exists(ui => ui.LOCKED_YN == "Y"))
            ItemDialogs.Alert("잠금 장비", "잠금된 장비는 판매할 수 없습니다");
        else if (items.Exists(ui => ui.SETTING_TYPE != "NONE"))
            ItemDialogs.Alert("장착된 장비", "장착된 장비는 판매할 수 없습니다");
        else if (lines == "")
            PopupManager.showConfirmPopup(L.T(Title), L.T("판매된 아이템은 복구할 수 없습니다.\n판매를 진행하시겠습니까?"), Sell);
        else
            PopupManager.showConfirmPopup2(L.T(Title), L.T("선택된 장비에 아래의 경우가 포함되어 있습니다.\n판매를 진행하시겠습니까?"), lines, Sell);

        static void Sell() => MainDataManager.itemMgr!.AutoSellItem2(getDicType(), null);
    }
}

/// <summary>A slot in the popup's list of selected items. A tap removes the item from the selection.</summary>
public class AutoInvenSlotController : BagSlotTouch
{
    public override void selectItem()
    {
        if (Slot is { } slot && ItemDataManager.CheckItemSellable(slot.USER_ITEM))
            UnUse2();
    }

    public void UnUse2() => BulkSale.OrNull()?.removeItem(Slot, true);

    public override void OpenPopup()
    {
        if (Slot is not { } slot)
            return;
        slot.USER_ITEM.RELATED_INV_SLOT = slot;
        if (HeroEquipController.instance.OrNull() is { } screen)
            screen.selectItem(slot.USER_ITEM);
        else if (SmeltPopupController.instance.OrNull()?.InvenItemLayer.OrNull() is { } layer)
        {
            layer.Bind(slot.USER_ITEM);
            layer.SetActive(true);
        }
    }
}
