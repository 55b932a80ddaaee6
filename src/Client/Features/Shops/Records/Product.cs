using Larkfield;

namespace rk;

// Display properties of a product. Nothing is cached, because purchase counts change while a screen is open.
public partial class Product
{
    /// <summary>The row of the table that limits how often this product can be bought; null without a limit.</summary>
    internal TryCnt? TryRow => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX);
    internal UserTryCnt? Counter => MainDataManager.getTryCountDataManager()?.GetInfo(TRY_CNT_IDX);

    static UserInfo? Player => MainDataManager.getUserInfoDataManager()?.getUserInfo();

    public Market? MARKET => MainDataProvider.getMarketProvider()?.getInfo(MARKET_IDX);
    public List<Reward> PROUDCT_REWARD_LIST => MainDataProvider.getRewardProvider()?.getProductList(PRODUCT_IDX) ?? [];
    public Reward? SINGLE_PRODUCT_REWARD => PROUDCT_REWARD_LIST.FirstOrDefault();

    public string? SUB_TITLE_CALCED => SUB_TITLE?.Contains("{0") == true && SINGLE_PRODUCT_REWARD is { } reward
        ? string.Format(SUB_TITLE, reward.CALC_REWARD_VALUE, LangUtil.Get_lul($"{reward.CALC_REWARD_VALUE}")) : SUB_TITLE;

    public bool HAS_SUB_TITLE => !string.IsNullOrEmpty(SUB_TITLE);

    // --- The price

    /// <summary>Whether the next summon is free.</summary>
    public bool IS_FREE_NOW => FREE_SUMMON == "Y" && CONDITION_OPEN && TRY_CNT_EXIST;

    public string? PAYMENT_TYPE_NAME
        => MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(PAYMENT_TYPE) ?? PAYMENT_TYPE;
    public string PAYMENT_RES_SPRITE => CostUtil.getCostSprite(PAYMENT_TYPE);
    public string PAYMENT_TITLE => Texts.Number(IS_FREE_NOW ? 0 : PAYMENT_VALUE);

    // --- Whether the product can be bought

    public bool CONDITION_OPEN
        => MainDataProvider.getDisplayConditionProvider()?.getInfo("SUMMON_FREE", PRODUCT_IDX)?.IS_OPEN ?? true;
    public bool AVAIL_VIP_LEVEL => Player?.VIP_LV >= CHECK_VALUE;

    /// <summary>Whether the product has a purchase limit that isn't reached yet. False for a product without a limit;
    /// use `BUY_AVAIL` for those.</summary>
    public bool TRY_CNT_EXIST => TryRow != null && BUY_AVAIL;
    public bool BUY_AVAIL => TryRow is not { } allowed || Counter is not { } used || used.CNT < allowed.CNT;

    public string TRY_CNT_TEXT
    {
        get
        {
            if (TryRow is not { } allowed)
                return "";
            var used = Counter?.CNT ?? 0;
            return used < allowed.CNT && FREE_SUMMON == "Y"
                ? Texts.Fill("무료 소환 가능") : string.Format(allowed.DP_TEXT ?? "", used, allowed.CNT);
        }
    }

    /// <summary>Whether to show the time until the purchase limit resets.</summary>
    public bool TIME_COUNT_DP => IS_RED_ICON_CHECK && TRY_CNT_IDX >= 1 && !TRY_CNT_EXIST && !Resets("NONE");
    public bool IS_RED_ICON_CHECK => TryRow != null && !Resets("DAILY") && !Resets("WEEKLY") && !Resets("MONTHLY");

    bool Resets(string period) => TryRow?.RESET_TYPE?.Contains(period) == true;

    // --- Products that are donations to the guild

    public bool IS_GUILD_IN => Player?.IN_GUILD == true;
    public bool IS_DONATE => PROUDCT_REWARD_LIST.Exists(reward => reward.SEND_TYPE == "DONATE");
    public string BUY_STRING => Texts.Fill(IS_DONATE ? "기부" : "구입");
    public string POPUP_TITLE => Texts.Fill(IS_DONATE ? "길드 자금 기부" : "상품 구매");
    public string GUILD_EXP_DP => Describe("GUILD_EXP", "길드 경험치 {0:#,0} 증가");
    public string GUILD_RESOURCE_DP => Describe("GUILD_GLD", "길드 자금 {0:#,0}골드 증가");
    public string GUILD_TOKEN_DP => Describe("GTK", "길드 토큰 {0:#,0}개 획득");

    // Describes the reward of this type. Returns an empty text if the product has none.
    string Describe(string rewardType, string format)
        => PROUDCT_REWARD_LIST.Find(reward => reward.REWARD_TYPE == rewardType) is { } found
            ? Texts.Fill(format, found.REWARD_VALUE) : "";
}
