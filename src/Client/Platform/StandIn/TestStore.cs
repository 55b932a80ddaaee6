using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using HalvernS;
using HalvernS.IAP;

namespace Larkfield;

/// <summary>A test store for the billing kit. It charges no money, and its payment sheet says so. Like a real store, it
/// signs receipts, and stores each purchase until the game reports its delivery. To test a failed payment, script the
/// answer "purchase" in `Answers`.</summary>
sealed class TestStore
{
    const string Sheet = "PaymentPage";
    const int Location = 1101, Cancelled = 1;

    static List<PublisherState.OpenPurchase> Open => PublisherSdk.State.openPurchases;

    static void Answer(string receiver, string method, int code = 0, string message = "OK", string? key = null,
        JsonNode? value = null)
    {
        var answer = new JsonObject { ["code"] = code, ["msg"] = message };
        if (key != null)
            answer[key] = value;
        Messages.Post(receiver, method, HalvernS.Internal.Utils.ToJson(answer)!);
    }

    public void setZone(string zone) { }
    public void setUseHvsLog(bool isUsed) { }
    public void setUseSkuAlert(bool isUsed) { }
    public void setHvsLogUrl(string url) { }
    public void createIAP(string storeType, bool debuggable, string receiver, string method) => Answer(receiver, method);

    /// <summary>Returns the unfinished purchases, newest first. The game stops at the first one that its server
    /// rejects, which may be an older one of another player on this device.</summary>
    public void getRemainTransactions(object activity, string receiver, string method) => Answer(receiver, method,
        key: "purchases", value: new JsonArray([.. Open.AsEnumerable().Reverse().Select(open => JsonNode.Parse(open.purchase))]));

    public void consumeItems(object activity, string? request, string receiver, string method)
    {
        var order = JSONParser.Parse(request);
        var over = new ConsumeData(order.GetProperty(ItemKeys.IS_PURCHASE).GetBoolean(), order.Text(ItemKeys.SERVER_RESP))
            .getConsumeData();
        if (Open.RemoveAll(open => over.Exists(purchase => purchase.getTransactionId() == open.transactionId)) > 0)
            PublisherSdk.State.Save();
        Answer(receiver, method);
    }

    /// <summary>Starts a purchase. Fails if `request` is null, which means that the game server rejected the
    /// order.</summary>
    public void purchase(object activity, string? request, string receiver, string method)
    {
        if (request == null)
        {
            Answer(receiver, method, ResultCode.PARAMETER_INVALIDATE, "There is no order");
            return;
        }
        if (Answers.Take("purchase") is { } scripted && (int?)scripted["code"] is not (null or 0) and var code)
        {
            Answer(receiver, method, code.Value, (string?)scripted["message"] ?? "Scripted");
            return;
        }
        var order = JSONParser.Parse(request);
        var page = PublisherPage.Open(Sheet, null, state => End(order, state == UIViewState.REWARDED, receiver, method), Location);
        if (page == null)
            Answer(receiver, method, ResultCode.MARKET_ERROR, "The payment sheet is missing");
        else if (page.GetComponent<PaymentSheet>() is { } sheet)
            sheet.Show(JSONParser.Parse(order.Text(ItemKeys.SERVER_RESP)).Text(ItemKeys.PRODUCT_NAME, ""), order.Int(ItemKeys.AMOUNT));
    }

    static void End(System.Text.Json.JsonElement order, bool isPaid, string receiver, string method)
    {
        if (!isPaid)
        {
            Answer(receiver, method, Cancelled, "The player has cancelled");
            return;
        }
        var id = JSONParser.Parse(order.Text(ItemKeys.SERVER_RESP)).Long("transactionId");
        var purchase = new PublisherState.OpenPurchase { transactionId = id, purchase = MakeReceipt(order, id) };
        Open.Add(purchase);
        // Save before reporting the purchase to the game, because the program may be closed at any time. Take no payment that
        // can't be saved: its goods could be lost.
        if (PublisherSdk.State.Save())
        {
            Answer(receiver, method, key: "purchase", value: purchase.purchase);
            return;
        }
        Open.Remove(purchase);
        MainDataManager.Toast(L.T("저장 장치에 기록할 수 없어 결제하지 않았습니다."));
        Answer(receiver, method, ResultCode.MARKET_ERROR, "The purchase can't be saved");
    }

    static string MakeReceipt(System.Text.Json.JsonElement order, long id)
    {
        var (product, account) = (order.Text(ItemKeys.PRODUCT_ID), order.Text(ItemKeys.PLATFORM_ID));
        var number = $"TEST.{RandomNumberGenerator.GetInt32(1_000_000, 10_000_000)}-{id % 100_000:00000}";
        var data = HalvernS.Internal.Utils.ToJson(new JsonObject
        {
            ["orderId"] = number, ["productId"] = product, ["accountId"] = account,
            ["developerPayload"] = id.ToString(CultureInfo.InvariantCulture),
            ["purchaseTime"] = Clock.Now.ToUnixTimeMilliseconds(),
        })!;
        var micros = (order.Int(ItemKeys.AMOUNT) * 1_000_000L).ToString(CultureInfo.InvariantCulture);
        return new Purchase("googleplay", order.Text(ItemKeys.APP_ID), id, product, number, data, number, Sign(data), "KRW",
            micros, null, null, null, account, null).toJSONString();
    }

    static string Sign(string data)
    {
        using var key = ECDsa.Create();
        key.ImportPkcs8PrivateKey(Convert.FromBase64String(ServiceKeys.Current.testStoreKey), out _);
        return Convert.ToBase64String(key.SignData(Encoding.UTF8.GetBytes(data), HashAlgorithmName.SHA256));
    }

    // Unsupported: this store has no subscriptions and no product lists.

    public void skuList(object activity, string request, string receiver, string method) => Refuse(receiver, method);
    public void skuListCustom(object activity, string request, string receiver, string method) => Refuse(receiver, method);
    public void replaceSubscription(object activity, string old, string next, string receiver, string method)
        => Refuse(receiver, method);
    public void registerGooglePromoListener(object activity, string receiver, string broadcasts, string method)
        => Refuse(receiver, method);
    public void unregisterGooglePromoListener(object activity) { }

    static void Refuse(string receiver, string method)
        => Answer(receiver, method, ResultCode.NO_SUPPORTED_API, IAPResult.NotSupported.getMessage());
}

/// <summary>The payment sheet of the test store.</summary>
public class PaymentSheet : Component
{
    public Label? Product, Price;

    public void Show(string product, int price)
    {
        if (Product.Alive())
            Product.text = product;
        if (Price.Alive())
            Price.text = $"₩ {price:#,0}";
    }
}
