using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Shops;

public sealed class RetrievalPriceTests : GameTest
{
    const string Tables = "CHALLENGE: CHALLENGE_SEQ,CHALLENGE_TYPE,RETRIEVE_CASH_IDX,RETRIEVE_GOLD_IDX; 1,A,11,0; 2,B,12,0",
        Products = "PRODUCT: PRODUCT_IDX,PAYMENT_TYPE,PAYMENT_VALUE; 11,GEM,100; 12,GEM,200",
        Tries = "TRY_CNT: TRY_CNT_IDX,CNT,RESET_TYPE,DP_TEXT; 1,3,DAILY_5,; 2,5,DAILY_5,";

    [Theory]
    // The player missed two attempts at challenge 1, which cost 100 each to buy back, and none at challenge 2.
    [InlineData("1 2", 200)]
    // Challenge 9 isn't in the tables. The total must then be 0, because a partial price would be wrong.
    [InlineData("1 9 2", 0)]
    [InlineData("", 0)]
    public void All_missed_entries_cost_what_was_left_of_them(string challenges, int price)
    {
        TestTables.Use(Tables, Products, Tries);
        var counters = MainDataManager.getTryCountDataManager()!;
        counters.loadAllTryCount(null);
        Server.Answer(Server.Open[^1], """
            "_0":true,"_1":[{"TRY_CNT_IDX":1,"APPLY_SEQ":1,"YESTERDAY_CNT":1},{"TRY_CNT_IDX":2,"APPLY_SEQ":1,"YESTERDAY_CNT":5}]
            """);
        counters.retList = [.. challenges.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse)
            .Select(idx => new rk.UserTryCnt { RETRIEVE_TYPE = "CHALLENGE", RETRIEVE_IDX = idx, TRY_CNT_IDX = Math.Min(idx, 2) })];
        var any = new rk.Category();
        Assert.Equal(price, any.COST_VALUE_RETRIEVE_ALL_CASH);
        if (challenges == "")
            Assert.Equal(11, any.REPRESENT_CASH_RETRIEVE_LIST?.PRODUCT_IDX);
    }
}
