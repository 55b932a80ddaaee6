namespace Larkfield;

/// What is sold for resources.
public partial class ProductProvider() : DataProviderDicInt<rk.Product>(row => row.PRODUCT_IDX)
{
    public override string RESOURCE_NAME => "PRODUCT";
}

/// The tabs of the store.
public partial class MarketProvider() : DataProviderDicInt<rk.Market>(row => row.MARKET_IDX)
{
    public override string RESOURCE_NAME => "MARKET";
}

/// What summons can give.
public partial class GachaProvider() : DataProviderDicIntPK<rk.Gacha>("GACHA_IDX")
{
    public override string RESOURCE_NAME => "GACHA";
}
