namespace Larkfield;

/// What is bought with money.
public partial class CashProductDataManager : DataManager
{
    /// A purchase that was begun in a store of the platform; empty when there is none.
    public static string StoreKitItemId = "";
}
