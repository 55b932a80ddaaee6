using System.Text.Json;
using Larkfield.LocalWorld;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Server;

/// <summary>Tests how players pay and receive money, items and experience, and that each time an event (`Deed`) is
/// raised.</summary>
public sealed class LedgerTests : WorldTest
{
    const int Tea = 10001, Sword = 11101;
    static readonly Origin Test = new("TEST");

    [Saved("test_deeds")]
    sealed class Witness : PlayerState
    {
        public List<string> Seen { get; } = [];
    }

    [OnDeed]
    static void Note(Player player, Deed deed) => player.Get<Witness>().Seen.Add(deed switch
    {
        LevelReached reached => $"level {reached.Level}",
        Paid paid => $"paid {paid.Goods.Amount}",
        Gained gained => $"gained {gained.Goods.Amount}",
        _ => deed.GetType().Name,
    });

    string Deeds => Read(player => string.Join(", ", player.Get<Witness>().Seen));

    // The sizes of all stacks in the bag, without the worn starting gear.
    string Stacks => Read(player => string.Join(' ', player.Get<Bag>().Items
        .Where(item => !player.Get<Bag>().IsWorn(item)).Select(item => item.Count)));

    [Fact]
    public void Nobody_pays_more_than_they_have_or_less_than_nothing()
    {
        Assert.Equal(ERR_CODE_COMMON_NOT_ENOUGH_COST, Refusal(player => player.Pay("GLD", 10_001)));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refusal(player => player.Pay("GLD", -1)));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refusal(player => player.Grant(new("GLD", -1), Test)));
        Assert.Equal(ERR_CODE_ITEM_NOT_ENOUGH, Refusal(player => player.Pay(Goods.Item(Tea))));
        Change(player => player.Pay("GLD", 10_000));
        Assert.Equal(0, Balance());
        Assert.EndsWith("FirstHeroChosen, paid 10000", Deeds);
    }

    [Theory]
    [InlineData(WhenFull.Drop, 9_999, 0)]
    [InlineData(WhenFull.Mail, 9_999, 2)]
    [InlineData(WhenFull.Exceed, 10_001, 0)]
    public void A_cap_holds_as_the_giver_says(WhenFull whenFull, long balance, long mailed)
    {
        Assert.Equal(ERR_CODE_COMMON_OVER_RESOURCE_MAX, Refusal(player => player.Grant(new("FRP", 10_001), Test)));
        Assert.Equal(balance, Read(player => player.Grant(new("FRP", 10_001), Test, whenFull).Amount));
        Assert.Equal(balance, Balance("FRP"));
        Assert.Equal(mailed, Read(player => player.Mailbox().Mails
            .Sum(mail => mail.Goods is { Type: "FRP" } rest ? rest.Amount : 0)));
    }

    [Fact]
    public void Items_stack_and_the_client_learns_what_came_and_went()
    {
        using var client = SignedInClient();
        Change(player => player.Grant(Goods.Item(Tea, 90), Test));
        Change(player => player.Grant(Goods.Item(Tea, 15), Test));
        Change(player => player.Grant(Goods.Item(Sword, 2), Test));
        Assert.Equal("105 1 1", Stacks);
        JsonElement[] Ask(string method, string arguments)
            => [.. client.Ask(method, arguments).GetProperty("Value").GetProperty("_0").EnumerateArray()];
        var seen = Ask("item.get_item_list", "[]").Max(item => item.GetProperty("LAST_AT").GetInt64());

        // These changes happen in the same second as the last request. The next one must still report them.
        Change(player => player.Pay(Goods.Item(Tea, 10)));
        Change(player => player.Pay(Goods.Item(Sword)));
        Assert.Equal(["95 N INV_101", "0 Y INV_101"], Ask("item.get_changed_item_list", $"[{seen}]")
            .Select(item => $"{item.GetProperty("ITEM_CNT")} {item.GetProperty("DELETED")} {item.GetProperty("INVEN_TYPE")}"));
    }

    [Fact]
    public void A_full_bag_refuses_mail_and_drops_loot()
    {
        using var client = SignedInClient();
        var slots = Read(player => player.Get<Bag>().FreeSlots("INV_101"));
        Assert.Equal(slots, Read(player => player.Grant(Goods.Item(Sword, long.MaxValue), Test, WhenFull.Drop).Amount));
        var soup = Read(player => player.Mailbox().Mails.First(mail => mail.Goods?.Type == Goods.ItemType).Seq);
        Assert.Equal(ERR_CODE_ITEM_NO_INVEN_SPACE, client.Try("post.get_post_attach", $"[{soup}]"));
        Assert.Equal(["INVEN_UPDATE", "INVEN_FULL"], client.Pushes.Select(push => push.GetProperty("Type").GetString()));
        Assert.Equal((10_000, 4), (Balance(), Read(player => player.Mailbox().Mails.Count)));
    }

    [Fact]
    public void Experience_passes_each_level_and_ends_at_the_highest()
    {
        using var client = SignedInClient();
        var gain = Experience.Needed(Server.Tables, 1) + Experience.Needed(Server.Tables, 2) + 5;
        Change(player => player.Grant(Goods.Exp(gain), new("FIELD") { Corpse = "1003" }));
        Assert.EndsWith($"level 2, level 3, gained {gain}", Deeds);
        var push = client.ReadReply().Body;
        var told = JsonSerializer.Deserialize<rk.ExpInfo>(push.GetProperty("Msg").GetString()!, Json.Wire)!;
        Assert.Equal((3, 2, 5, "1003"),
            (told.LEVEL, told.LEVEL_INCREMENT, told.EXP, push.GetProperty("StringValue").GetString()));

        Change(player => player.Grant(Goods.Exp(long.MaxValue), Test));
        Assert.Equal((Server.Tables.Number("UNIT_MAX_LEVEL"), 0), Read(player => (player.MainHero!.Level, player.MainHero.Exp)));
    }

    [Fact]
    public void Mail_ends_by_the_worlds_clock()
    {
        var seq = Read(player => player.Mailbox().Mails[0].Seq);
        Time.Advance(TimeSpan.FromDays(365));
        Assert.Equal(ERR_CODE_POST_CLOSE, Assert.Throws<CallError>(
            () => Server.Call<RC.post.get_post_attach_res>(UserSeq, seq)).Code);
        Assert.Null(Server.Call<RC.post.receive_all_post_res>(UserSeq).postList);
    }
}
