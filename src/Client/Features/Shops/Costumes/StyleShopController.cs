using System.Numerics;

namespace Larkfield;

/// <summary>The costume shop. Shows items on the hero's model before the player buys them. The hero's real equipment
/// doesn't change.</summary>
public partial class StyleShopController : Component
{
    public HeroEquipController? hec;
    public CollectionController? colCtrl;
    public SceneObject? DisableBtn, EquipBtn, DequipBtn;

    /// <summary>Objects to show while an item is selected, and while none is.</summary>
    public SceneObject? SelectedOn, SelectedOff;

    /// <summary>The item grids, one for each category. Only the active one is used.</summary>
    public GridMapper[] gridMapper_pool = [];

    /// <summary>The category that is open at the start.</summary>
    public string FirstCategory = "SKIN_HEAD";
    public Vector3 PET_POS = new(0.245f, 0, -0.649f);

    [State] public string curItemCategory = "";
    [State] public List<rk.UserItem> equipedSkinList = [];
    [State] public HeroManagedUnitController? HeroManagedUnit;
    [State] public rk.UnitInfo? unitInfo;
    [State] public VLTabManager? _vltabManager;
    [State] public bool isHeroSelectScene;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    GridMapper? CurrentGrid => Array.Find(gridMapper_pool, grid => grid.OrNull()?.Object.ActiveInHierarchy == true);

    protected override void OnCreated()
    {
        HeroManagedUnit = GetComponentAbove<HeroManagedUnitController>();
        if (!HeroManagedUnit.Alive())
            Log.Error("No HeroManagedUnit");
        _vltabManager = GetComponent<VLTabManager>();
        unitInfo = MainDataManager.unitMgr?.getMainUnit() ?? new();
        if (unitInfo.HERO_IDX != 0)
            return;
        isHeroSelectScene = true;
        unitInfo.HERO_IDX = Items.SELECTED_HERO_IDX_IN_STYLE_SHOP;
    }

    protected override void OnEnabled()
    {
        init();
        DrawCollection(FirstCategory);
        VLUtil.Invoke2(this, () => DrawUnit_StyleShop(Items.EQUIP_LIST_IN_STYLE_SHOP), 0.1f, "");
    }

    /// <summary>Resets the preview list to what the hero really wears.</summary>
    public void init()
    {
        equipedSkinList = Items.GetEquipSkinList();
        Items.EQUIP_LIST_IN_STYLE_SHOP = [.. equipedSkinList];
        if (!isHeroSelectScene || !hec.Alive())
            return;
        hec.RefreshShortCutSlot();
        drawClear();
        unitInfo!.HERO_IDX = Items.SELECTED_HERO_IDX_IN_STYLE_SHOP;
    }

    // --- The shop's categories, and the selected item

    public void DrawCollection(string targetKey)
    {
        curItemCategory = targetKey;
        if (Items.SELECT_ITEM_IN_STYLE_SHOP?.Row.ITEM_TYPE == "RIDE")
            // Deselect the mount, so that the hero dismounts.
            Items.SELECT_ITEM_IN_STYLE_SHOP = null;
        // The hero mounts while the player browses mounts, and dismounts for all other categories, so that the clothes
        // are visible.
        if (HeroManagedUnit.OrNull()?.managedUnitGO is { } hero && hero.IsRiding() != checkDrawRide())
            DrawUnit_StyleShop(Items.EQUIP_LIST_IN_STYLE_SHOP);
        ClearSelection();
    }

    void ClearSelection()
    {
        EndSelectedSlot(null);
        Items.SELECT_ITEM_IN_STYLE_SHOP = null;
        ShowSelected(false);
        refreshEquipBtn();
    }

    /// <summary>Deselects the current slot or, if there is none, the slot of the item that was worn when the list was
    /// opened. `next` is the slot that will be selected instead, or null.</summary>
    internal void EndSelectedSlot(StyleShopItemSlotController? next)
    {
        if (CurrentGrid is { SelectedSlot: { } selected } grid && selected.Alive())
        {
            selected.SetEnd();
            grid.SelectedSlot = null;
        }
        else if (Items.FIRST_ITEM_INFO is { } first)
        {
            if (first.Alive() && !ReferenceEquals(first, next))
                first.SetEnd();
            Items.FIRST_ITEM_INFO = null;
        }
    }

    void ShowSelected(bool isSelected)
    {
        SelectedOn.OrNull()?.SetActive(isSelected);
        SelectedOff.OrNull()?.SetActive(!isSelected);
    }

    public void Selected(rk.UserItem ui)
    {
        if (ui.ITEM_IDX == Items.SELECT_ITEM_IN_STYLE_SHOP?.ITEM_IDX)
            return;
        Items.SELECT_ITEM_IN_STYLE_SHOP = ui;
        if (ui.Row.ITEM_TYPE == "RIDE")
            hec.OrNull()?.collection_controller.OrNull()?.CheckRideBtnDelegate();
        Equip();
        ShowSelected(true);
        SelectedOn.Bind(ui);
        refreshEquipBtn();
    }

