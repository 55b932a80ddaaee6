namespace rk;

// What rewards show of items; goes when items tell it themselves.

public partial class Item
{
    public string? ITEM_DESCRIPTION => DESCRIPTION;
}
