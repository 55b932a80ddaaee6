using System.Globalization;
using HalvernS.IAP;
using RC;

namespace Larkfield;

// Purchases. The server opens an order, the store takes the payment, the server verifies the receipt and delivers the
// goods, and the store closes the purchase. If the program ends during this, the purchase continues after the next
// login.
public partial class CashProductDataManager
{
    const string VerifyType = "PU", PlatformCode = "halvern";

    // Operations that wait for the current one to finish, because the billing SDK keeps only one listener per kind of
    // reply.
    readonly Queue<Action> waitingBilling = [];
    bool isBilling;

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();
    static HalvernIAP? Billing => SDKManager.instance.OrNull()?.halvernIapMgr.OrNull();

    // Whether this manager has been replaced, because the player returned to the title screen while the store was open.
    // Paid purchases are then restored after the next login.
    bool IsOver => MainDataManager.cashProductMgr != this;

    void BeginBilling(Action operation)
    {
        if (isBilling)
        {
            waitingBilling.Enqueue(operation);
            return;
        }
        isBilling = true;
        operation();
    }

    // Ends a billing operation and starts the next one in the queue. With `isCovered`, also removes the loading screen.
    void EndBilling(bool isCovered, Action? cb = null)
    {
        if (isCovered)
            MainDataManager.StartLoading(false, false);
        isBilling = false;
        cb?.Invoke();
        if (!isBilling && waitingBilling.TryDequeue(out var next))
            BeginBilling(next);
    }

    /// <summary>Buys a product. Calls `cbError` if this fails. `cbSuccess` is unused.</summary>
    public void BuyCashProduct(rk.CashProduct cashProduct, Action<string>? cbSuccess = null, Action? cbError = null)
    {
        PopupManager.close();   // closes the confirmation popup
        BeginPurchase(cashProduct, cbSuccess, cbError);
    }

    void BeginPurchase(rk.CashProduct cashProduct, Action<string>? cbSuccess, Action? cbError)
    {
        var buy = () => BeginBilling(() => purchaseAction(cashProduct, cbSuccess, cbError));
        if (Publisher is { isGuestMode: true } && cashProduct.PRODUCT_TYPE is "FLATRATE" or "STOREKIT")
            PopupManager.showConfirmPopup(L.T("상품 안내"),
                L.T("다른 기기에서도 이 상품을 사용하려면\n계정 연동 후 구입하는 것이 좋습니다.\n구매하시겠습니까?"), buy);
        else
            buy();
    }

    void purchaseAction(rk.CashProduct cashProduct, Action<string>? cbSuccess, Action? cbError)
    {
        if (Publisher is not { } publisher)
        {
            EndBilling(isCovered: false, cbError);
            return;
        }
        MainDataManager.StartLoading(true, false);
        payment.initialize_billing(Server, HalvernIAP.GetZone(), publisher.nPlayerId, HalvernIAP.GetMarketType(), Market,
            cashProduct.PRODUCT_ID, OnReply<payment.initialize_billing_res>(
                reply => purchase(reply.res, cashProduct.CASH_PRODUCT_SEQ, cashProduct.PRODUCT_TYPE, cbError),
                () => EndBilling(isCovered: true, cbError)));
    }

    // Starts the payment, and keeps the server connection alive while the store's page is open.
    void purchase(string? result, int cashProductSeq, string? cashProductType, Action? cbError)
    {
        MainDataManager.instance.OrNull()?.SetIsBackroundSendPing(true);
        IAP.purchase(new(Publisher.OrNull()?.nPlayerId ?? "", PlatformCode, result), (outcome, bought) =>
        {
            MainDataManager.instance.OrNull()?.SetIsBackroundSendPing(false);
            if (IsOver)
                return;
            if (!outcome.isSuccess() || bought == null)
            {
                EndBilling(isCovered: true, cbError);
                PopupManager.showAlertPopup3(L.T("결제 실패"), L.T("결제를 실패하였습니다."),
                    string.Format(CultureInfo.InvariantCulture, " {0} : [{1}] ", L.T("에러 코드"), outcome.getResponse()));
                return;
            }
            logPurchaseSuccess(bought.getStoreType(), bought.getCurrencyCodeOnMarket(), bought.getAmountMicrosOnMarket(),
                cashProductSeq, bought.getProductId(), cashProductType, bought.getTransactionId(),
                bought.getTransactionIdOnMarket());
            verifyBilling(VerifyType, isPurchase: true, isShowPopup: true, [bought], cbError);
        });
    }

