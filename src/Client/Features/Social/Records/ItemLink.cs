namespace rk;

public partial class Item
{
    /// <summary>A new item of this kind, without upgrades. Shown when a link names only a kind of item, not a player's
    /// own item.</summary>
    public UserItem AS_FOUND => new() { ITEM_IDX = ITEM_IDX, ITEM_CNT = 1 };
}
