using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>A popup with an item's details. Fills only the grids that its layout contains.</summary>
public class ItemDetailInfoController : Component
{
    public enum SIDE { LEFT, RIGHT, NONE }

    /// <summary>Grids for the item's stat bonuses ("options"). `OptionGrid` lists all, `RandomOptionGrid` only the
    /// random ones, and `OrignalOptionGrid` the others. The last two list the bonuses of the item's set.</summary>
    public UIGrid? OptionGrid, OrignalOptionGrid, RandomOptionGrid, SetEffectGrid, SetEffectGrid_Rune;

    public string OptionSlotName = "ItemOptionSlot", ExtraOptionSlotName = "ItemOptionSlot",
        RandomOptionSlotName = "ItemRandOptSlot",
        SetEffectSlotName = "SetEffectSlot", SelectUserRandomOptionSlotName = "SelectUserItemRandOptSlot";

    /// <summary>`TempEquip`: the hero's model tries the item on. `SelectUserItemPopup`: the item belongs to another
    /// player.</summary>
    public bool TempEquip, SelectUserItemPopup;
    public int ItemCount = 1;
    public ToggleLayerUtil? ButtonClose;
    public SceneObject? crystalListGO;
    public SIDE crystalListGO_side = SIDE.NONE;
    public Vector3 rightPos = new(640, 0, 0), leftPos = new(-640, 0, 0);

    [State] public rk.UserItem? userItem;
    [State] public List<DataMapper> CrystalSlotData = [];

    public event EventManager.VoidDelegate? onToggleValueChanged;

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static rk.UnitInfo Hero => MainDataManager.unitMgr!.getMainUnit();

    HeroEquipController? hec => GetComponentAbove<HeroEquipController>();
    rk.UserItem Shown => getData() ?? ItemDataManager.EMPTY;

    /// <summary>Subscribes to changes of the item each time the popup opens, because the popup is reused for other
    /// items.</summary>
    protected override void OnEnabled()
    {
        GetComponent<DataMapper>().OrNull()?.addEvent(setItem);
        crystalListGO.OrNull()?.SetActive(false);
    }

    protected override void OnDisabled()
    {
        GetComponent<DataMapper>().OrNull()?.removeEvent(setItem);
        if (TempEquip)
            hec.OrNull()?.drawTempUnit(null);
    }

    // --- The item and its option grids

    public rk.UserItem? getData() => this.Bound<rk.UserItem>();
    public void setItemCount(int cnt) => ItemCount = cnt;

    public void setData(rk.UserItem? item) => setData(item, Items.getItemRandomOptionList(item?.ITEM_SEQ ?? 0));

    /// <summary>Shows an item that the player doesn't own.</summary>
    public void setData(rk.UserItem? item, List<rk.UserItemOpt>? randOptList)
    {
        if (item == null)
            return;
        Object.Bind(item);
        setItem(randOptList);
    }

    public void setItem() => setItem(Items.getItemRandomOptionList(Shown.ITEM_SEQ));

    public void setItem(List<rk.UserItemOpt>? randOptList)
    {
        userItem = getData();
        clearGrid();
        if (userItem is not { ITEM_IDX: not 0 } ui)
            return;
        (string, IEnumerable?) original = (OptionSlotName, ui.ORIGINAL_OPTIONS),
            extra = (ExtraOptionSlotName == "" ? OptionSlotName : ExtraOptionSlotName, ui.EXTRA_OPTIONS);
        Fill(OptionGrid, original, extra,
            (SelectUserItemPopup ? SelectUserRandomOptionSlotName : RandomOptionSlotName, randOptList));
        Fill(OrignalOptionGrid, original, extra);
        Fill(RandomOptionGrid, (RandomOptionSlotName, Items.getItemRandomOptionList(ui.ITEM_SEQ)));
        Fill(SetEffectGrid, (SetEffectSlotName, ui.Row.SET_EFFECT_LIST));
        Fill(SetEffectGrid_Rune, (SetEffectSlotName, ui.Row.SET_EFFECT_LIST));
        if (TempEquip)
            hec.OrNull()?.drawTempUnit(ui);
    }

    static void Fill(UIGrid? grid, params (string Template, IEnumerable? Records)[] lists)
    {
        if (!grid.Alive())
            return;
        foreach (var (template, records) in lists)
            grid.AddSlots(template, records);
        grid.LayOut();
    }

    public void clearGrid()
    {
        foreach (var grid in (UIGrid?[])[OptionGrid, OrignalOptionGrid, RandomOptionGrid, SetEffectGrid, SetEffectGrid_Rune])
            grid.OrNull()?.Object.DestroyChildren();
    }

    public void resetItem() => setData(Items.getUserItemInfo(Shown.ITEM_SEQ));
    public void checkToggleValue() => onToggleValueChanged.Raise();

    public void closeCheck()
    {
        if (Items.getUserItemInfo(Shown.ITEM_SEQ) == null)
            Close();
    }

    public void onItemToUnitUpdate()
    {
        userItem = Items.getUserItemInfo(Shown.ITEM_SEQ);
        checkToggleValue();
    }

