namespace Larkfield;

/// <summary>The base class of the forge screens. `countDic` is sent to the server, so it must always contain the
/// selected item and its materials, and nothing else.</summary>
public partial class MakeComposeParent
{
    public EmptyLayerDataController? emptyLayerData;

    /// <summary>A frame around the first empty material slot. It takes over the slot's local position, so the parents
    /// of both must be at the same place.</summary>
    public SceneObject? focusObject;

    /// <summary>Shows the forge button as enabled or disabled.</summary>
    public CheckToggleController? Button;
    public DataMapper? originDm;
    public DataMapper?[]? materialDms;
    public CostController? costController;
    public ForgeForecast? forecast;

    /// <summary>The two views of the bag, of which one is shown: `normalInven` with all items, `sortInven` with only
    /// the materials that fit the item to be forged.</summary>
    public SceneObject? normalInven, sortInven;
    public Label? sortTab;

    /// <summary>The maximum number of materials. With 0, the player picks only the item to be forged.</summary>
    [State] public int MAX_MATERIAL_CNT;

    /// <summary>The materials that the player has picked for forging, in this order. An item picked several times from
    /// a stack has several entries.</summary>
    protected readonly List<rk.UserItem> subMaterials = [];

    (long Items, long Options) shownStamp;
    long materialsTargetSeq, listedTargetSeq;
    bool isRefreshing, wasForging;

    protected static rk.UserItem EMPTY => ItemDataManager.EMPTY;
    protected static ItemDataManager? Items => MainDataManager.itemMgr;
    protected static rk.GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    /// <summary>The forge mode of this screen. `tabName` has this value while the screen is open.</summary>
    protected virtual string Mode => "";

    /// <summary>The number of material slots that this forge screen shows at first.</summary>
    protected virtual int MaterialPlaces => 0;

    // Whether this is the open forge screen. While the player switches tabs, the previous one may still be active.
    bool IsCurrent => IsActiveAndEnabled && tabName == Mode;

    protected override void OnEnabled()
    {
        (tabName, MAX_MATERIAL_CNT) = (Mode, MaterialPlaces);
        if (Items is { } items)
            items.onSelectedItemListUpdate += Refresh;
        Init();
    }

    protected override void OnDisabled()
    {
        if (Items is { } items)
            items.onSelectedItemListUpdate -= Refresh;
        if (!KeepsMaterialsWhileHidden && !World.IsQuitting)
            removeItems([.. subMaterials]);
    }

    protected virtual bool KeepsMaterialsWhileHidden => false;

    protected override void OnDestroyed()
    {
        if (!World.IsQuitting)
            ClearPicks();
    }

    /// <summary>Updates the selection when the bag has changed. Loot, a sale or a late sync may change it at any
    /// time.</summary>
    protected override void OnUpdate()
    {
        if (Items is not { } items || !IsCurrent)
            return;
        if (wasForging && !items.IsForging)
            // Forging has used up the selected materials, so deselect them.
            DropMaterials();
        wasForging = items.IsForging;
        if (!wasForging && items.SyncStamp != shownStamp)
            Reread();
    }

    protected virtual void Init()
    {
        if (target.ITEM_SEQ != materialsTargetSeq)
            subMaterials.Clear();
        Reread();
    }

    /// <summary>Updates the selection and the bag from the item manager.</summary>
    protected void Reread()
    {
        if (!IsCurrent)
            return;
        shownStamp = Items?.SyncStamp ?? default;
        UpdateItemList();
        // The slot ignores an item that it already shows, so empty it before it gets the changed item.
        originDm.OrNull()?.setData(EMPTY);
        Announce();
        foreach (var list in normalInven.OrNull()?.GetComponentsBelow<ListController>(includeInactive: true) ?? [])
            list.Refresh();
    }

    /// <summary>Replaces the item on the forge and its selected materials with their current records from the bag.
    /// Removes those that no longer exist or can't be used.</summary>
    public void UpdateItemList()
    {
        var picked = subMaterials.ConvertAll(Current);
        var current = Current(target);
        current.ResetRandOption();
        ClearPicks();
        setMainTarget(current);
        if (current.IS_AVAIL)
            foreach (var material in picked.Where(material => material.IS_AVAIL && material.LEFT_CNT > 0))
                Append(material);

        static rk.UserItem Current(rk.UserItem ui) => Items?.getUserItemInfo(ui.ITEM_SEQ) ?? EMPTY;
    }

