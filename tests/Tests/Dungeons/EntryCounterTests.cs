using Larkfield.LocalWorld;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests how the server limits the entries to dungeons. The tests start at noon in the server's time
/// zone.</summary>
public sealed class EntryCounterTests : WorldTest
{
    const int Cellar = 25101, Repeat = 2;

    (int Left, int LeftBefore) Now(int idx = Cellar) => Read(player => (player.Entries(idx).Left, player.Entries(idx).LeftBefore));

    [Fact]
    public void Entries_are_used_up_bought_and_come_back_at_five()
    {
        Change(player => player.Entries("DUNGEON").Use(2));
        Assert.Equal(ERR_CODE_MY_TRY_CNT_OVER, Refusal(player => player.Entries(Cellar).Use(2)));
        Assert.Equal(ERR_CODE_COMMON_NOT_ENOUGH_COST,
            Refusal(player => player.Entries(Cellar).Buy(player.Entries(Repeat), new("GEM", 101))));
        Change(player => player.Entries(Cellar).Buy(player.Entries(Repeat), new("GEM", 40)));
        Assert.Equal((2, 4, 60), (Now().Left, Now(Repeat).Left, Balance("GEM")));
        Change(player => player.Entries(Cellar).GiveBack(9));
        Assert.Equal(ERR_CODE_CHARGE_CNT_FAILED,
            Refusal(player => player.Entries(Cellar).Buy(player.Entries(Repeat), new("GEM", 1))));

        Change(player => player.Entries(Cellar).Use(3));
        Time.Advance(TimeSpan.FromMinutes(17 * 60 - 1));
        Assert.Equal((0, 3), Now());
        Time.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal((3, 0), Now());
        Time.Advance(TimeSpan.FromDays(2));
        Assert.Equal((3, 3), Now());
        Assert.Equal(int.MaxValue, Now(0).Left);
        Assert.Equal(ERR_CODE_TRY_CNT_PROV_NIL, Refusal(player => player.Entries(999)));
    }

    [Fact]
    public void The_client_hears_of_a_change_and_reads_the_same()
    {
        using var client = SignedInClient();
        Change(player => player.Entries(Cellar).Use());
        Assert.Equal("TRY_CNT_UPDATED", client.ReadReply().Body.GetProperty("Type").GetString());
        var all = Server.Call<RC.tryCount.load_all_try_count_res>(UserSeq).list!;
        var some = Server.Call<RC.tryCount.load_try_counts_res>(UserSeq, new[] { Cellar, Repeat }, true).list!;
        Assert.Equal([(Cellar, 1)], all.Select(count => (count.TRY_CNT_IDX, count.CNT)));
        Assert.Equal([(Cellar, 1), (Repeat, 0)], some.Select(count => (count.TRY_CNT_IDX, count.CNT)));
        Assert.All(some, count => Assert.Equal((UserSeq, 17 * 3600), (count.APPLY_SEQ,
            count.RESET_AT_UNIX - Time.GetUtcNow().ToUnixTimeSeconds())));
    }
}
