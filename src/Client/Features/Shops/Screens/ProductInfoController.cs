using System.Globalization;

namespace Larkfield;

/// <summary>The buttons of a product sold for in-game currency. Each click opens a confirmation, which keeps the
/// clicked product even if the card changes.</summary>
public partial class ProductInfoController : Component
{
    const string Toast = "ToastAlertPopup";

    /// <summary>The name of the popup that asks the player whether to buy this product.</summary>
    public string BuyPopup = "";
    public TimerController? Timer;
    [State] public DataMapper? dm;
    public DisplayConditionSetter? dcs;

    rk.Product? Product => dm.OrNull()?.getData<rk.Product>();

    protected override void OnCreated() => dm = GetComponent<DataMapper>();

    protected override void OnEnabled()
    {
        CheckFree();
        if (Product is not { } product || !dcs.Alive())
            return;
        dcs.SYSTEM_KEY = product.PRODUCT_IDX;
        dcs.doCheck();
    }

    public void CheckFree()
    {
        if (dm.Alive())
            LimitClock.Show(Timer, Product?.TRY_CNT_IDX ?? 0, Product?.TryRow, Product?.Counter);
    }

    public void UpdateTryCount()
    {
        if (Product is { TRY_CNT_IDX: not 0 and var counter })
            MainDataManager.tryCntMgr?.LoadTryCount(counter, false, null, null);
    }

    // --- Buying the product: checks whether the player may, asks him, and shows the result

    public void buyProduct()
    {
        if (!dm.Alive())
            return;
        var product = Product;
        var market = product?.MARKET?.MARKET_TYPE ?? "";
        if (product == null || !MayBuy(product))
        {
            PopupManager.close();
            PopupManager.showAlertPopup(L.T(market == "DONATION" ? "기부 횟수 초과" : "구매 횟수 초과"), Error(market == "DONATION"
                ? RkErrors.ERR_CODE_GUILD_DONATION_NOT_ENOUGH : RkErrors.ERR_CODE_SUMMON_TRY_CNT_MAX));
        }
        else if (market == "STORE_GUILD_TK" && !product.IS_GUILD_IN)
            PopupManager.ToastAlert(Error(RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD), Toast, 2);
        else if (market == "STORE_VIP" && !product.AVAIL_VIP_LEVEL)
            PopupManager.ToastAlert(L.T(string.Format(CultureInfo.InvariantCulture, "멤버스 {0}등급 이상부터 구입할 수 있습니다.",
                product.CHECK_VALUE)), Toast, 2);
        else if (market == "DONATION")
            AskAboutTokens(() => AskToBuy(product, market));
        else
            AskToBuy(product, market);
    }

    static bool MayBuy(rk.Product product)
        => product.BUY_AVAIL && (product.TRY_CNT_IDX < 1 || product.TRY_CNT_EXIST || product.FREE_SUMMON != "N");

    static string? Error(int code) => L.T(RkErrors.ErrString[code]);

    // A donation also earns guild tokens. If the player already has the maximum, asks first, because the tokens would
    // arrive by mail.
    static void AskAboutTokens(Action next)
    {
        const string Tokens = "GTK";
        if (MainDataProvider.getUserResourceTypeProvider()?.getInfo(Tokens) is not { } type)
            return;
        if (type.MAX_VALUE <= 0 || MainDataManager.userInfoMgr!.getUserResource(Tokens).ALL_AMT < type.MAX_VALUE)
        {
            next();
            return;
        }
        var question = PopupManager.showConfirmPopup2(L.T("보유 한도 초과"),
            L.T("길드 토큰 최대 보유 한도를 초과하여,\n우편으로 전송됩니다.\n계속 진행하시겠습니까?"),
            L.T("확인 시에 길드 토큰은 우편으로 전송되며 나머지는 길드에 획득됩니다."));
        question.OrNull()?.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(() =>
        {
            PopupManager.close(question);
            next();
        });
    }

    void AskToBuy(rk.Product product, string market)
    {
        if (PopupManager.showPopup(BuyPopup, isFirst: true) is not { } popup)
            return;
        popup.GetComponent<DataMapper>().OrNull()?.setData(product);
        var counter = popup.GetComponent<ProductCountController>();
        counter.OrNull()?.Begin(product);
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(
            () => Buy(product, market, counter.OrNull()?.Count ?? 1, popup));
    }

