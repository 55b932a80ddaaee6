using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Xml.Linq;
using HalvernS.IAP;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using RC;

namespace Larkfield.Tests.Shops;

/// <summary>Tests what the server's shops deliver and what they refuse.</summary>
public sealed class StoreRuleTests : WorldTest
{
    const int GearSummon = 27201, TenSummons = 27202, Candles = 27104, Tea = 27101, VipCandles = 27161;

    public StoreRuleTests() => Change(QuestStates.OpenAll);

    [Fact]
    public void Nothing_is_sold_before_the_story_opens_the_shop()
    {
        var early = Local.CreatePlayer("early", "이른새");
        void Refused<T>(params object[] arguments) where T : struct
            => Assert.Throws<CallError>(() => Server.Call<T>(early, arguments));
        Refused<store.buy_product_res>(Tea);
        Refused<store.summon_product_res>(GearSummon, 0);
        Refused<trade.buy_trade_item_res>(1L);
        Refused<trade.register_trade_item_res>(Server.Store.Use(tx => tx.GetPlayer(early).Get<Bag>().Items[0].Seq), 1, 100);
    }

    [Fact]
    public void Experience_isn_t_sold_to_a_hero_who_can_t_learn_any_more()
    {
        const int Scroll = 27144, Price = 40;
        Change(player =>
        {
            LocalWorld.Guilds.Found(player, "등불지기", Guild.OpenToAll);
            player.Grant(new("GTK", 2 * Price), new("TEST"));
            player.MainHero!.Level = 30;
        });
        Assert.True(Server.Call<store.buy_product_res>(UserSeq, Scroll).ret);
        Change(player => player.Get<Growth>(player.MainHero!).FeedStone(1_000_000));
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, Scroll));
        Assert.Equal(Price, Balance("GTK"));
    }

    [Fact]
    public void Nothing_that_enlarges_the_bag_is_sold_to_who_has_the_largest()
    {
        const int Pocket = 27109;
        Change(player => player.Grant(new("GEM", 1000), new("TEST")));
        Assert.True(Server.Call<store.buy_product_res>(UserSeq, Pocket).ret);
        Change(player => SaleCalls.AddSlots(player, $"INV_{player.MainHero!.HeroIdx}", 200));
        var gems = Balance("GEM");
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, Pocket));
        Assert.Equal(gems, Balance("GEM"));
    }

    [Theory]
    [InlineData(0, "컬렉션")]
    [InlineData(500, "우편함")]   // The collection is full.
    public void A_costume_isn_t_sold_to_who_has_it(int pets, string place)
    {
        const int Pet = 10601, Rabbit = 27511;
        Change(player =>
        {
            player.Grant(Goods.Item(Pet, pets), new("TEST"), WhenFull.Mail);
            player.Grant(new("GM1", 1000), new("TEST"));
        });
        var product = Server.Tables.All<rk.Reward>().Single(row => row.SYSTEM_TYPE == "PRODUCT" && row.REWARD_VALUE == Rabbit).SYSTEM_KEY;
        Assert.Equal(pets > 0, Server.Call<store.buy_product_res>(UserSeq, product).send_over_mail);
        var money = Balance("GM1");
        Assert.Contains(place, Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, product)).Message);
        Assert.Equal(money, Balance("GM1"));
    }

    // The private key with which the test store signs its receipts.

    // The store's key, read from the same file as in the game.
    static readonly string StoreKey = (string)XDocument.Load(Path.Combine(BuiltContent.Root, "content", "sdk", "Services.xml"))
        .Descendants("ServiceKeys").Single().Attribute("testStoreKey")!;

    long Order(string productId, long? buyer = null)
    {
        var order = Server.Call<payment.initialize_billing_res>(buyer ?? UserSeq, "local", "", "googleplay", "AOS", productId).res!;
        return JsonElement.Parse(order).GetProperty("transactionId").GetInt64();
    }

    static string Receipt(long order, string productId, string? key = null)
    {
        var data = $$"""{"productId":"{{productId}}","developerPayload":"{{order}}"}""";
        using var signer = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        signer.ImportPkcs8PrivateKey(Convert.FromBase64String(key ?? StoreKey), out _);
        var signature = Convert.ToBase64String(signer.SignData(Encoding.UTF8.GetBytes(data), HashAlgorithmName.SHA256));
        return new Purchase("googleplay", "larkfield", order, productId, "", data, "", signature, "KRW", "", "", "N", "", "", "")
            .toJSONString();
    }

    payment.verify_billing_res Verify(string receipt, long? who = null)
        => Server.Call<payment.verify_billing_res>(who ?? UserSeq, "local", "", "googleplay", "PU", receipt, "AOS");

    [Fact]
    public void Only_the_buyers_own_signed_receipt_brings_the_goods_and_only_once()
    {
        const string Gems = "larkfield.gem.300";
        var (order, other) = (Order(Gems), Local.CreatePlayer("other", "다른이"));
        using var stranger = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var forged = Receipt(order, Gems, Convert.ToBase64String(stranger.ExportPkcs8PrivateKey()));
        Assert.Throws<CallError>(() => Verify(forged));
        Assert.Throws<CallError>(() => Verify(Receipt(order, "larkfield.gem.1800")));
        Assert.Throws<CallError>(() => Verify(Receipt(order + 1, Gems)));
        Assert.Throws<CallError>(() => Verify(Receipt(order, Gems), other));
        Assert.Throws<CallError>(() => Verify("{}"));
        Assert.Equal(100, Balance("GEM"));

        var first = Verify(Receipt(order, Gems));
        Assert.True(first.result);
        Assert.Equal(order, Assert.Single(new ConsumeData(true, first.res).getConsumeData()).getTransactionId());
        Assert.True(order > 1L << 53);
        var again = Verify(Receipt(order, Gems));
        Assert.False(again.result);
        // The server refuses the same receipt a second time, but still lists the purchase, so that the app store can
        // close it.
        Assert.Single(new ConsumeData(false, again.res).getConsumeData());
        Assert.Equal(400, Balance("GEM"));
    }

    void Buy(string productId) => Assert.True(Verify(Receipt(Order(productId), productId)).result);

    [Theory]
    [InlineData(120, 7)]
    [InlineData(30, 8)]
    public void A_pass_gives_its_goods_for_a_week_and_a_day_longer_if_its_first_day_is_nearly_over(int minutesLeft, int shares)
    {
        const string Pass = "larkfield.pass.week";
        Time.Advance(TimeSpan.FromSeconds(Read(player => Morning.EndOf("DAILY_5", player.Tx) - player.Tx.Now) - minutesLeft * 60));
        rk.CashProduct Listed() => Server.Call<payment.get_flatrate_product_list_res>(UserSeq, "AOS", true).list!.Single();
        Assert.Equal(0, Listed().USER_PAYMENT_SEQ);
        Buy(Pass);
        Assert.Throws<CallError>(() => Order(Pass));
        var days = 0;
        for (; Listed() is { USER_PAYMENT_SEQ: not 0 and var seq } held; Time.Advance(TimeSpan.FromDays(1)))
        {
            Assert.Equal((1, shares - days), (held.IS_RECEIVABLE, held.LEFT_DAYS));
            Assert.Equal(2, Server.Call<payment.supply_payment_flatrate_res>(UserSeq, seq).send_reward_list!.Length);
            Assert.Throws<CallError>(() => Server.Call<payment.supply_payment_flatrate_res>(UserSeq, seq));
            days++;
        }
        Assert.Equal((shares, 100 + 100 + shares * 40), (days, Balance("GEM")));
    }

    [Fact]
    public void A_level_package_gives_each_step_once_and_a_second_one_is_replaced()
    {
        const string Package = "larkfield.level.growth";
        var second = Order(Package);
        string States() => string.Join(' ',
            Server.Call<payment.get_supplied_user_payment_lv_res>(UserSeq, 27004, "AOS").list!.Select(step => step.STATUS));
        void Take(int level) => Server.Call<payment.supply_user_payment_lv_res>(UserSeq, 27004, "AOS", level);
        Assert.Throws<CallError>(() => Take(5));
        Change(player => player.MainHero!.Level = 12);
        Buy(Package);
        Assert.Equal("OPEN OPEN LOCKED LOCKED", States());
        Take(5);
        Assert.Throws<CallError>(() => Take(5));
        Assert.Throws<CallError>(() => Take(20));
        Assert.Equal("COMPLETE OPEN LOCKED LOCKED", States());
        Assert.Throws<CallError>(() => Order(Package));
        Assert.Equal("별조각 한 자루", Verify(Receipt(second, Package)).substituteCashProductTitle);
    }

    [Fact]
    public void Purchases_raise_the_vip_level_whose_rewards_come_by_mail()
    {
        int Level() => Read(player => player.VipLevel);
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, VipCandles));
        Buy("larkfield.gem.1800");
        Assert.Equal(1, Level());
        Buy("larkfield.gem.1800");
        Assert.Equal((2, 980), (Level(), Server.Call<user.get_user_info_res>(UserSeq).info!.VIP_EXP));
        Assert.True(Server.Call<store.buy_product_res>(UserSeq, VipCandles).ret);
        Assert.Throws<CallError>(() => Server.Call<user.receive_vip_reward_res>(UserSeq, 2));
        var mails = Read(player => player.Mailbox().Mails.Count);
        Server.Call<user.receive_vip_reward_res>(UserSeq, 1);
        Assert.Equal(mails + 2, Read(player => player.Mailbox().Mails.Count));
    }

    // --- Buying products with in-game currency

    [Fact]
    public void A_limit_holds_until_the_morning_and_prices_are_the_servers()
    {
        for (var i = 0; i < 3; i++)
            Assert.True(Server.Call<store.buy_product_res>(UserSeq, Candles).ret);
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, Candles));
        Assert.Equal(10_000 - 3 * 900, Balance());
        Time.Advance(TimeSpan.FromDays(1));
        Assert.True(Server.Call<store.buy_product_res>(UserSeq, Candles).ret);
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, GearSummon));

        Change(player => player.Pay("GLD", player.Balance("GLD") - 199));
        Assert.Throws<CallError>(() => Server.Call<store.buy_product_res>(UserSeq, Tea));
        Assert.Equal(199, Balance());
    }

    [Fact]
    public void A_summon_is_free_once_a_day_and_is_refused_at_a_price_that_isnt_its_own()
    {
        Change(player => player.Grant(new("GEM", 900), new("TEST")));
        rk.UserItem[] Summon(int product, int price) => Server.Call<store.summon_product_res>(UserSeq, product, price).rewardItems!;
        Assert.Throws<CallError>(() => Summon(GearSummon, 60));
        Assert.Single(Summon(GearSummon, 0));
        Assert.Throws<CallError>(() => Summon(GearSummon, 0));
        Assert.Equal(1000, Balance("GEM"));
        Assert.Throws<CallError>(() => Summon(TenSummons, 0));
        Assert.Equal(10, Summon(TenSummons, 540).Length);
        Assert.Equal(460, Balance("GEM"));
        Assert.Throws<CallError>(() => Summon(TenSummons, 540));
        Assert.Throws<CallError>(() => Summon(Tea, 200));
    }

    // Makes purchases, summons and invalid requests in random order, with day changes and server restarts in between.
    [Fact]
    public void After_four_hundred_purchases_goods_and_money_add_up()
    {
        const string Gems = "larkfield.gem.300";
        int[] wares = [Tea, Candles, 27102, 27121, 27122, 27131, 27109, VipCandles];
        var random = new Random(23);
        var receipts = new List<string>();
        Change(player => player.Grant(new("INV_101", 300), new("TEST"), WhenFull.Exceed));
        var (gems, gold, red, done, refused) = (Balance("GEM"), Balance(), Balance("GM1"), 0, 0);
        var items = new Dictionary<int, long>();
        foreach (var idx in (int[])[10001, 10002, 10003, 10014])
            items[idx] = Owned(idx);
        for (var i = 0; i < 400; i++)
            try
            {
                switch (random.Next(12))
                {
                    case 0:
                        receipts.Add(Receipt(Order(Gems), Gems));
                        gems += Verify(receipts[^1]).result ? 300 : 0;
                        break;
                    case 1 when receipts.Count > 0: Assert.False(Verify(receipts[random.Next(receipts.Count)]).result); break;
                    case 2 or 3:
                        var price = random.Next(2) * 60;
                        foreach (var item in Server.Call<store.summon_product_res>(UserSeq, GearSummon, price).rewardItems!)
                            items[item.ITEM_IDX] = items.GetValueOrDefault(item.ITEM_IDX) + 1;
                        gems -= price;
                        break;
                    case 4 when i % 5 == 0: Local.Restart(); break;
                    case 5: Time.Advance(TimeSpan.FromHours(9)); break;
                    default: Buy(wares[random.Next(wares.Length)]); break;
                }
                done++;
            }
            catch (CallError)
            {
                refused++;
            }
        Assert.True(done > 200 && refused > 20, $"{done} done, {refused} refused");
        Assert.Equal((gems, gold, red), (Balance("GEM") + Mailed("GEM"), Balance() + Mailed("GLD"), Balance("GM1") + Mailed("GM1")));
        Assert.Equal(items, items.Keys.ToDictionary(idx => idx, Owned));

        void Buy(int ware)
        {
            Server.Call<store.buy_product_res>(UserSeq, ware);
            var (product, reward) = Read(player => (player.Tx.Tables.Get<rk.Product>(ware),
                player.Tx.Tables.Where((rk.Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("PRODUCT", ware)).Single()));
            Add(product.PAYMENT_TYPE!, -product.PAYMENT_VALUE);
            if (reward.REWARD_TYPE == "ITEM")
                items[reward.REWARD_VALUE] += reward.REWARD_CNT;
            else
                Add(reward.REWARD_TYPE!, reward.REWARD_VALUE);
        }

        void Add(string resource, int amount)
        {
            gems += resource == "GEM" ? amount : 0;
            gold += resource == "GLD" ? amount : 0;
            red += resource == "GM1" ? amount : 0;
        }

        long Mailed(string resource) => Read(player => player.Mailbox().Mails.Where(mail => mail.From == "집배 종달새")
            .Sum(mail => mail.Goods is { } goods && goods.Type == resource ? goods.Amount : 0));

        long Owned(int idx) => Read(player => player.Get<Bag>().Items.Where(item => item.ItemIdx == idx).Sum(item => (long)item.Count)
            + player.Mailbox().Mails.Sum(mail => mail.Goods is { Type: Goods.ItemType } goods && goods.Idx == idx ? goods.Amount : 0));
    }

    // The results must match the chances that the client shows.
    [Fact]
    public void Draws_follow_the_shown_chances()
    {
        const int Draws = 4000;
        var grades = Read(player => Enumerable.Range(0, Draws).Select(_ => LocalWorld.Draws.From(player, 27001).Idx)
            .CountBy(idx => player.Tx.Tables.Find<rk.Item>(idx)!.GRADE).ToDictionary());
        foreach (var (grade, share) in new[] { (2, 0.56), (3, 0.32), (4, 0.1), (5, 0.018), (6, 0.002) })
            Assert.InRange(grades.GetValueOrDefault(grade) / (double)Draws, share - 0.04, share + 0.04);
    }
}
