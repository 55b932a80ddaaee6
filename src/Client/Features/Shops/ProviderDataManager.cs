namespace Larkfield;

/// <summary>The products of shops.</summary>
public partial class ProviderDataManager : DataManager
{
    /// <summary>The products of a market, by its type, in their order.</summary>
    public List<rk.Product> getResourceProductList(string market_type)
        => string.IsNullOrEmpty(market_type) || MainDataProvider.getMarketProvider()?.getMarketInfo(market_type) is not { } market
            ? [] : MainDataProvider.getProductProvider()?.getListByMarket(market.MARKET_IDX) ?? [];
}
