using Larkfield;

namespace rk;

// The prices for which the player can still get the rewards of dungeons, raids and challenges that he could have played
// yesterday but didn't.
public partial class UserTryCnt
{
    public Product? RETRIEVE_PRODUCT_CASH => Resolved(ref cash_prd);
    public Product? RETRIEVE_PRODUCT_GOLD => Resolved(ref gold_prd);

    public string COST_SPRITE_RETRIEVE_CASH => CostUtil.getCostSprite(RETRIEVE_PRODUCT_CASH?.PAYMENT_TYPE);
    public string COST_SPRITE_RETRIEVE_GOLD => CostUtil.getCostSprite(RETRIEVE_PRODUCT_GOLD?.PAYMENT_TYPE);
    public int COST_VALUE_RETRIEVE_CASH => RETRIEVE_PRODUCT_CASH?.PAYMENT_VALUE ?? 0;
    public int COST_VALUE_RETRIEVE_GOLD => RETRIEVE_PRODUCT_GOLD?.PAYMENT_VALUE ?? 0;
    public string COST_NAME_RETRIEVE_CASH => CostUtil.getCostTypeName(RETRIEVE_PRODUCT_CASH?.PAYMENT_TYPE);
    public string COST_NAME_RETRIEVE_GOLD => CostUtil.getCostTypeName(RETRIEVE_PRODUCT_GOLD?.PAYMENT_TYPE);

    public List<Reward> RETRIEVE_REWARD_LIST_CASH => RewardsOf(RETRIEVE_PRODUCT_CASH);
    public List<Reward> RETRIEVE_REWARD_LIST_GOLD => RewardsOf(RETRIEVE_PRODUCT_GOLD);

    static List<Reward> RewardsOf(Product? product)
        => product == null ? [] : MainDataProvider.getRewardProvider()?.getProductList(product.PRODUCT_IDX) ?? [];

    // Returns the product with which the player gets the rewards of yesterday's unused dungeon entries, or null if
    // there is none for this currency.
    Product? Resolved(ref Product? product)
    {
        if (product == null)
            InitProducts();
        return product is { PRODUCT_IDX: not 0 } ? product : null;
    }

    void InitProducts()
    {
        (int Cash, int Gold)? sold = RETRIEVE_TYPE switch
        {
            "DUNGEON" => MainDataProvider.getDungeonProvider()?.getInfo(RETRIEVE_IDX) is { DUNGEON_IDX: not 0 } row
                ? (row.RETRIEVE_CASH_IDX, row.RETRIEVE_GOLD_IDX) : Missing("No DungeonInfo"),
            "RAID" => MainDataProvider.getRaidProvider()?.getInfo(RETRIEVE_IDX) is { RAID_IDX: not 0 } row
                ? (row.RETRIEVE_CASH_IDX, row.RETRIEVE_GOLD_IDX) : Missing("No RaidInfo"),
            "CHALLENGE" => MainDataProvider.getChallengeProvider()?.getInfo(RETRIEVE_IDX) is { CHALLENGE_SEQ: not 0 } row
                ? (row.RETRIEVE_CASH_IDX, row.RETRIEVE_GOLD_IDX) : Missing("No ChallengeInfo"),
            _ => null,
        };
        cash_prd = ProductOf(sold?.Cash ?? 0);
        gold_prd = ProductOf(sold?.Gold ?? 0);

        static (int, int)? Missing(string complaint)
        {
            Log.Error(complaint);
            return null;
        }

        static Product ProductOf(int idx)
            => MainDataProvider.getProductProvider()?.getRetrieveProductInfo(idx) ?? ProductProvider.EMPTY;
    }
}
