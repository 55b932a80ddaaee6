using System.Globalization;
using System.Text.Json;

namespace HalvernS.IAP;

public sealed partial class IAP
{
    /// <summary>Converts a store's replies to records and passes them to the latest listener for that kind of
    /// reply.</summary>
    public sealed class Response : OnCallback
    {
        public void onResponse(CallbackType type, string? response)
        {
            switch (type)
            {
                case CallbackType.CREATE: responseCreate(response); break;
                case CallbackType.GETREMAIN: responseGetRemainTransactions(response); break;
                case CallbackType.CONSUME: responseConsume(response); break;
                case CallbackType.PURCHASE: responsePurchase(response); break;
                case CallbackType.SKULIST: responseSkuList(response); break;
                case CallbackType.REPLACESUBS: responseReplaceSubscription(response); break;
                case CallbackType.SKULISTCUSTOM: responseSkuListCustom(response); break;
                case CallbackType.STARTPURCHASE: onStartPurchase(response); break;
                case CallbackType.REGISTERDELEGATE: responseRegisterGooglePromoListener(response); break;
                case CallbackType.GETPROMOORDER: responseGetPromotionOrderListener(response); break;
                case CallbackType.SETPROMOORDER: responseSetPromotionOrderListener(response); break;
                case CallbackType.GETPROMOVISIBILITY: responseGetPromotionVisibilityListener(response); break;
                case CallbackType.SETPROMOVISIBILITY: responseSetPromotionVisibilityListener(response); break;
                case CallbackType.STARTPROMOPURCHASE: onStartPromoPurchase(response); break;
            }
        }

        static void responseCreate(string? answer) => createIAPListener?.Invoke(new(answer));
        static void responseConsume(string? answer) => consumeListener?.Invoke(new(answer));
        static void responseRegisterGooglePromoListener(string? answer) => registerGooglePromoDelegate?.Invoke(new(answer));
        static void responseSetPromotionOrderListener(string? answer) => setPromotionOrderDelegate?.Invoke(new(answer));
        static void responseSetPromotionVisibilityListener(string? answer)
            => setPromotionVisibilityDelegate?.Invoke(new(answer));
        static void onStartPurchase(string? answer) => startPurchaseDelegate?.Invoke(new(answer));

        // Handles a purchase that the player has started in the app store instead of the game. The reply is the plain
        // product id, not JSON.
        static void onStartPromoPurchase(string? answer) => promotionIAPDelegate?.Invoke(answer);

        static void responseGetRemainTransactions(string? answer)
        {
            var (result, purchases) = Read(answer, [], ListOf("purchases", json => new Purchase(json)));
            getRemainTransactionListener?.Invoke(result, purchases);
        }

        static void responsePurchase(string? answer)
        {
            var (result, purchase) = Read(answer, null, PurchaseOf);
            purchaseListener?.Invoke(result, purchase);
        }

        static void responseReplaceSubscription(string? answer)
        {
            var (result, purchase) = Read(answer, null, PurchaseOf);
            replaceSubscriptionListener?.Invoke(result, purchase);
        }

        static void responseSkuList(string? answer)
        {
            var (result, list) = Read(answer, [], ListOf("skulist", json => new IAPSku(json)));
            skuListener?.Invoke(result, list);
        }

        static void responseSkuListCustom(string? answer)
        {
            var (result, list) = Read(answer, [], ListOf("skulist", json => new IAPSkuCustom(json)));
            skuCustomListener?.Invoke(result, list);
        }

        static void responseGetPromotionOrderListener(string? answer)
        {
            var (result, list) = Read(answer, [], ListOf("promote", json => json));
            getPromotionOrderDelegate?.Invoke(result, list);
        }

        static void responseGetPromotionVisibilityListener(string? answer)
        {
            var (result, visibility) = Read<PromoVisibility?>(answer, null, value => value.Text("promote") is { Length: > 0 } text
                ? (PromoVisibility)int.Parse(text, CultureInfo.InvariantCulture) : null);
            getPromotionVisibilityDelegate?.Invoke(result, visibility ?? PromoVisibility.ERROR);
        }

        // Reads a purchase, which is embedded in the reply as a string of JSON.
        static Purchase PurchaseOf(JsonElement answer) => new(answer.Text("purchase"));

        static Func<JsonElement, List<T>> ListOf<T>(string key, Func<string, T> make)
            => answer => [.. answer.GetProperty(key).EnumerateArray().Select(element => make(element.GetRawText()))];

        // Reads the content of a reply. If the reply reports an error, returns that error and `nothing`. If the reply
        // can't be read, returns `Unreadable` and null.
        static (IAPResult, T?) Read<T>(string? answer, T? nothing, Func<JsonElement, T?> read)
        {
            var result = new IAPResult(answer);
            if (!result.isSuccess())
                return (result, nothing);
            try
            {
                return (result, read(JSONParser.Parse(answer)));
            }
            catch (Exception e) when (JSONParser.IsFault(e))
            {
                EngineLog.Error("The billing kit's answer can't be read: " + e.Message);
                return (IAPResult.Unreadable, default);
            }
        }
    }
}