    // Asks the server to verify the purchases in the list, one after the other. After a failure, the remaining ones
    // wait until the game next restores undelivered purchases.
    void verifyBilling(string verifytype, bool isPurchase, bool isShowPopup, List<Purchase> purchaseList, Action? cbError)
    {
        if (purchaseList is not [var bought, .. var others] || Publisher is not { } publisher)
        {
            EndBilling(isPurchase, cbError);
            return;
        }
        payment.verify_billing(Server, HalvernIAP.GetZone(), publisher.nPlayerId, HalvernIAP.GetMarketType(), verifytype,
            bought.toJSONString(), Market, (reply, error) =>
        {
            var isVerified = false;
            Guard.Run(() =>
            {
                if (!string.IsNullOrEmpty(reply.res) && (error == null || !isPurchase))
                    consumeItems(isPurchase, reply.res);
                if (error != null && isShowPopup)
                    MainDataManager.instance.OrNull()?.IsError(isPurchase ? WithPromise(error) : error);
                isVerified = error == null && reply.result;
            });
            if (!isVerified)
            {
                EndBilling(isPurchase, cbError);
                if (error == null && isShowPopup)
                    PopupManager.showAlertPopup(L.T("알림"), "error verify billing.");
                return;
            }
            var bfVIPLv = Server.userInfo?.VIP_LV ?? 0;
            var id = bought.getTransactionId().ToString(CultureInfo.InvariantCulture);
            payment.get_cash_product(Server, id, OnReply<payment.get_cash_product_res>(
                got => Refresh(got.cashProduct ?? new(), () =>
                {
                    if (others.Count > 0)
                    {
                        verifyBilling(verifytype, isPurchase, isShowPopup, others, cbError);
                        return;
                    }
                    EndBilling(isPurchase);
                    if (isShowPopup)
                        ShowResult(isPurchase, got.cashProduct ?? new(), reply.substituteCashProductTitle, bfVIPLv);
                }),
                () => EndBilling(isPurchase, cbError)));
        });
    }

    // Who has just paid must know that he will get his goods, if the server couldn't save them now.
    static APIError WithPromise(APIError error)
        => error.ErrorCode is not (RkErrors.ERR_CODE_COMMON_DB_ERROR or RkErrors.ERR_CODE_COMMON_SERVER_ERROR) ? error : new()
        {
            ErrorType = error.ErrorType, ErrorCode = error.ErrorCode, ErrorMsg = MainDataManager.TextOf(error) + "\n"
                + L.T("결제한 상품은 사라지지 않습니다.\n잠시 뒤 상점을 다시 열면 받을 수 있습니다."),
        };

    // Reloads the data that the purchase has changed. The goods have already been delivered, so `then` runs even if
    // this fails.
    static void Refresh(rk.CashProduct product, Action then)
    {
        then = Once(then);
        var loadCount = Once(() => MainDataManager.tryCntMgr!.LoadTryCount(product.TRY_CNT_IDX, true, then, then));
        MainDataManager.userInfoMgr!.loadUserAccountInfo(loadCount, loadCount);
    }

    static void consumeItems(bool isPurchase, string response) => IAP.consumeItems(new(isPurchase, response), result =>
    {
        Log.Info($"[IAP] onConsumeItem : {result.getResponse()}");
        Log.Info($"[IAP] message : {result.getMessage()}");
    });

