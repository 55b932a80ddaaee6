using HalvernS.IAP;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the messages between the game, its server and the billing library.</summary>
public sealed class BillingKitTests : IDisposable
{
    const string Paid = """
        {"transactionId":"202612260000012345","storeType":"googleplay","applicationId":"a","productId":"","itemId":"gem",
        "marketTID":"T1","currencyCodeOnMarket":"KRW","amountMicrosOnMarket":3900000000,"ipaddr":"","promoFlag":"",
        "purchaseData":"{}","signature":"s","receiptData":"r","adid":"","platformId":"p","hvDeviceKey":"","originSubsKey":""}
        """;

    public void Dispose() => IAP.Forget();

    [Fact]
    public void A_purchase_keeps_all_digits_of_its_number()
    {
        var purchase = new Purchase(Paid);
        Assert.Equal((202612260000012345, "gem", "0.0.0.0", "N", "3900000000"), (purchase.getTransactionId(),
            purchase.getProductId(), purchase.getIpaddr(), purchase.getPromoFlag(), purchase.getAmountMicrosOnMarket()));
        var written = System.Text.Json.JsonElement.Parse(purchase.toJSONString());
        Assert.Equal(18, written.GetPropertyCount());
        Assert.Equal(("202612260000012345", "202612260000012345"),
            (written.GetProperty("transactionId").GetString(), written.GetProperty("tId").GetString()));

        var broken = new Purchase(Paid.Replace("\"productId\":\"\",", ""));
        Assert.Equal(("a", "", ""), (broken.getApplicationId(), broken.getProductId(), broken.getSignature()));
    }

    [Theory]
    [InlineData("", -1, "")]
    [InlineData("no JSON", -999, "")]
    [InlineData("""{"resCode":5}""", 5, "")]
    [InlineData("""{"resCode":0,"transactionId":7}""", -999, "")]
    [InlineData("""{"resCode":0,"transactionId":7,"applicationId":"a"}""", 0, "")]
    [InlineData("""{"resCode":"0","transactionId":"7","applicationId":"a","Etc01":{"strMac":"m","token":"t"}}""", -999, "m")]
    [InlineData("""{"resCode":0,"transactionId":7,"applicationId":"a","Etc01":{"token":"t","amount":9}}""", 0, "t")]
    public void An_order_that_the_server_refuses_has_no_request(string answer, int result, string token)
    {
        var order = new PurchaseData("p", "Halvern", answer);
        Assert.Equal((result, "HV"), (order.getResult(), order.getPlatformCode()));
        Assert.Equal(result == 0, order.toJSONString() != null);
        if (result == 0)
            Assert.Contains($"\"accessToken\":\"{token}\"", order.toJSONString());
    }

    [Theory]
    [InlineData(0, true, "1 2 3")]
    [InlineData(0, false, "1 2 3 4 5")]
    [InlineData(1, true, "")]
    [InlineData(1, false, "1 2 3 4 5")]
    public void The_store_forgets_what_was_handed_over_and_in_a_restoring_all(int code, bool isPurchase, string forgotten)
    {
        var results = string.Join(',', new[] { 0, 2, 805, 811, 3 }.Select(
            (result, i) => $$"""{"transactionId":"{{i + 1}}","result":{{result}}}"""));
        var data = new ConsumeData(isPurchase, $$"""{"resCode":{{code}},"results":[{{results}}]}""");
        Assert.Equal(forgotten, string.Join(' ', data.getConsumeData().Select(purchase => purchase.getTransactionId())));
    }

    [Theory]
    [InlineData("no JSON", 6, "")]
    [InlineData("""{"code":"3","msg":"closed"}""", 3, "")]
    [InlineData("""{"code":0,"msg":""}""", 6, null)]
    [InlineData("""{"code":0,"msg":"","purchases":[]}""", 0, "")]
    [InlineData("""{"code":0,"msg":"","purchases":[{"transactionId":5},{"transactionId":6}]}""", 0, "5 6")]
    public void An_answer_that_cant_be_read_counts_as_a_failure(string answer, int code, string? purchases)
    {
        (int, string?) heard = default;
        Listen((result, list) => heard = (result.getResponse(),
            list == null ? null : string.Join(' ', list.Select(purchase => purchase.getTransactionId()))));
        new IAP.Response().onResponse(CallbackType.GETREMAIN, answer);
        Assert.Equal((code, purchases), heard);
    }

    // Registers `listener` by requesting the unfinished purchases. The request itself throws an exception, because
    // there is no store in the test.
    static void Listen(OnGetRemainTransactionsDeleate listener)
        => Assert.Throws<InvalidOperationException>(() => IAP.getRemainTransactions(listener));
}