    static void Buy(rk.Product product, string market, int count, SceneObject question)
    {
        // Closes this confirmation itself, not just the top popup. Otherwise a second click on it would pay again.
        PopupManager.close(question);
        if (MainDataProvider.getRewardProvider()?.getProductList(product.PRODUCT_IDX) is not { } rewards)
        {
            PopupManager.ToastAlert(L.T("구매할 제품이 없습니다."), Toast, 2);
            return;
        }
        var isFree = product is { TRY_CNT_IDX: > 0, TRY_CNT_EXIST: true, FREE_SUMMON: "Y" };
        var price = isFree ? 0 : (long)product.PAYMENT_VALUE * count;
        if (product.PAYMENT_TYPE != "KRW"
            && !CostUtil.checkCostAndGo(product.PAYMENT_TYPE, price, false, afterCloseAll: market == "DONATION"))
            return;
        var vipLevel = Level;
        MainDataManager.userInfoMgr!.BuyProduct(product, count, rewards.Exists(reward => reward.SEND_TYPE == "DONATE")
            ? (bought, _) => TellDonation(rewards, bought) : (bought, isMailed) => TellPurchase(bought, count, isMailed, vipLevel));
    }

    static int Level => MainDataManager.userInfoMgr?.getUserInfo()?.VIP_LV ?? 0;

    static void TellDonation(List<rk.Reward> rewards, int bought)
    {
        MainDataManager.getGuildDataManager()?.loadGuildResource(() => MainDataManager.userInfoMgr?.Fire("onRedIconUpdate"));
        PopupManager.showAlertPopup2(L.T("기부 완료"),
            rk.Texts.Fill("길드 경험치 {0:#,0}, 길드 자금 {1:#,0}골드, 길드 토큰 {2:#,0}개를 획득했습니다.",
                Sum("GUILD_EXP"), Sum("GUILD_GLD"), Sum("GTK")));

        long Sum(string type) => rewards.Where(reward => reward.REWARD_TYPE == type).Sum(reward => (long)reward.REWARD_VALUE * bought);
    }

    static void TellPurchase(int bought, int wanted, bool isMailed, int vipLevel)
    {
        var tellLevel = () => CashProductDataManager.TellVipLevel(vipLevel);
        if (isMailed)
            PopupManager.showAlertPopup(L.T("상품 구매"), L.T("최대 보유 한도를 초과하여 우편으로 상품이 지급됩니다."), tellLevel);
        else
            PopupManager.showAlertPopup2(L.T("상품 구매"), bought < wanted
                ? rk.Texts.Fill("{0}개 중 {1}개를 구매했습니다.", wanted, bought) : L.T("상품을 성공적으로 구매했습니다."), tellLevel);
        MainDataManager.userInfoMgr?.Fire("onRedIconUpdate");
    }
}

/// <summary>Lets the player choose how many of a product to buy, and shows the total price.</summary>
public class ProductCountController : CountChooser
{
    const int MostAtOnce = 99;

    /// <summary>Shown only for products that can be bought several at a time.</summary>
    public SceneObject? Chooser;
    public Label? Total;

    long price, held;

    protected override (string AtMost, string AtLeast) LimitTexts => ("더 많이는 살 수 없습니다.", "하나는 사야 합니다.");

    public void Begin(rk.Product ware)
    {
        maxCnt = ware.TryRow is { CNT: > 0 and var tries }
            ? Math.Clamp(tries - (ware.Counter?.CNT ?? 0), 1, MostAtOnce) : MostAtOnce;
        price = ware.PAYMENT_VALUE;
        held = MainDataManager.getUserInfoDataManager()?.getUserResource(ware.PAYMENT_TYPE).ALL_AMT ?? 0;
        if (Chooser.Alive())
            Chooser.SetActive(maxCnt > 1);
        SetCount(1);
    }

    protected override void ShowCount()
    {
        if (Total.Alive())
            Total.text = rk.Texts.Number(price * Count);
    }

    public void AddCount() => Step(1);
    public void SubCount() => Step(-1);

    /// <summary>Sets the highest count that the player can afford.</summary>
    public void MaxCount() => SetCount((int)Math.Min(maxCnt, price > 0 ? held / price : maxCnt));
    public void setCountBySlider() => FollowSlider();
}

/// <summary>Marks a layout that shows products with a purchase limit. No code reads this mark.</summary>
[UnusedHere]
public class TryCountResetController : Component;
