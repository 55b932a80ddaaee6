using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Server;

/// <summary>Tests that other players aren't slowed down when a cheater repeats calls or makes them very
/// large.</summary>
public sealed class CallCostTests : WorldTest
{
    static int sheets;

    [Answers]
    static void Count(Player player, SheetWanted deed) => sheets++;

    long Make(string name)
    {
        var seq = StartingStates.Make(Server, "veteran", name, name);
        Server.Store.Use(tx => tx.GetPlayer(seq).GoOnline());
        return seq;
    }

    [Fact]
    public void A_list_is_no_longer_than_a_client_needs_and_its_changes_make_one_sheet()
    {
        var seq = Make("까치");
        Server.Call<user.enter_field_res>(seq, 1002, 0);
        var worn = Server.Store.Use(tx => tx.GetPlayer(seq) is var player
            ? player.Get<Bag>().Wearings.First(worn => worn.HeroSeq == player.MainHero!.Seq && worn.Set > 0) : null!);
        void Wear(int times) => Server.Call<item.attach_item_list_to_unit_res>(seq, worn.HeroSeq,
            Enumerable.Repeat(worn.ItemSeq, times).ToArray(), worn.Set);
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Assert.Throws<CallError>(() => Wear(1000)).Code);
        sheets = 0;
        Wear(10);
        Assert.Equal(1, sheets);

        // The inner lists count too: 20 lists with 20 entries each are 420 entries, which is over the limit of 400.
        var counts = Enumerable.Range(0, 20).ToDictionary(i => $"{i}", _ => Enumerable.Range(1, 20).ToDictionary(i => (long)i, _ => 1));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS,
            Assert.Throws<CallError>(() => Server.Call<item.auto_sell_item2_res>(seq, counts)).Code);
    }

    // When a client gets a push about its guild or friends, it loads a whole list. So the server must limit these
    // pushes.
    [Fact]
    public void Joining_a_guild_or_asking_for_friendship_in_a_loop_keeps_nobodys_client_busy()
    {
        var (member, visitor) = (Make("달래"), Make("까치"));
        var guild = Server.Store.Use(tx => LocalWorld.Guilds.Found(tx.GetPlayer(member), "등불", Guild.OpenToAll).Seq);
        using var client = new BareClient(Server).Open().SignIn(member, "달래");
        Server.Call<voiceroom.join_res>(member, $"guild-{guild}", false);
        for (var round = 0; round < 50; round++)
        {
            Server.Call<guild.request_join_res>(visitor, guild, visitor, "U", "");
            Server.Call<voiceroom.join_res>(visitor, $"guild-{guild}", false);
            Server.Call<guild.leave_guild_res>(visitor);
            Server.Call<friend.request_friend_res>(visitor, member);
            Server.Call<friend.cancel_request_friend_res>(visitor, member);
        }
        List<System.Text.Json.JsonElement> Heard(string type)
        {
            client.Ask("user.get_field");
            return client.Pushes.FindAll(push => push.GetProperty("Type").GetString() == type);
        }
        // Who is removed from his voice room must hear it at once, or it would end his stay in the next one.
        Server.Push(new("VOICE_ROOM", ""), member);
        Assert.Equal("", Heard("VOICE_ROOM")[^1].GetProperty("Msg").GetString());
        string[] types = ["GUILD_UPDATE", "FRIEND_STATUS", "VOICE_ROOM"];
        var before = Array.ConvertAll(types, type => Heard(type).Count);
        Assert.All(before, count => Assert.InRange(count, 1, 10));
        // The server limits how often it sends these pushes, but the client must still be told about the last change.
        Patience.Until(() => types.Zip(before).All(type => Heard(type.First).Count > type.Second));
        Assert.DoesNotContain($"{visitor}", Heard("VOICE_ROOM")[^1].GetProperty("StringValue").GetString());
    }

    [Fact]
    public void Items_that_come_and_go_dont_pile_up_for_a_client_that_never_asks()
    {
        var last = Server.Store.Use(tx =>
        {
            var bag = tx.GetPlayer(UserSeq).Get<Bag>();
            for (var i = 0; i < 3000; i++)
                bag.Remove(bag.Create(tx.Tables.Get<rk.Item>(13101)), 1);
            return bag.LastChange;
        });
        var (removed, slots) = Read(player => (player.Get<Bag>().Removed, player.Get<Bag>().RemovedSlots));
        Assert.Equal((2000, 2000), (removed.Count, slots.Count));
        Assert.Equal(last, Math.Max(removed[^1].ChangedAt, slots[^1].ChangedAt));
    }

    // All players wait while the server reads these lists, and two friends can make them as long as they like.
    [Fact]
    public void Endless_trades_and_mails_are_read_in_parts()
    {
        Change(player =>
        {
            for (var i = 0; i < 2500; i++)
            {
                player.Tx.Add(new Listing { Seller = UserSeq, Buyer = 1, ItemIdx = 10001, SoldAt = player.Tx.Now });
                player.Tx.Add(new Mail { UserSeq = UserSeq, ClosesAt = player.Tx.Now + 1000, Goods = new("GLD", 1) });
            }
        });
        Assert.Equal(50, Server.Call<trade.get_total_trade_page_res>(UserSeq, "MY_HISTORY", 0, "").total_page_count);
        int Waiting() => Read(player => player.Mailbox().Mails.Count);
        var before = Waiting();
        Server.Call<post.receive_all_post_res>(UserSeq);
        Assert.Equal(before - 1000, Waiting());
    }

    [Fact]
    public void Orders_that_are_never_paid_dont_pile_up()
    {
        var product = Server.Tables.All<rk.CashProduct>().First(row => row.DISPLAY_YN == "Y" && row.TRY_CNT_IDX == 0);
        int Order() => Record.Exception(() => Server.Call<payment.initialize_billing_res>(UserSeq, "", "", "", "AOS", product.PRODUCT_ID))
            is CallError error ? error.Code : 0;
        int Count() => Server.Store.Use(tx => tx.All<BillingOrder>().Count());
        Assert.All(Enumerable.Range(0, 20), _ => Assert.Equal(0, Order()));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR, Order());
        Time.Advance(TimeSpan.FromDays(2));
        Assert.All(Enumerable.Range(0, 20), _ => Assert.Equal(0, Order()));
        Assert.Equal((20, RkErrors.ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR), (Count(), Order()));
    }
}
