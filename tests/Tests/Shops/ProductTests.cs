using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Shops;

public sealed class ProductTests : GameTest
{
    [Theory]
    [InlineData(0, 0, "1,500||False True False False")]
    [InlineData(1, 0, "0|무료 소환 가능|True True False True")]
    [InlineData(1, 1, "1,500|1/1|False False True True")]
    [InlineData(2, 1, "1,500||False False False True")]
    [InlineData(3, 1, "1,500||False False False False")]
    public void A_free_summon_is_free_while_a_try_is_left(int tries, int used, string shown)
    {
        TestTables.Use("TRY_CNT: TRY_CNT_IDX,CNT,RESET_TYPE,DP_TEXT; 1,1,HOURLY_6,{0}/{1}; 2,1,NONE,; 3,1,DAILY,");
        MainDataManager.getTryCountDataManager()!.loadAllTryCount(null);
        Server.Answer(Server.Open[^1], $$""" "_1":[{"TRY_CNT_IDX":{{tries}},"APPLY_SEQ":1,"CNT":{{used}},"RESET_AT_UNIX":4000000000}]""");
        var p = new rk.Product { TRY_CNT_IDX = tries, FREE_SUMMON = "Y", PAYMENT_VALUE = 1500 };
        Assert.Equal(shown,
            $"{p.PAYMENT_TITLE}|{p.TRY_CNT_TEXT}|{p.TRY_CNT_EXIST} {p.BUY_AVAIL} {p.TIME_COUNT_DP} {p.IS_RED_ICON_CHECK}");
    }

    [Theory]
    [InlineData("RARE", false)]
    [InlineData("EPIC", true)]
    public void Rays_turn_behind_a_summoned_card_of_a_high_grade_before_it_is_opened(string grade, bool hasRays)
    {
        var card = Template("SummonCard").Instantiate();
        card.Bind(new rk.UserItem { ITEM = new() { ITEM_GRADE = grade } });
        Step();
        Assert.Equal(hasRays, card.GetComponentsBelow<Sprite>().Exists(sprite => sprite.Object.Name == "Sun"));
    }
}
