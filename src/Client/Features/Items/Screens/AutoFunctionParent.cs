namespace Larkfield;

[UnusedHere]
public enum AUTO_TYPE { DISASSEMBLE, SELL, NONE }

// Base of the popups that select many slots for one action, such as a bulk sale. While such a popup is open, taps on
// bag slots add to its selection. Initially, everything that matches the player's saved filter is selected.
public partial class AutoFunctionParent
{
    public AUTO_TYPE AutoType = AUTO_TYPE.NONE;
    public SceneObject? FilterPopup;

    /// <summary>The player's filter: the kinds of items in `TYPE`, up to the grade in `GRADE`.</summary>
    protected List<string> TYPE = [];
    protected string GRADE = "";

    /// <summary>The tabs of the screen behind the popup.</summary>
    protected VLTabManager? mng;

    // How many items of each slot the filter has selected, besides those selected by hand. By `INVEN_KEY`.
    Dictionary<string, int> filtered = [];

    string KeyOf(string part) => $"{Session.vsession?.userInfo?.USER_SEQ}_{AutoType}_{part}";

    /// <summary>Updates the popup after each change of the selection.</summary>
    public virtual void OnEvent() { }

    public virtual List<rk.InvenSlot>? getFilteredList() => null;

    protected override void OnEnabled()
    {
        PopupManager.setAutoPopup(Object);
        var (root, group) = MainSceneItem.peek_scene() switch
        {
            "UI_Hero_Equip" => ("UI Root (HeroEquip)", "HERO"),
            "UI_Make" => ("UI Root (Make)", "SMELT"),
            "UI_Compose" => ("UI Root (Compose)", "COMPOSE"),
            _ => ("", ""),
        };
        mng = root == ""
            ? null : World.Find(root).OrNull()?.GetComponentsBelow<VLTabManager>().Find(tabs => tabs.tabGroup == group);
        FilterPopup.OrNull()?.SetActive(false);
        OnEvent();
        getPlayerPrefs(false);
    }

    protected override void OnDisabled()
    {
        PopupManager.setAutoPopup(null);
        reset();
    }

    public void reset()
    {
        filtered = [];
        ClearSelection();
        Announce();
    }

    void Announce()
    {
        OnEvent();
        MainDataManager.itemMgr?.Fire("onSelectedItemListUpdate");
    }

    public int getTotalCnt() => selectList.Count;
    public long getTotalCost() => selectList.Sum(slot => (long)slot.ITEM.SELL_COST_VALUE * slot.AUTO_TMP_INVEN_CNT);

    // --- Selection

    /// <summary>Adds an item to the popup's selection. For a stack, first asks how many. Shows the reason if the item
    /// can't be selected.</summary>
    public void Offer(rk.InvenSlot slot)
    {
        if (slot.ITEM.IsStack)
            ItemDialogs.Open<SellItemCheckController>("SellConfirmPopup3").OrNull()?.SetSellItemInfo(slot,
                slot.AUTO_LEFT_CNT, Add);
        else
            Add(1);

        void Add(int count)
        {
            if (this.Alive() && !addItem(slot, count, out var refusal))
                ItemDialogs.Alert("아이템 선택", refusal);
        }
    }

    public bool addItem(rk.InvenSlot? ui, int cnt, out string msg)
    {
        if (!add(ui, cnt, out msg))
            return false;
        Announce();
        return true;
    }

    static bool add(rk.InvenSlot? inv, int cnt, out string msg)
    {
        msg = rk.Texts.Fill(inv is null or { ITEM_SEQ: 0 } ? "아이템이 존재하지 않습니다."
            : inv.AUTO_LEFT_CNT < cnt ? "소지한 개수보다 초과하여 등록할 수 없습니다."
            : !inv.IS_AUTO_ITEM && selectList.Count >= SettingProvider.GlobalSetting.SELECT_MAX_COUNT ? "더 이상 추가할 수 없습니다."
            : "");
        if (msg != "")
            return false;
        if (!inv!.IS_AUTO_ITEM)
            selectList.Add(inv);
        AddOrUpdate(inv.INVEN_KEY ?? "", cnt);
        return true;
    }

    /// <summary>Selects whole stacks of items, for example for a bulk sale. If `popup` is true, shows a message when
    /// nothing could be selected.</summary>
    public bool addItems(List<rk.InvenSlot>? uis, bool popup)
    {
        var (hasPicked, refusal) = (false, "조건에 맞는 아이템이 없습니다.");
        foreach (var slot in uis ?? [])
            hasPicked |= add(slot, slot.AUTO_LEFT_CNT, out refusal);
        if (hasPicked)
            Announce();
        else if (popup)
            ItemDialogs.Alert("일괄 판매", refusal);
        return hasPicked;
    }

    public bool removeItem(rk.InvenSlot? inv, bool ev)
    {
        if (inv is not { IS_AUTO_ITEM: true })
            return false;
        selectList.RemoveAll(picked => picked.INVEN_KEY == inv.INVEN_KEY);
        countDic.Remove(inv.INVEN_KEY ?? "");
        filtered.Remove(inv.INVEN_KEY ?? "");
        if (ev)
            Announce();
        return true;
    }

    // --- The player's saved filter, which selects items by type and grade

    void getPlayerPrefs(bool open_popup)
    {
        var settings = SettingProvider.GlobalSetting;
        TYPE = [.. KeyValueStore.GetText(KeyOf("TYPE"), settings.DEFAULT_FILTER_TYPE ?? "").Split(',')];
        GRADE = KeyValueStore.GetText(KeyOf("GRADE"), settings.DEFAULT_FILTER_GRADE ?? "");
        var byHand = countDic.ToDictionary();
        addItems(getFilteredList(), open_popup);
        filtered = countDic.ToDictionary(slot => slot.Key, slot => slot.Value - byHand.GetValueOrDefault(slot.Key));
    }

    public void OpenFilter()
    {
        if (!FilterPopup.Alive())
            return;
        FilterPopup.SetActive(true);
        foreach (var toggle in FilterPopup.GetComponentsBelow<AutoFunctionToggleSlot>(includeInactive: true))
            toggle.Set(TYPE.Contains(toggle.VALUE_KEY) || GRADE == toggle.VALUE_KEY);
    }

    /// <summary>Saves the filter that the player has set, and selects the items that match it.</summary>
    public void ApplyFilter()
    {
        if (!FilterPopup.Alive())
            return;
        var chosen = FilterPopup.GetComponentsBelow<AutoFunctionToggleSlot>().Where(toggle => toggle.activated)
            .ToLookup(toggle => toggle.TYPE_KEY, toggle => toggle.VALUE_KEY);
        KeyValueStore.Set(KeyOf("TYPE"), string.Concat(chosen[TOGGLE_TYPE.TYPE].Select(tab => $"{tab},")));
        KeyValueStore.Set(KeyOf("GRADE"), string.Concat(chosen[TOGGLE_TYPE.GRADE]));
        FilterPopup.SetActive(false);
        foreach (var (slot, count) in filtered)
            AddOrUpdate(slot, -count);
        selectList.RemoveAll(slot => !slot.IS_AUTO_ITEM);
        Announce();
        getPlayerPrefs(true);
    }
}
