namespace Larkfield;

/// <summary>A row of slots that fills from the left.</summary>
[UnusedHere]
public class MaterialSlotController : Component
{
    public DataMapper?[]? dmList;

    /// <summary>Puts an item into the first empty slot. With `isForce`, it replaces the item in the first
    /// slot.</summary>
    public void setData(rk.UserItem ui, bool isForce) => dmList
        ?.FirstOrDefault(dm => dm.Alive() && (isForce || dm.getData<rk.UserItem>() is not { ITEM_SEQ: > 0 }))
            .OrNull()?.setData(ui);

    public void ClearSlot(DataMapper? dm) => dm.OrNull()?.setData(ItemDataManager.EMPTY);
}

/// <summary>The slot of a recipe's material. A click shows what it is and where to get it.</summary>
public class TierMaterialSlotController : Component
{
    public void OnClick() => OpenPopup();

    public void OpenPopup()
    {
        if (this.Bound<rk.Item>() is { ITEM_IDX: not 0 } material)
            Describe(material);
    }

    public static void Describe(rk.Item material)
        => PopupManager.showPopup("MaterialInfoPopup", isFirst: true).Bind(SmeltPopupController.AllOwnedOf(material));
}

/// <summary>Shows a slot for each socket of the item bound to this object. `ChildKey` names the template for the
/// slots.</summary>
[UnusedHere]
public class RandOptItemSlotController : Component
{
    public UIGrid? CrystalGrid;
    public string ChildKey = "";

    protected override void OnEnabled() => ReEnable();

    public void ReEnable()
    {
        if (this.Bound<rk.UserItem>() is { } userItem)
            drawCrystal(userItem);
    }

    void drawCrystal(rk.UserItem userItem)
        => CrystalGrid.OrNull()?.Fill(ChildKey, MainDataManager.itemMgr?.getItemOptionList(userItem.ITEM_SEQ) ?? []);
}

static class SlotGrids
{
    /// <summary>Replaces the contents of the grid with one copy of the template for each record.</summary>
    public static void Fill<T>(this UIGrid grid, string template, IEnumerable<T> records)
    {
        VLUtil.DestroyAllChildren(grid);
        grid.AddSlots(template, records);
        grid.LayOut();
    }
}

// These components do nothing. They exist because layouts may contain them.
[UnusedHere]
public class SmeltTabSetting : Component;
[UnusedHere]
public class SmeltComposeController : Component;
[UnusedHere]
public class RecipeSlotInfoController : Component;
[UnusedHere]
public class RecipeListSlotController : Component;
[UnusedHere]
public class RecipeInfoController : Component;
[UnusedHere]
public class CraftInfoController : Component;
[UnusedHere]
public class BuildUpController : Component;
[UnusedHere]
public class EquipTabManager : Component;
