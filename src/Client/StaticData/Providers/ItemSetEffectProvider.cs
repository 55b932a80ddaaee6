namespace Larkfield;

/// What worn sets give.
public partial class ItemSetEffectProvider : DataProviderDicInt<rk.ItemSetEffect>
{
    public override string RESOURCE_NAME => "ITEM_SET_EFFECT";
}
