namespace Larkfield;

/// The items.
public partial class ItemProvider() : DataProviderDicIntPK<rk.Item>("ITEM_IDX")
{
    public override string RESOURCE_NAME => "ITEM";
}
