namespace Larkfield;

/// <summary>A slot that shows an equipped item. A tap selects the item.</summary>
public class ItemInfoController : Component, ISubMenuPreController
{
    protected static ItemDataManager Items => MainDataManager.itemMgr!;

    /// <summary>The displayed item, or null for an empty slot.</summary>
    protected rk.UserItem? Shown => this.Bound<rk.UserItem>() is { ITEM_SEQ: > 0 } ui ? ui : null;

    HeroEquipController? hec => GetComponentAbove<HeroEquipController>();

    public virtual bool subMenuPreJobs()
    {
        if (Shown != null)
            Items.SELECTED_ITEM = Shown;
        return Shown != null;
    }

    public virtual void clicked()
    {
        if (GetComponent<DataMapper>() is { } mapper)
            GetComponentAbove<ListController>().OrNull()?.listItemClicked([mapper.data]);
    }

    public void selectItem() => hec.OrNull()?.selectItem(Shown);

    public void showOtherUserItemInfo()
    {
        if (Shown is { } ui)
            GetComponentAbove<HeroDetailEquipController>().OrNull()?.showOtherUserItemInfo(ui);
    }

    /// <summary>Updates this slot after its item has changed.</summary>
    public void resetItem()
    {
        if (Items.getUserItemInfo(Shown?.ITEM_SEQ ?? 0) is not { } current)
            return;
        Object.Bind(current);
        if (current.Row.ITEM_TYPE == "RIDE")
            hec.OrNull()?.collection_controller.OrNull()?.CheckRideBtnDelegate();
    }

    public void skinHideToggle()
    {
        if (Shown is { } ui && hec is { } screen)
            screen.skinHideToggle(ui, () => screen.OrNull()?.setEquipSlots());
    }
}

[UnusedHere]
public class MateriaInfoController : ItemInfoController
{
    public string RemovePopup = "";
}

/// <summary>The slot of a selectable item. A click selects it and deselects all others.</summary>
[UnusedHere]
public class ScrollInfoController : ItemInfoController
{
    public override void clicked()
    {
        if (this.Bound<rk.UserItem>() is not { } ui)
            return;
        Items.resetSelectedItemList(true);
        Items.addSelectedItem(ui, -1, 0, true, true, true);
    }
}

/// <summary>An item slot whose toggles show whether the item is selected.</summary>
public class CrystalInfoController : ItemInfoController, IToggleChecker
{
    public string RemovePopup = "";

    public event EventManager.VoidDelegate? onToggleValueChanged;

    public bool getToggleValue(string type) => Shown != null && Items.isSelectedItem(Shown);
    public void checkToggleValue() => onToggleValueChanged.Raise();
    public void removeCrystal() { }
}

/// <summary>The slot of a rune in the bag.</summary>
[UnusedHere]
public class RuneInfoController : Component
{
    public void equipRune()
    {
        if (this.Bound<rk.InvenSlot>()?.USER_ITEM is { ITEM_SEQ: not 0 } rune)
            PopupManager.showPopup("UserRuneInfoPopup").Bind(rune);
    }

    public void equipRune(long item_seq) { }
}
