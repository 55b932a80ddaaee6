using System.Numerics;

namespace Larkfield;

/// <summary>Shows the main hero with one of the equipment sets: slots, model, stats, and the layers that open on top.
/// Inside a `CollectionController`, the slots hold the skins, pet and ride instead.</summary>
public partial class HeroEquipController : Component
{
    public const string ItemLayer = "ITEM_LAYER", WornLayer = "EQUIPED_LAYER", DetailLayer = "DETAIL_LAYER",
        ChangeLayer = "CHANGE_LAYER";

    public Label? EquipTitle, InventInfoLabel;

    /// <summary>Find the panels of this screen by name (`PopupShortCut`), and the equipment slots by item type
    /// (`shortCut`).</summary>
    public ShortCutListPreset? PopupShortCut, shortCut;

    /// <summary>Two parts of the screen that show the hero's data. `SettedObj` is updated whenever the worn items
    /// change, `UnitInfoObj` only by `RedrawUnit`.</summary>
    public SceneObject? UnitInfoObj, SettedObj;
    public DataMapper? UnitStatMapper;
    public Transform? UnitCamera;
    public Vector3 UnitCameraPos, UnitCameraRot;
    public string selected_item_type = "WEAPON";

    public event EventManager.VoidDelegate? onEquipSetChanged;

    readonly HashSet<long> equiped_dic = [];
    int selEquipIdx;

    public static HeroEquipController? instance { get; private set; }
    public CollectionController? collection_controller => GetComponentAbove<CollectionController>();

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    /// <summary>The main hero's record. Don't store it, because each load from the server creates a new
    /// object.</summary>
    public rk.UnitInfo getUnitInfo() => Heroes.getMainUnit();
    public int GetSettingIdx() => selEquipIdx;
    public ShortCutListPreset? GetShortCutSlot() => shortCut;

    protected override void OnCreated() => shortCut = shortCut.OrNull() ?? GetComponent<ShortCutListPreset>();

    protected override void OnEnabled()
    {
        instance = this;
        AllowSwipe(true);
        if (UnitCamera.Alive())
            (UnitCamera.LocalPosition, UnitCamera.LocalRotation) = (UnitCameraPos, Angles.ToRotation(UnitCameraRot));
        if (getUnitInfo().HERO_IDX == 0)
            return;
        selEquipIdx = getUnitInfo().EQUIP_SETTING_IDX;
        setUnit();
        setEquipSlots(selEquipIdx);
        setStat(selEquipIdx);
    }

    protected override void OnDisabled()
    {
        if (ReferenceEquals(instance, this))
            instance = null;
    }

    // --- Showing the worn items and the hero's stats

    public void setEquipSlots() => setEquipSlots(selEquipIdx);

    public virtual void setEquipSlots(int s_idx)
    {
        if (!shortCut.Alive())
            return;
        selEquipIdx = s_idx;
        drawUnit(null, s_idx);
        FillSlots();
    }

    void FillSlots()
    {
        if (!shortCut.Alive())
            return;
        equiped_dic.Clear();
        var worn = Items.getItemListOnUnit(getUnitInfo(),
            collection_controller.Alive() ? ItemDataManager.CollectionSetting : selEquipIdx);
        // Items without an `ITEM_SEQ` are default pieces for the model at empty body parts. Don't show them as items.
        worn.RemoveAll(ui => ui.ITEM_SEQ == 0);
        foreach (var slot in shortCut.GetItems())
        {
            var shown = worn.Find(ui => ui.Row.ITEM_TYPE == slot.atName);
            if (shown != null && worn.Remove(shown))
                equiped_dic.Add(shown.ITEM_SEQ);
            slot.tr.OrNull()?.Object.Bind(shown ?? ItemDataManager.EMPTY);
        }
        EquipTitle.OrNull()?.text = rk.Texts.Fill("장비 세트 {0}", selEquipIdx);
        onEquipSetChanged.Raise();
        SettedObj.Bind(getUnitInfo());
    }

    public void setStat(int idx)
    {
        // Recalculate the stats, because an item of this set may have changed while another set was active.
        Heroes.SetEquipSetStat(idx, -1);
        if (Heroes.GetEquipSetStat(idx) is { } stats)
            UnitStatMapper.OrNull()?.setData(stats);
    }

    public void setUnit()
    {
        if (UnitInfoObj.Alive())
            Object.Bind(getUnitInfo());
    }

    public void RedrawUnit()
    {
        UnitInfoObj.Bind(getUnitInfo());
        setEquipSlots();
    }

    /// <summary>Updates the screen after the worn items have changed. If an item is being tried on, the model keeps
    /// it.</summary>
    public void Refresh()
    {
        setStat(selEquipIdx);
        SettedObj.Bind(getUnitInfo());
        if (getPopup(ItemLayer).OrNull()?.ActiveSelf == true)
            FillSlots();
        else
            setEquipSlots();
    }

    public void resetUnit()
    {
        setUnit();
        setStat(getUnitInfo().EQUIP_SETTING_IDX);
    }

    /// <summary>Shows the equipment set whose number is the button's name. Doesn't change the active set.</summary>
    public void SetEquipSet(SceneObject go)
    {
        if (int.TryParse(go.Name, out var set))
            setEquipSlots(set);
    }

    public virtual bool isEquipped(rk.UserItem? ui) => ui != null && equiped_dic.Contains(ui.ITEM_SEQ);

