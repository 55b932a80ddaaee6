using RC;

namespace Larkfield;

/// <summary>Manages products that are sold for real money. The other parts of this class handle purchases, their
/// restoring, passes and packages.</summary>
public partial class CashProductDataManager : DataManager
{
    // The platform whose products are loaded.
    const string Market = "AOS";

    /// <summary>The id of a product whose purchase was started in the platform's store; empty if there is
    /// none.</summary>
    public static string StoreKitItemId = "";

    // The products that were loaded last, and those other than passes. The event popup loads passes while the store is
    // open behind it.
    List<rk.CashProduct> list = [], wares = [];

    public event EventManager.VoidDelegate? onCashProductListLoaded;
    public event EventManager.VoidDelegate? onCashProductValListLoaded;
    public event EventManager.VoidDelegate? onCashProductPurchaseCompleted;

    [ResetAt(Moment.Exit)]
    static void ForgetStoreKit() => StoreKitItemId = "";

    public List<rk.CashProduct> getCashProductList() => list;

    /// <summary>Returns the products that were loaded last, without passes.</summary>
    public List<rk.CashProduct> getWareList() => wares;

    public void clearCashProductList() => (list, wares) = ([], []);

    /// <summary>Loads the products of one or more types, separated by commas. `isNeedUserPayment` only matters for the
    /// type "FLATRATE".</summary>
    public void loadCashProductList(string? productType, bool isNeedUserPayment)
    {
        if (productType == "FLATRATE")
        {
            loadCashProductFlatrateList(isNeedUserPayment);
            return;
        }
        payment.get_product_list(Server, Market, productType,
            OnCoveredReply<payment.get_product_list_res>(reply => Take(wares = Offered(reply.list))));
    }

    public void loadCashProductFlatrateList(bool isNeedUserPayment) => payment.get_flatrate_product_list(Server, Market,
        isNeedUserPayment, OnCoveredReply<payment.get_flatrate_product_list_res>(reply =>
    {
        foreach (var counter in reply.affectedUserTryCntIdxList ?? [])
            MainDataManager.tryCntMgr?.LoadTryCount(counter, false, null, null);
        Take(Offered(reply.list));
    }));

    static List<rk.CashProduct> Offered(rk.CashProduct[]? products)
        => [.. (products ?? []).Where(product => !string.IsNullOrEmpty(product.PRODUCT_ID))];

    void Take(List<rk.CashProduct> products)
    {
        list = products;
        onCashProductListLoaded.Raise();
    }
}
