namespace Larkfield;

/// <summary>The base of the forge's screens: a target, the materials picked for it, and the slots that show them.
/// `countDic` is what the server is told, so it always holds exactly the target and `subMaterials`.</summary>
public partial class MakeComposeParent
{
    public EmptyLayerDataController? emptyLayerData;

    /// <summary>Marks the first empty material slot. Its parent must lie at the same point as that of the
    /// slots.</summary>
    public SceneObject? focusObject;

    /// <summary>The look of the action button.</summary>
    public CheckToggleController? Button;
    public DataMapper? originDm;
    public DataMapper?[]? materialDms;
    public CostController? costController;
    public ForgeForecast? forecast;

    /// <summary>The plain view of the bag, and the one with the target's materials and its title. One of the two is
    /// shown.</summary>
    public SceneObject? normalInven, sortInven;
    public Label? sortTab;

    /// <summary>The number of materials; with 0 every pick replaces the target.</summary>
    [State] public int MAX_MATERIAL_CNT;

    /// <summary>The materials in the order of picking, with an entry for each unit of a stack.</summary>
    protected readonly List<rk.UserItem> subMaterials = [];

    (long Items, long Options) shownStamp;
    long materialsTargetSeq;
    bool isRefreshing, wasForging;

    protected static rk.UserItem EMPTY => ItemDataManager.EMPTY;
    protected static ItemDataManager? Items => MainDataManager.itemMgr;
    protected static rk.GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    /// <summary>The value of `tabName` while this screen is shown.</summary>
    protected virtual string Mode => "";

    /// <summary>The number of materials that the screen takes at first. A target may then set `MAX_MATERIAL_CNT` to
    /// another one.</summary>
    protected virtual int MaterialPlaces => 0;

    // Whether this screen's mode is the current one. When tabs switch, the next screen may be enabled before the last
    // one is disabled.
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

    /// <summary>Reads the selection again when the bag has changed, which loot, a sale or a late sync may do at any
    /// time.</summary>
    protected override void OnUpdate()
    {
        if (Items is not { } items || !IsCurrent)
            return;
        if (wasForging && !items.IsForging)
            DropMaterials();   // the materials were used up, although their stack may hold as many again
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

    /// <summary>Shows the selection and the bag as the item manager has them now.</summary>
    protected void Reread()
    {
        if (!IsCurrent)
            return;
        shownStamp = Items?.SyncStamp ?? default;
        UpdateItemList();
        originDm.OrNull()?.setData(EMPTY);   // makes sure that the target is copied again
        Announce();
        foreach (var list in normalInven.OrNull()?.GetComponentsBelow<ListController>(includeInactive: true) ?? [])
            list.doRedraw();
    }

    /// <summary>Replaces target and materials by their present records, and drops those that no longer exist or can't
    /// be used.</summary>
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

    // --- Picking. With `ev` the screen and the bag's slots are redrawn.

    public List<rk.UserItem> getSubMaterials() => subMaterials;
    public int getListCount() => subMaterials.Count;

    /// <summary>Adds an item as a material, or as the target if there is none.</summary>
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

    /// <summary>Adds items in order until all places are full or, on the level-up screen `c`, the top level is
    /// reached.</summary>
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

    /// <summary>Unpicks an item. With `is_unique_seq`, unpicking the target clears the whole selection.</summary>
    public bool removeItem(rk.UserItem ui, bool is_unique_seq, bool ev)
    {
        if (!is_unique_seq || target.ITEM_SEQ == 0 || ui.ITEM_SEQ != target.ITEM_SEQ)
            return remove(ui, ev);
        _reset(ev);
        return true;
    }

    // Removes one unit. The list may hold a copy of the record, so it is found by its seq.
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

    /// <summary>Unpicks the item of a material slot, or tells where to get one for an empty slot; without a slot, unpicks all
    /// materials.</summary>
    public void ResetMaterials(DataMapper? dm)
    {
        if (!dm.Alive())
            removeItems(subMaterials);
        else if (ItemOn(dm).ITEM_SEQ != 0)
            remove(ItemOn(dm), true);
        else if (target.ITEM_SEQ != 0 && WantedIn(dm) is { } wanted)
            TierMaterialSlotController.Describe(wanted);
    }

    /// <summary>An item that fits into an empty material slot; null if many kinds do.</summary>
    protected virtual rk.Item? WantedIn(DataMapper slot) => null;

    public void reset() => _reset(true);

    protected virtual void _reset(bool ev)
    {
        if (!this.Alive())
            return;   // a result popup may outlive its screen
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
