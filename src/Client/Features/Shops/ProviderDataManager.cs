namespace Larkfield;

/// What shops offer.
public partial class ProviderDataManager : DataManager
{
    /// The products of a market, by its type, in their order.
    public List<rk.Product> getResourceProductList(string market_type)
        => string.IsNullOrEmpty(market_type) || MainDataProvider.getMarketProvider()?.getMarketInfo(market_type) is not { } market
            ? [] : MainDataProvider.getProductProvider()?.getListByMarket(market.MARKET_IDX) ?? [];
}