    // --- Picking the target and its materials. With `ev`, the methods also redraw the screen

    public List<rk.UserItem> getSubMaterials() => subMaterials;
    public int getListCount() => subMaterials.Count;

    /// <summary>Adds an item as a material for the item that the forge is to change. If that one hasn't been selected
    /// yet, selects `ui` for it.</summary>
    public bool addItem(rk.UserItem ui, bool ev)
    {
        if (MAX_MATERIAL_CNT != 0 && target.IS_AVAIL)
            return add(ui, ev);
        ClearPicks();
        setMainTarget(ui);
        Announce(ev);
        return true;
    }

    bool add(rk.UserItem ui, bool ev)
    {
        if (ui.ITEM_SEQ == 0 || subMaterials.Count >= MAX_MATERIAL_CNT || ui.LEFT_CNT <= 0)
            return false;
        Append(ui);
        Announce(ev);
        return true;
    }

    void Append(rk.UserItem material)
    {
        materialsTargetSeq = target.ITEM_SEQ;
        subMaterials.Add(material);
        AddOrUpdate(material.STACK_TYPE, material.SAVE_KEY, 1);
    }

    /// <summary>Adds materials until all slots are full. If `c` is given, stops earlier when the materials are enough
    /// to raise the item to its maximum level.</summary>
    public bool addItems(List<rk.UserItem>? uis, ItemLevelUpController? c)
    {
        if (uis is not { Count: > 0 } || MAX_MATERIAL_CNT == 0)
            return false;
        if (subMaterials.Count >= MAX_MATERIAL_CNT)
        {
            PopupManager.showAlertPopup(L.T("자동 등록"), L.T("더 이상 추가할 수 없습니다."));
            return false;
        }
        var neededExp = c.Alive() && c.getLeftExp(out var left) ? left : long.MaxValue;
        foreach (var ui in uis)
            while (neededExp > 0 && add(ui, false))
                neededExp -= ui.ACCUMULATED_EXP;
        Announce();
        return true;
    }

    /// <summary>Removes a material. If `is_unique_seq` is set and `ui` is the item to be forged, clears the whole
    /// selection instead.</summary>
    public bool removeItem(rk.UserItem ui, bool is_unique_seq, bool ev)
    {
        if (!is_unique_seq || target.ITEM_SEQ == 0 || ui.ITEM_SEQ != target.ITEM_SEQ)
            return remove(ui, ev);
        _reset(ev);
        return true;
    }

    // Removes one item from the selected materials. Compares keys, because the list may contain a copy of the record.
    bool remove(rk.UserItem ui, bool ev)
    {
        var index = subMaterials.FindLastIndex(material => material.ITEM_SEQ == ui.ITEM_SEQ);
        if (index < 0)
            return false;
        subMaterials.RemoveAt(index);
        AddOrUpdate(ui.STACK_TYPE, ui.SAVE_KEY, -1);
        Announce(ev);
        return true;
    }

    public bool removeItems(List<rk.UserItem>? uis)
    {
        if (uis == null || subMaterials.Count == 0)
            return false;
        uis.ToList().ForEach(ui => remove(ui, false));
        Announce();
        return true;
    }

    /// <summary>Removes the item of a material slot from the selection. For an empty slot, shows where to get a
    /// suitable material. Without a slot, removes all materials.</summary>
    public void ResetMaterials(DataMapper? dm)
    {
        if (!dm.Alive())
            removeItems(subMaterials);
        else if (ItemOn(dm).ITEM_SEQ != 0)
            remove(ItemOn(dm), true);
        else if (target.ITEM_SEQ != 0 && WantedIn(dm) is { } wanted)
            TierMaterialSlotController.Describe(wanted);
    }

    /// <summary>Returns the item that fits into an empty material slot, to tell the player where to get it. Returns
    /// null if several kinds fit.</summary>
    protected virtual rk.Item? WantedIn(DataMapper slot) => null;

    public void reset() => _reset(true);

    protected virtual void _reset(bool ev)
    {
        if (!this.Alive())
            return;   // The forge was closed while its result popup was open.
        ClearPicks();
        MAX_MATERIAL_CNT = MaterialPlaces;
        Refresh();
        Announce(ev);
    }

    void ClearPicks()
    {
        target = EMPTY;
        subMaterials.Clear();
        countDic.Clear();
    }

    static void Announce(bool ev = true)
    {
        if (ev)
            Items?.Fire("onSelectedItemListUpdate");
    }
}
