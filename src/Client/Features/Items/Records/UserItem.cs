using Larkfield;

namespace rk;

public partial class UserItem
{
    /// Kept when there is one.
    public Item? ITEM
    {
        get => item is { ITEM_IDX: > 0 } || ITEM_IDX <= 0 ? item : item = MainDataProvider.getItemProvider()?.getInfo(ITEM_IDX);
        set => item = value;
    }

    public string TAB_TYPE
    {
        get
        {
            if (_tab_type == "")
                _tab_type = ITEM?.TAB_TYPE ?? "";
            return _tab_type;
        }
    }
}
