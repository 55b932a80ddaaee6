using Larkfield;

namespace rk;

// For the screen on which players buy the rewards of entries left unused yesterday. Its list is the same for every
// category.
public partial class Category
{
    public List<UserTryCnt> RETRIEVE_LIST => MainDataManager.getTryCountDataManager()?.GetRetrieveList() ?? [];
    public int RETRIEVE_COUNT => RETRIEVE_LIST.Count;
    public bool HAVE_RETRIEVE_LIST => RETRIEVE_COUNT > 0;

    /// <summary>A product that brings the rewards of one challenge entry left unused yesterday. The button for all
    /// of them takes its currency from this product.</summary>
    public Product? REPRESENT_CASH_RETRIEVE_LIST => Representative(entry => entry.RETRIEVE_PRODUCT_CASH, row => row.RETRIEVE_CASH_IDX);
    public Product? REPRESENT_GOLD_RETRIEVE_LIST => Representative(entry => entry.RETRIEVE_PRODUCT_GOLD, row => row.RETRIEVE_GOLD_IDX);

    public int COST_VALUE_RETRIEVE_ALL_CASH => PriceOfAll(row => row.RETRIEVE_CASH_IDX);
    public int COST_VALUE_RETRIEVE_ALL_GOLD => PriceOfAll(row => row.RETRIEVE_GOLD_IDX);
    public string COST_SPRITE_RETRIEVE_ALL_CASH => CostUtil.getCostSprite(REPRESENT_CASH_RETRIEVE_LIST?.PAYMENT_TYPE);
    public string COST_SPRITE_RETRIEVE_ALL_GOLD => CostUtil.getCostSprite(REPRESENT_GOLD_RETRIEVE_LIST?.PAYMENT_TYPE);
    public string COST_NAME_RETRIEVE_ALL_CASH => CostUtil.getCostTypeName(REPRESENT_CASH_RETRIEVE_LIST?.PAYMENT_TYPE);
    public string COST_NAME_RETRIEVE_ALL_GOLD => CostUtil.getCostTypeName(REPRESENT_GOLD_RETRIEVE_LIST?.PAYMENT_TYPE);

    static Product? ProductOf(int idx) => MainDataProvider.getProductProvider()?.getRetrieveProductInfo(idx);

    // Returns one of the products for the rewards of yesterday's unused challenge entries. The button for all of them
    // shows its currency.
    Product? Representative(Func<UserTryCnt, Product?> ofEntry, Func<Challenge, int> column)
    {
        if (RETRIEVE_LIST is [var first, ..])
            return ofEntry(first);
        foreach (var challenge in MainDataProvider.getChallengeProvider()?.getList() ?? [])
        {
            if (ProductOf(column(challenge)) is { } product)
                return product;
            Log.Error("No Product Info");
        }
        return null;
    }

    // Returns the price for the rewards of all challenge entries left unused yesterday, or 0 if a price is missing.
    int PriceOfAll(Func<Challenge, int> column)
    {
        var sum = 0;
        foreach (var entry in RETRIEVE_LIST)
        {
            if (entry.RETRIEVE_TYPE != "CHALLENGE"
                || MainDataProvider.getChallengeProvider()?.getInfo(entry.RETRIEVE_IDX) is not { CHALLENGE_SEQ: not 0 } challenge)
                return Fail("No ChallengeInfo");
            if (ProductOf(column(challenge)) is not { } product)
                return Fail("No Product");
            if (MainDataProvider.getTryCountProvider()?.getInfo(entry.TRY_CNT_IDX) is not { } allowed)
                return Fail("No Try Count");
            var used = MainDataManager.getTryCountDataManager()?.GetInfo(entry.TRY_CNT_IDX)?.YESTERDAY_CNT ?? 0;
            sum += (allowed.MAX_TRY_CNT - used) * product.PAYMENT_VALUE;
        }
        return sum;

        static int Fail(string reason)
        {
            Log.Error(reason);
            return 0;
        }
    }
}
