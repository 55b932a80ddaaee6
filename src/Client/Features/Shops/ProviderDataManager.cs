namespace Larkfield;

/// <summary>Provides the products of the in-game shops.</summary>
public class ProviderDataManager : DataManager
{
    /// <summary>Returns the products of a market in display order.</summary>
    public List<rk.Product> getResourceProductList(string market_type)
        => string.IsNullOrEmpty(market_type) || MainDataProvider.getMarketProvider()?.getMarketInfo(market_type) is not { } market
            ? [] : MainDataProvider.getProductProvider()?.getListByMarket(market.MARKET_IDX) ?? [];
}
