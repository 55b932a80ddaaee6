namespace Larkfield;

/// <summary>The two detail cards of a forge screen: one for items in the bag, one for picked or worn items.</summary>
public class SmeltPopupController : Component
{
    /// <summary>The active instance, or null.</summary>
    public static SmeltPopupController? instance { get; private set; }

    public SceneObject? InvenItemLayer, EquippedItemLayer;

    protected override void OnEnabled()
    {
        instance = this;
        CloseAll();
    }

    protected override void OnDisabled()
    {
        if (instance == this)
            instance = null;
    }

    public void CloseAll()
    {
        InvenItemLayer.OrNull()?.SetActive(false);
        EquippedItemLayer.OrNull()?.SetActive(false);
    }

    public void _OpenInvenItemLayer(rk.UserItem ui) => Open(InvenItemLayer, ui);
    public void _OpenEquippedItemLayer(rk.UserItem ui) => Open(EquippedItemLayer, ui);

    public void OpenInvenItemLayer(DataMapper? dm) => Open(InvenItemLayer, dm.OrNull()?.getData<rk.UserItem>());

    /// <summary>Opens the card with the details of the item that `dm` shows.</summary>
    public void OpenEquippedItemLayer(DataMapper? dm) => Open(EquippedItemLayer, dm.OrNull()?.data switch
    {
        rk.UserItem { ITEM_SEQ: not 0 } owned => owned,
        rk.InvenSlot { ITEM_SEQ: not 0 } slot => slot.USER_ITEM,
        rk.Item { ITEM_IDX: not 0 } row => AllOwnedOf(row),
        _ => null,
    });

    /// <summary>Returns a record for this kind of item, with the total count that the player owns.</summary>
    internal static rk.UserItem AllOwnedOf(rk.Item row)
    {
        var all = MainDataManager.itemMgr?.getUserItemInfoByItemIdx(row.ITEM_IDX) is { ITEM_SEQ: not 0 } owned
            ? owned.clone() : new() { ITEM_IDX = row.ITEM_IDX };
        all.ITEM_CNT = row.USER_MATERIAL_CNT;
        return all;
    }

    static void Open(SceneObject? layer, rk.UserItem? ui)
    {
        if (!layer.Alive() || ui == null)
            return;
        layer.SetActive(true);
        layer.Bind(ui);
    }
}
