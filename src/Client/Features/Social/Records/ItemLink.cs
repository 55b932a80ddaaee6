namespace rk;

public partial class Item
{
    /// <summary>The item without any upgrades or random options. For links to a kind of item rather than an owned
    /// one.</summary>
    public UserItem AS_FOUND => new() { ITEM_IDX = ITEM_IDX, ITEM_CNT = 1 };
}
