namespace rk;

public partial class Item
{
    /// <summary>An example of this item without upgrades or random options, for links that don't refer to a player's
    /// own piece.</summary>
    public UserItem AS_FOUND => new() { ITEM_IDX = ITEM_IDX, ITEM_CNT = 1 };
}
