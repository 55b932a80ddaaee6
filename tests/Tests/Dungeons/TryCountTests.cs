using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests how the client processes the server's counters for limited purchases and dungeon entries.</summary>
public sealed class TryCountTests : GameTest
{
    const long Future = 4_000_000_000;

    static TryCountDataManager Counters => MainDataManager.tryCntMgr!;

    static string Record(int idx, int used, long resetAt = Future, int yesterday = 0)
        => $$"""{"TRY_CNT_IDX":{{idx}},"APPLY_SEQ":1,"CNT":{{used}},"RESET_AT_UNIX":{{resetAt}},"YESTERDAY_CNT":{{yesterday}}}""";

    [Fact]
    public void Counters_are_found_by_their_owner_and_begin_anew()
    {
        TestTables.Use(
            "TRY_CNT: TRY_CNT_IDX,APPLY_TYPE,CNT,VIP_KEY,RESET_TYPE; 1,USER,3,,DAILY_5; 2,UNIT,3,,DAYS_7; 3,USER,3,V_MORE,NONE",
            "LEVEL_ST: LV_TYPE,LV_KEY,LEVEL,VALUE; VIP,V_MORE,1,2");
        TimerUtil.setServerTime(1000);
        var heard = 0;
        Counters.setVoidDelegate("onTryCountUpdate", () => heard++);
        Counters.loadAllTryCount(null);
        Server.Answer("tryCount.load_all_try_count",
            $"\"_0\":true,\"_1\":[{Record(1, 2, yesterday: 9)},{Record(2, 1)},{Record(3, 3, resetAt: 5)},{Record(9, 1)}]");
        var first = Counters.GetInfo(1)!;
        Assert.Equal((1, 0, true, "매일 5시"),
            (first.REMAIN_CNT, first.DP_YESTERDAY_CNT, first.IS_HAVE_COUNT, first.TRY_CNT.DP_RESET_TIME));
        // Counter 2 needs a main hero, which this player doesn't have. Counter 3 has expired, and counter 9 doesn't
        // exist.
        Assert.Equal((null, 0, null), (Counters.GetInfo(2), Counters.GetInfo(3)!.CNT, Counters.GetInfo(9)));
        Assert.Equal(3, Counters.GetInfo(3)!.TRY_CNT.MAX_TRY_CNT);
        Session.vsession!.userInfo!.VIP_LV = 1;
        Assert.Equal(5, Counters.GetInfo(3)!.REMAIN_CNT);

        var done = 0;
        Counters.LoadTryCount(0, false, () => done++, null);
        Counters.LoadTryCount(1, false, () => done++, () => done += 10);
        Assert.Null(Counters.GetInfo(1));
        Server.Answer("tryCount.load_try_counts", $"\"_0\":[{Record(1, 3)}]");
        Assert.Equal((3, 2, 2), (Counters.GetInfo(1)!.CNT, done, heard));
        Counters.LoadTryCount(1, false, () => done++, () => done += 10);
        Server.Answer("tryCount.load_try_counts", error: 10001);
        // The request has failed, which adds 10 to `done`. The count 3 from the previous request is still valid.
        Assert.Equal((12, 2, 3), (done, heard, Counters.GetInfo(1)!.CNT));
    }
}
