using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Tests what screens show about a player's membership, achievement points and last visit.</summary>
public sealed class PlayerRecordTests : StaticDataTest
{
    public PlayerRecordTests() => Load(
        "LEVEL_EXP: LVEXP_IDX,LVEXP_KEY,LEVEL,EXP; 1,ACHIEVEMENT,0,100; 2,ACHIEVEMENT,1,2000; 3,VIP,0,500; 4,VIP,1,500; 5,VIP,2,1000",
        "LEVEL_ST: LV_TYPE,LV_KEY,LEVEL,STAT_IDX,VALUE; VIP,V_EXP_BUFF,2,0,10");

    [Theory]
    [InlineData(0, 0, "0% X 2 다음 멤버스 1 등급까지 500PT가 필요합니다.")]
    [InlineData(2, 300, "30% X 2.2 다음 멤버스 3 등급까지 700PT가 필요합니다.")]
    [InlineData(2, 996, "99% X 2.2 다음 멤버스 3 등급까지 4PT가 필요합니다.")]
    [InlineData(3, 0, "MAX X 2 최종단계입니다.")]
    public void Membership(int level, int points, string expected)
    {
        var player = new rk.UserInfo { VIP_LV = level, VIP_EXP = points };
        Assert.Equal(expected, $"{player.VIP_PERCENT_DP} {player.CONFLICT_EXP_BUFF_RATE_DP} {player.NEXT_VIP_CHARGE_COST_DP}");
    }

    [Theory]
    [InlineData(0, 100, "100/100 1 True 01")]
    [InlineData(1, 1500, "1,500/2,000 0.75 False 01")]
    [InlineData(2, 9000, "MAX 1 False 02")]
    public void Achievements(int level, int points, string expected)
    {
        var player = new rk.UserInfo { ACHIEVE_LV = level, ACHIEVE_EXP = points };
        Assert.Equal(expected,
            $"{player.ACHIEVE_POINT_DP} {player.ACHIEVE_POINT_SLIDER} {player.IS_ACHIEVE_LEVEL_UP} {player.ACHIEVE_TIER_ICON.Split(',')[0][^2..]}");
    }

    [Fact]
    public void Who_is_there_comes_first_and_then_who_has_left_last()
    {
        const long Now = 1_800_000_000, Hour = 3600;
        TimerUtil.setServerTime(Now);
        var there = new rk.UserInfo { IS_ONLINE = true, LAST_LOGIN_AT = Now - 2 * Hour - 330 };
        var gone = new rk.UserInfo { LAST_LOGIN_AT = Now - 100 * Hour, LAST_LOGOUT_AT = Now - 77 * Hour };
        Assert.Equal((109_995, "접속 중"), (there.USER_LIST_SORT_IDX, there.LAST_LOGIN_AT_DP));
        Assert.Equal((200_003, "최종 접속 4일 전"), (gone.USER_LIST_SORT_IDX, gone.LAST_LOGIN_AT_DP));
    }
}