    void ShowResult(bool isPurchase, rk.CashProduct product, string? substituteTitle, int bfVIPLv)
    {
        if (!isPurchase)
        {
            PopupManager.showAlertPopup2(L.T("구매 복원"), L.T("구매 복원 처리 완료하였습니다."), () => TellVipLevel(bfVIPLv));
            return;
        }
        var isSubstitute = !string.IsNullOrEmpty(substituteTitle);
        var text = (isSubstitute ? "" : product.PRODUCT_TYPE) switch
        {
            "LV" => "[FFF57FFF][{0}][-]\n\n상품은 [AAAFEFFF]{1}[-]에서 수령할 수 있습니다.",
            "FLATRATE" => "[FFF57FFF][{0}][-]\n\n상품 지급을 완료하였습니다.\n매일 지급 상품은 [AAAFEFFF]{1}[-]에서 수령할 수 있습니다.",
            _ => "[FFF57FFF][{0}][-]\n\n상품 지급을 완료하였습니다.",
        };
        onCashProductPurchaseCompleted.Raise();
        PopupManager.showAlertPopup2(L.T("상품 구매 성공"),
            rk.Texts.Fill(text, L.T(isSubstitute ? substituteTitle : product.TITLE), L.T("[메인화면 - 이벤트]")),
            () => TellVipLevel(bfVIPLv));
    }

    /// <summary>Shows the player's new VIP level if it is higher than `before`.</summary>
    internal static void TellVipLevel(int before)
    {
        if (Server.userInfo is not { } user || user.VIP_LV <= before)
            return;
        PopupManager.ToastPopup("VIPLevelUpResultPopup", 3).OrNull()?.GetComponent<DataMapper>().OrNull()?.setData(user);
        VLLogUtil.SendVIPLevelupLog(user.VIP_LV);
        MainDataManager.userInfoMgr?.Fire("onResourceVRLUpdate");
    }

    static void logPurchaseSuccess(string? storeType, string? currencyCodeOnMarket, string? amountMicrosOnMarket,
        int cashProductSeq, string? productId, string? cashProductType, long transactionId, string? transactionIdOnMarket)
    {
        var market = storeType switch { "googleplay" => "G", "appstore" => "A", _ => null };
        if (market == null)
        {
            Log.Error($"Invalid market: {storeType}");
            return;
        }
        if (!long.TryParse(amountMicrosOnMarket, NumberStyles.Integer, CultureInfo.InvariantCulture, out var micros))
        {
            Log.Error($"Invalid amountMicrosOnMarket: {amountMicrosOnMarket}");
            return;
        }
        var itemType = cashProductType switch { "PACKAGE" => "2", "FLATRATE" => "3", _ => "1" };
        VLLogUtil.SendCashPurchaseLog(market, currencyCodeOnMarket ?? "",
            ((float)(micros / 1_000_000)).ToString(CultureInfo.InvariantCulture),
            cashProductSeq.ToString(CultureInfo.InvariantCulture), productId ?? "", itemType,
            transactionId.ToString(CultureInfo.InvariantCulture), transactionIdOnMarket ?? "");
    }

    /// <summary>Continues a purchase that the player started in the platform's store, outside the game.</summary>
    public void ProcessStoreKitCashProduct()
    {
        if (string.IsNullOrEmpty(StoreKitItemId) || MainDataManager.socketManager is not { } socket || !socket.isConnected())
            return;
        var id = StoreKitItemId;
        StoreKitItemId = "";
        MainDataManager.questMgr?.CancelQuest(false);
        payment.get_product_info(Server, id, OnCoveredReply<payment.get_product_info_res>(reply =>
        {
            if (reply.cashProduct is not { CASH_PRODUCT_SEQ: not 0 } product)
                return;
            if (product is { TryRow: { } limit, Counter: { } used } && used.CNT >= limit.CNT)
                TellLimit();
            else
                BeginPurchase(product, null, null);
        }));
    }

    internal static void TellLimit()
        => PopupManager.showAlertPopup(L.T("구매 횟수 초과"), L.T(RkErrors.ErrString[RkErrors.ERR_CODE_SUMMON_TRY_CNT_MAX]));
}
