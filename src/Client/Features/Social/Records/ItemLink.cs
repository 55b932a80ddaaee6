namespace rk;

public partial class Item
{
    /// <summary>The thing as it is found: nothing forged, nothing rolled. For links that name a kind of
    /// thing.</summary>
    public UserItem AS_FOUND => new() { ITEM_IDX = ITEM_IDX, ITEM_CNT = 1 };
}
