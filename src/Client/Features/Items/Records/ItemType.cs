using Larkfield;

namespace rk;

public partial class ItemType
{
    public TypeInfo? TYPE_INFO => MainDataProvider.getTypeInfoProvider()?.getTypeInfo(ITEM_TYPE);
}