    public void SetShortCutSlot(string item_type, rk.UserItem ui)
        => shortCut.OrNull()?.GetItems().FirstOrDefault(slot => slot.atName == item_type)?.tr.OrNull()?.Object.Bind(ui);

    public void RefreshShortCutSlot()
    {
        foreach (var slot in shortCut.OrNull()?.GetItems() ?? [])
            slot.tr.OrNull()?.Object.Bind(new rk.UserItem());
    }

    public void skinHideToggle(rk.UserItem ui, Action? cb)
    {
        if (isEquipped(ui))
            Items.changeSkinHideToUnit(getUnitInfo().UNIT_SEQ, ui, selEquipIdx, cb);
    }

    // --- Opening and closing the panels on top of this screen

    public SceneObject? getPopup(string popup_name)
        => PopupShortCut.OrNull()?.GetItems().LastOrDefault(layer => layer.atName == popup_name)?.tr.OrNull()?.Object;

    public void ChangePopupActivation(string popup_name, bool status) => getPopup(popup_name).OrNull()?.SetActive(status);

    void Hide(params ReadOnlySpan<string> layers)
    {
        foreach (var name in layers)
            ChangePopupActivation(name, false);
    }

    public virtual void selectItem(rk.UserItem? ui)
    {
        if (ui is null or { ITEM_SEQ: 0 })
            return;
        var isWorn = ui.SETTING_TYPE == "NOW_EQUIPED";
        if (isWorn && selEquipIdx != getUnitInfo().EQUIP_SETTING_IDX)
            Heroes.updateUnitEquipSet(getUnitInfo().UNIT_SEQ, selEquipIdx, null);
        var layer = ShowIn(isWorn ? WornLayer : ItemLayer, ui);
        AllowSwipe(!isWorn);
        if (layer.OrNull()?.GetComponentsBelow<DeviceBackController>() is [var back, ..])
        {
            back.be_first_than_popup = PopupManager.CheckAutoOpen();
            back.RefreshSetting();
        }
    }

    public virtual void selectRune(rk.UserItem? ui)
    {
        if (ui is { ITEM_SEQ: not 0 })
            ShowIn(ui.INVEN_TYPE == ItemDataManager.InUseBag ? WornLayer : ItemLayer, ui);
    }

    // Shows an item in one of the detail panels. Closes the others first, because they share the same area. Reopening a
    // panel also makes the hero's model try on the new item.
    SceneObject? ShowIn(string name, rk.UserItem ui)
    {
        Hide(ItemLayer, WornLayer, ChangeLayer);
        var layer = getPopup(name);
        layer.Bind(ui);
        layer.OrNull()?.SetActive(true);
        return layer;
    }

    public void CloseTheOtherOne(SceneObject obj)
    {
        if (obj.ActiveSelf && obj == getPopup(WornLayer))
            Hide(ItemLayer);
        else if (obj.ActiveSelf && obj == getPopup(ItemLayer))
            Hide(WornLayer);
    }

    public void CloseOnlyEquipLayer()
    {
        Hide(WornLayer);
        AllowSwipe(true);
    }

    public void showHeroDetail()
    {
        Hide(WornLayer, ItemLayer);
        ChangePopupActivation(DetailLayer, true);
        AllowSwipe(true);
    }

    public void showItemChangeLayer()
    {
        if (Items.isEquipedBestItem())
        {
            PopupManager.ToastAlert(L.T("장착(교체)할 아이템이 없습니다."));
            return;
        }
        Hide(WornLayer, ItemLayer, DetailLayer);
        ChangePopupActivation(ChangeLayer, true);
        AllowSwipe(false);
    }

    public void closeItemChangeLayer()
    {
        Hide(ChangeLayer);
        AllowSwipe(true);
    }

    public void ForceShowItemChangeLayer()
        => ChangePopupActivation(ChangeLayer, getPopup(ChangeLayer).OrNull()?.ActiveSelf == false);

    public void ShowAutoSell() => ShowOverScreen("AutoSellPopup2");

    /// <summary>Opens the popup to take items apart. `content/` has none.</summary>
    public void ShowAutodisassemble() => ShowOverScreen("AutoDisassemblePopup2");

    void ShowOverScreen(string popup)
    {
        Hide(WornLayer, ItemLayer, DetailLayer, ChangeLayer);
        PopupManager.showPopup(popup);
        AllowSwipe(true);
    }

    public void showTitlePopup() => PopupManager.showPopup("UnitTitleListPopup");

    // --- The bag

    public void SetSelectItemType(string type) => selected_item_type = type;

    public void SetDisassembleButton(SceneObject btn)
        => btn.SetActive(selected_item_type is not ("CRYSTAL" or "MATERIAL" or "CRYSTAL_RUNE" or "RUNE"));

    public void extendHeroInven() => Items.extendHeroInven();
    public void extendCollectionInven() => Items.extendCollectionInven();
    public void setHeroInven() => ShowRoom(ItemDataManager.MainBag);
    public void setHeroCollectionInven() => ShowRoom(ItemDataManager.CollectionBag);

    void ShowRoom(string bag) => InventInfoLabel.OrNull()?.text = $"{Items.getBag(bag).Count} / {ItemDataManager.Capacity(bag)}";

    // --- Unused, but layouts can call these

    public void selectItemByDataMapper(DataMapper? obj) { }
    public void loadStatInfo() { }
    public void selectItemCrystalSlot(rk.UserItemOpt? opt, SceneObject? CrystalLayer) => Log.Error("사용?");
    public void selectCrystal(rk.UserItem? crystal) => Log.Error("사용?");
}
