namespace rk;

public partial class Item
{
    /// <summary>The item as it is found, with nothing forged and nothing rolled. For links that name a kind of
    /// item.</summary>
    public UserItem AS_FOUND => new() { ITEM_IDX = ITEM_IDX, ITEM_CNT = 1 };
}