    /// <summary>Selects the item of `target` in the shop's list. Opens the item's category first if
    /// necessary.</summary>
    public void FindSlot(DataMapper? target)
    {
        if (target.OrNull()?.getData<rk.UserItem>() is not { ITEM_IDX: not 0 } ui)
            return;
        if (ui.Row.ITEM_TYPE != curItemCategory)
        {
            _vltabManager.OrNull()?.setTab("STYLE_SHOP", ui.Row.ITEM_TYPE, true);
            DrawCollection(ui.Row.ITEM_TYPE!);
        }
        if (CurrentGrid is not { } grid || grid.Object.Find($"UI_{ui.ITEM_IDX}") is not { } slot)
            return;
        slot.GetComponent<StyleShopItemSlotController>().OrNull()?.OnClickDelegate();
        SoftStringIntern.FocusOnObject(grid, ui);
    }

    /// <summary>Redraws the shop's item slots after the player has bought an item, put one on or taken one
    /// off.</summary>
    internal void RedrawCards()
    {
        equipedSkinList = Items.GetEquipSkinList();
        CurrentGrid.OrNull()?.reloadDrawedData();
    }

    public void refreshEquipBtn()
    {
        var selected = Items.SELECT_ITEM_IN_STYLE_SHOP;
        DisableBtn.OrNull()?.SetActive(selected == null);
        EquipBtn.OrNull()?.SetActive(selected is { EQUIPED_IN_STYLE_SHOP: false });
        DequipBtn.OrNull()?.SetActive(selected is { EQUIPED_IN_STYLE_SHOP: true });
    }

    // --- Trying on items

    /// <summary>Puts the item `ui` on the hero in the preview. `list` contains the items that he wears there; `ui`
    /// replaces the one of the same type.</summary>
    public void drawAddableEquip(List<rk.UserItem> list, rk.UserItem? ui)
    {
        if (!hec.Alive())
        {
            Log.Error("No Hec");
            return;
        }
        if (ui != null)
        {
            if (list.Exists(worn => worn.ITEM_IDX == ui.ITEM_IDX))
                return;
            if (list.FindIndex(worn => worn.ITEM_TYPE_IDX == ui.ITEM_TYPE_IDX) is >= 0 and var replaced)
                list.RemoveAt(replaced);
            list.Add(ui);
        }
        DrawUnit_StyleShop(list);
    }

    public void Equip()
    {
        if (!hec.Alive() || Items.SELECT_ITEM_IN_STYLE_SHOP is not { } selected)
        {
            Log.Error("No Hec");
            return;
        }
        drawAddableEquip(Items.EQUIP_LIST_IN_STYLE_SHOP, selected);
        hec.SetShortCutSlot(selected.Row.ITEM_TYPE!, selected);
        refreshEquipBtn();
    }

    public void DeEquip(DataMapper? dm)
    {
        var ui = dm.OrNull()?.getData<rk.UserItem>();
        if (Items.EQUIP_LIST_IN_STYLE_SHOP.Find(worn => worn.ITEM_IDX == ui?.ITEM_IDX) is not { } worn)
        {
            Log.Error("Can't Find Temp Equip");
            return;
        }
        Items.EQUIP_LIST_IN_STYLE_SHOP.Remove(worn);
        if (hec.Alive())
        {
            DrawUnit_StyleShop(Items.EQUIP_LIST_IN_STYLE_SHOP);
            hec.collection_controller.OrNull()?.CheckRideBtnDelegate();
            hec.SetShortCutSlot(worn.Row.ITEM_TYPE!, new());
        }
        if (worn.Row.ITEM_TYPE == curItemCategory)
            ClearSelection();
        CurrentGrid.OrNull()?.reloadDrawedData();
    }

    /// <summary>Resets the preview to what the hero really wears.</summary>
    public void Revert()
    {
        init();
        var fresh = new List<rk.UserItem>();
        foreach (var slot in hec.OrNull()?.GetShortCutSlot().OrNull()?.GetItems() ?? [])
        {
            if (slot.tr.OrNull()?.GetComponent<DataMapper>() is not { } mapper || !mapper.Alive())
            {
                Log.Error("No Data Mapper");
                return;
            }
            var worn = equipedSkinList.Find(ui => ui.Row.ITEM_TYPE == slot.atName) ?? new();
            mapper.setData(worn);
            fresh.Add(worn);
        }
        drawAddableEquip(fresh, null);
        EndEmotions();
        ClearSelection();
        CurrentGrid.OrNull()?.reloadDrawedData();
    }

    public void AllDeEquip()
    {
        if (hec.Alive())
        {
            hec.collection_controller.OrNull()?.CheckRideBtnDelegate();
            DrawUnit_StyleShop([]);
            hec.RefreshShortCutSlot();
        }
        Items.EQUIP_LIST_IN_STYLE_SHOP.Clear();
        EndEmotions();
        ClearSelection();
        CurrentGrid.OrNull()?.reloadDrawedData();
    }
}