    // Closes the popup properly. If the object were only hidden, its backdrop would remain and the popup would
    // reappear.
    void Close()
    {
        if (!this.Alive())
            return;
        if (GetComponent<PopupConfig>().Alive())
            PopupManager.close(Object);
        else if (ButtonClose.Alive())
            ButtonClose.OnToggleOff();
        else
            Object.SetActive(false);
    }

    // --- Actions

    /// <summary>Equips the item in the set shown on the equipment screen. On other screens, uses the active
    /// set.</summary>
    public void doEquip()
    {
        var (ui, screen) = (Shown, hec);
        if (ui.BOUNDED == "N")
            PopupManager.showConfirmPopup(L.T("미귀속 아이템"), L.T("장착 시 귀속 아이템으로 변경됩니다. 정말 장착하시겠습니까?"), Wear);
        else
            Wear();

        void Wear() => Items.attachItemToUnit(Hero.UNIT_SEQ, ui, screen.OrNull()?.GetSettingIdx() ?? Hero.EQUIP_SETTING_IDX, () =>
        {
            Close();
            screen.OrNull()?.setEquipSlots();
            if (ui.Row.ITEM_TYPE == "RIDE")
                screen.OrNull()?.collection_controller.OrNull()?.Ride();
        });
    }

    public void doEquipRune()
    {
        if (Items.getEquipRuneList(Hero.UNIT_SEQ).Count >= SettingProvider.GlobalSetting.MAX_RUNE_ATTACH_COUNT)
            ItemDialogs.Alert("룬 착용 불가", RkErrors.ErrString[RkErrors.ERR_CODE_ITEM_ATTACH_OVERFLOW]);
        else
            Items.addRuneToUnit(Shown.ITEM_SEQ, Hero.UNIT_SEQ, () =>
            {
                Close();
                ItemDialogs.TellRunesChanged();
            });
    }

    public void doDeEquipRune() => ItemDialogs.AskToTakeOffRune(Shown, "RuneCostConfirmPopup", null, Close);

    public void UseItem()
    {
        var ui = Shown;
        ItemDialogs.AskToUse(ui, "인벤토리 {0}칸을 확장하시겠습니까?\n(최대 {1}칸까지 확장됩니다.)", () => Items.useItem(ui.ITEM_SEQ, Close));
    }

    public void SellItem()
    {
        var ui = Shown;
        if (!MayGiveUp(ui, "잠금된 장비는 판매할 수 없습니다"))
            return;
        if (ui.IsStack)
            ItemDialogs.AskHowManyToSell(ui, ItemCount, Close);
        else
            ItemDialogs.AskToSell(ui, Warning(ui, "판매"), () =>
            {
                Close();
                Items.sellItem(ui, 1, true, null);
            });
    }

    public void DisassembleItem()
    {
        var ui = Shown;
        if (MayGiveUp(ui, "잠금된 장비는 분해할 수 없습니다"))
            PopupManager.showConfirmPopup(Warning(ui, "분해"), L.T("획득 가능 리스트"), () =>
            {
                Close();
                Items.DisassembleItem(ui, null);
            }, null, "DisassembleConfirmPopup");
    }

    static bool MayGiveUp(rk.UserItem ui, string refusalOfLocked)
    {
        if (ui.ITEM_IDX == 0)
            Log.Error("no item");
        else if (ui.LOCKED_YN == "Y")
            ItemDialogs.Alert("잠금 장비", refusalOfLocked);
        return ui.ITEM_IDX != 0 && ui.LOCKED_YN != "Y";
    }

    static string? Warning(rk.UserItem ui, string deed)
    {
        var mark = ui.ATTACHED_CRYSTAL_EXIST
            ? "[크리스탈 장착 장비] " : ui.LEVEL > SettingProvider.GlobalSetting.BASE_LEVEL_VALUE ? "[레벨업 된 장비] " : "";
        return L.T($"{deed} 하시면 되돌릴 수 없습니다.\n {mark}정말로 {deed}하시겠습니까?");
    }

    public void showUserItemInfo() => PopupManager.showPopup("UserItemInfoPopup").Bind(Shown);

    // Unused: the equipment screen's own item layer handles these actions.
    public void doDeEquip() { }
    public void goLevelUp() { }
    public void goCrystal() { }

    /// <summary>Empties the popup's list of rewards for disassembling an item, because items can't be
    /// disassembled.</summary>
    public void drawDropRewardList(SceneObject popup, rk.UserItem? ui)
        => popup.GetComponentsBelow<UIGrid>().FirstOrDefault().OrNull()?.Object.DestroyChildren();

    // --- Sockets

    public void addCurrentCrystalSlot(DataMapper socket) => CrystalSlotData.Add(socket);
    public void resetCrystalSlots() => CrystalSlotData.Clear();
    public void reloadCrystalSlots() => CrystalSlotData.ForEach(socket => socket.OrNull()?.reloadData());

    public void refreshCrystalSlots()
    {
        Items.setSelectedCrystalSlot(-1);
        reloadCrystalSlots();
    }
}
