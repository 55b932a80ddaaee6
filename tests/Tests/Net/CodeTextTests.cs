/*
 * Checks the tables of error and message texts by samples, by their size and by formatting one
 * message.
 */
namespace Larkfield.Tests.Net;

public class CodeTextTests
{
    [Theory]
    [InlineData(999, "")]
    [InlineData(1023, "전투 중일 때에는 이용할 수 없습니다.")]
    [InlineData(2005, "파티장이 아닙니다.")]
    [InlineData(8066, "길드 전장을 신청하기 위해서는\n30명의 길드원이 길드에 있어야 합니다.")]
    [InlineData(12001, "할번 SDK 통신 중 오류가 발생했습니다.[Z]")]
    [InlineData(12028, "결제 진행 중 오류가 발생했습니다. [-9]")]
    [InlineData(12043, "결제 지급 검증에 실패했습니다. [U]")]
    public void Error_texts(int code, string text) => Assert.Equal(text, RkErrors.ErrString[code]);

    [Fact]
    public void Every_code_has_a_text()
    {
        // The exact counts make an added or lost entry fail here, so they must change together
        // with the tables.
        Assert.Equal(343, RkErrors.ErrString.Count);
        // Only code 999 may have an empty text.
        Assert.Equal([999], RkErrors.ErrString.Where(e => e.Value == "").Select(e => e.Key));
        Assert.Equal(13, RkMessages.MsgString.Count);
        Assert.Equal("[C1F605FF]<가온>[-]님께서 상점에서 [F67F06FF][별의 검][-]을 획득하였습니다.",
            string.Format(RkMessages.MsgString[RkMessages.MSG_CODE_ITEM_SUMMON_GET_MYTHIC], "가온", "별의 검", "을"));
    }
}
