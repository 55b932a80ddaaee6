using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Items;

/// <summary>Tests the server's rules for items: what it does and what it rejects.</summary>
public class ItemRuleTests : WorldTest
{
    const int Tea = 10001, Sword = 11101, RareSword = 13101, RareHammer = 13102, MythicSword = 16101;
    const int Ruby = 10412, Sapphire = 10422, Rune = 10311, Pouch = 10202, JewelCase = 10203, Pocket = 10014;
    const int LarkChick = 10601;

    long HeroSeq => Read(player => player.MainHero!.Seq);

    long Give(int itemIdx, int count = 1) => Read(player =>
    {
        player.Grant(Goods.Item(itemIdx, count), new("TEST"));
        return player.Get<Bag>().Items.Last(owned => owned.ItemIdx == itemIdx).Seq;
    });

    T Call<T>(params object?[] arguments) where T : struct => Server.Call<T>(UserSeq, arguments);
    Item Find(long seq) => Read(player => player.Get<Bag>().Find(seq)!);
    long SocketOf(long seq, int index) => Find(seq).Slots.Single(slot => slot.Index == index).Seq;
    void FillBag() => Give(Sword, Read(player => player.Get<Bag>().FreeSlots("INV_101")));
    static Dictionary<string, Dictionary<long, int>> Singles(params long[] seqs)
        => new() { [""] = seqs.ToDictionary(seq => seq, _ => 1) };

    // Checks that the call fails with this code and changes nothing.
    void AssertRefused<T>(int code, params object?[] arguments) where T : struct
    {
        var before = State();
        Assert.Equal(code, Assert.Throws<CallError>(() => Call<T>(arguments)).Code);
        Assert.Equal(before, State());

        (long, long, long) State() => (Balance(), Balance("GEM"), Read(player => player.Get<Bag>().LastChange));
    }

    [Fact]
    public void New_heroes_wear_their_gear_and_new_gear_has_its_limit_sockets_and_options()
    {
        Assert.Equal(12, Call<unit.get_unit_equip_set_list_res>().list!.Length);
        Assert.Equal([11101, 11201, 11301, 11401], Call<item.get_item_list_res>().list!.Select(owned => owned.ITEM_IDX));

        var sword = Find(Give(MythicSword));
        Assert.Contains(sword.MaxTier, (int[])[10, 12, 15]);
        Assert.Equal([-3, -2, -1, 0, 1, 2], sword.Slots.Select(slot => slot.Index).Order());
        Assert.Equal(3,
            Read(player => player.Get<Bag>().HeldBy(sword).Select(option => player.Get<Bag>().RowOf(option).ITEM_NAME)
                .Distinct().Count()));
    }

    [Fact]
    public void Nothing_is_sold_that_is_anothers_locked_worn_or_missing()
    {
        var (spare, locked, tea) = (Give(RareSword), Give(RareSword), Give(Tea, 3));
        Call<item.item_Lock_res>(locked);
        var worn = Read(player => player.Get<Bag>().WornIn(player.MainHero!, 1).First().Seq);
        var otherHeros = Read(player => player.Get<Bag>().Items.First(owned => owned.HeroIdx == 102).Seq);
        var stranger = StartingStates.Make(Server, "fresh", "stranger", "나그네");
        var strangers = Server.Store.Use(tx => tx.GetPlayer(stranger).Get<Bag>().Items[0].Seq);
        var option = Find(spare).Slots.Single(slot => slot.Index < 0).HeldSeq;

        foreach (var seq in (long[])[locked, worn])
            AssertRefused<item.auto_sell_item2_res>(ERR_CODE_ITEM_NO_ITEM_INFO, Singles(spare, seq));
        foreach (var seq in (long[])[otherHeros, strangers, option, 1])
            AssertRefused<item.auto_sell_item2_res>(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT, Singles(spare, seq));
        AssertRefused<item.sell_item_res>(ERR_CODE_ITEM_NOT_ENOUGH, tea, 4);
        AssertRefused<item.sell_item_res>(ERR_CODE_ITEM_NOT_ENOUGH, tea, 0);
        var sale = Singles(spare, tea);
        sale["STACK_NORMAL"] = new() { [Tea] = 3 };
        // The list contains the same stack of tea twice, by its type and by its own key. The server must refuse that.
        AssertRefused<item.auto_sell_item2_res>(ERR_CODE_COMMON_INVALID_PARAMS, sale);

        sale[""].Remove(tea);
        var gold = Balance();
        Assert.Equal(200 + 3 * 5, Call<item.auto_sell_item2_res>(sale).sell_cost);
        Assert.Equal(gold + 215, Balance());
        Assert.Null(Find(option));
    }

    [Fact]
    public void Gear_crystals_and_runes_go_only_where_they_fit()
    {
        var (sword, ruby) = (Give(MythicSword), Give(Ruby));
        AssertRefused<item.attach_item_to_unit_res>(ERR_CODE_ITEM_CANT_EQUIP, HeroSeq, Give(RareHammer), 1);
        AssertRefused<item.attach_item_to_unit_res>(ERR_CODE_ITEM_CANT_EQUIP, HeroSeq, ruby, 1);
        AssertRefused<item.attach_item_to_unit_res>(ERR_CODE_COMMON_INVALID_PARAMS, HeroSeq, sword, 4);
        AssertRefused<item.attach_crystal_to_item_res>(ERR_CODE_CRYSTAL_INFO_ERR, SocketOf(sword, 0), Give(Sapphire));
        // This socket only accepts crystals of higher grades.
        AssertRefused<item.attach_crystal_to_item_res>(ERR_CODE_CRYSTAL_INFO_ERR, SocketOf(sword, 1), ruby);
        AssertRefused<item.attach_crystal_to_item_res>(ERR_CODE_CRYSTAL_INFO_ERR, SocketOf(sword, -1), ruby);
        for (var i = 0; i < 6; i++)
            Call<item.attach_rune_to_unit_res>(HeroSeq, Give(Rune));
        AssertRefused<item.attach_rune_to_unit_res>(ERR_CODE_ITEM_ATTACH_OVERFLOW, HeroSeq, Give(Rune));

        Change(player => player.Pay("GLD", player.Balance("GLD") - 599));
        AssertRefused<item.detach_all_rune_from_unit_res>(ERR_CODE_COMMON_NOT_ENOUGH_COST);
    }

    [Fact]
    public void A_full_bag_loses_neither_loot_nor_mail_nor_crystals()
    {
        var (sword, ruby, pouches) = (Give(RareSword), Give(Ruby), Give(Pouch, 2));
        Call<item.attach_crystal_to_item_res>(SocketOf(sword, 0), ruby);
        FillBag();
        AssertRefused<item.detach_crystal_from_item_res>(ERR_CODE_ITEM_NO_INVEN_SPACE, SocketOf(sword, 0));

        var mails = Read(player => player.Mailbox().Mails.Count);
        Change(player => BattleFacts.Loot(player, Goods.Item(MythicSword), new("FIELD")));
        var mail = Read(player => player.Mailbox().Mails[^1]);
        Assert.Equal(Goods.Item(MythicSword), mail.Goods);
        AssertRefused<post.get_post_attach_res>(ERR_CODE_ITEM_NO_INVEN_SPACE, mail.Seq);
        Call<item.use_items_res>(pouches, 0, 1);
        Assert.Equal(mails + 2, Read(player => player.Mailbox().Mails.Count));

        Call<item.sell_item_res>(sword, 1);
        Assert.Equal(("INV_101", 0), (Find(ruby).Place, Find(ruby).ParentSeq));
        Call<item.extend_inven_size_res>("INV_101");
        Call<post.get_post_attach_res>(mail.Seq);
        Assert.Equal(1, Read(player => player.Get<Bag>().CountOf(MythicSword)));
    }

    [Fact]
    public void A_mail_whose_item_is_gone_from_the_tables_says_so_and_can_be_put_away()
    {
        Call<post.receive_all_post_res>();
        Change(player => player.Mailbox().Send(new() { Text = "받아 주세요.", Goods = Goods.Item(999_999) }));
        var mail = Assert.Single(Call<post.post_list_res>(1).list!);
        Assert.Equal("", mail.ATTACH_TYPE);
        Assert.Contains("없습니다", mail.MESSAGE);
        Assert.Null(Call<post.receive_all_post_res>().postList);
        Call<post.get_post_attach_res>(mail.SEQ);
        Assert.Empty(Call<post.post_list_res>(1).list!);
    }

    [Fact]
    public void The_refusal_of_a_pet_names_the_bag_that_is_full()
    {
        Call<post.receive_all_post_res>();
        Give(LarkChick, Read(player => player.Get<Bag>().FreeSlots("COL_101")));
        Change(player => player.Mailbox().Send(new() { Goods = Goods.Item(LarkChick) }));
        var mail = Read(player => player.Mailbox().Mails[^1]);
        Assert.Contains("컬렉션", Assert.Throws<CallError>(() => Call<post.get_post_attach_res>(mail.Seq)).Text);
        Assert.Contains("컬렉션", Assert.Throws<CallError>(() => Call<post.receive_all_post_res>()).Text);
        Assert.Contains("컬렉션", Assert.Throws<CallError>(() => Give(LarkChick)).Text);
    }

    [Fact]
    public void Receiving_all_mail_takes_what_fits_and_gear_waits_for_its_own_hero()
    {
        Call<post.receive_all_post_res>();
        var spare = Give(Sword);
        FillBag();
        foreach (var itemIdx in (int[])[MythicSword, RareSword, Ruby])
            Change(player => BattleFacts.Loot(player, Goods.Item(itemIdx), new("FIELD")));
        AssertRefused<post.receive_all_post_res>(ERR_CODE_ITEM_NO_INVEN_SPACE);

        Call<item.sell_item_res>(spare, 1);
        Assert.Equal(MythicSword, Call<post.receive_all_post_res>().postList!.Single().ATTACH_VALUE);
        Assert.Equal(1, Read(player => player.Get<Bag>().CountOf(MythicSword)));
        Assert.Equal([(RareSword, 101), (Ruby, 0)],
            Read(player => player.Mailbox().Mails.ConvertAll(mail => (mail.Goods!.Value.Idx, mail.ForHero))));
    }

    [Fact]
    public void Receiving_all_mail_leaves_letters_until_they_are_read()
    {
        const string News = "자리를 비우신 사이에 승리로 끝났어요.";
        Change(player => player.Mailbox().Send(new() { Text = News }));
        Call<post.receive_all_post_res>();
        Assert.Null(Call<post.receive_all_post_res>().postList);
        Assert.Equal(News, Read(player => player.Mailbox().Mails.Single().Text));
    }

    [Fact]
    public void Receiving_all_mail_begins_with_what_expires_first_also_in_an_overfull_mailbox()
    {
        Call<post.receive_all_post_res>();
        Change(player =>
        {
            player.Mailbox().Send(new() { Goods = new("GLD", 5) });
            for (var i = 0; i < 1000; i++)
                player.Mailbox().Send(new() { Goods = new("GLD", 1), ForHero = 102 });
        });
        Assert.Equal(5, Call<post.receive_all_post_res>().postList!.Single().ATTACH_VALUE);
    }

    [Fact]
    public void Items_are_used_as_their_rows_say()
    {
        var jewelCase = Give(JewelCase);
        AssertRefused<item.use_items_res>(ERR_CODE_ITEM_NO_GACHA_INFO, jewelCase, MythicSword, 1);
        AssertRefused<item.use_items_res>(ERR_CODE_COMMON_INVALID_PARAMS, jewelCase, 0, 1);
        AssertRefused<item.use_item_res>(ERR_CODE_ITEM_NO_ITEM_INFO, Give(Sword));
        Assert.Equal(13701, Find(Call<item.use_items_res>(jewelCase, 13701, 1).rewardList!.Single().REL_SEQ).ItemIdx);

        var tea = Give(Tea);
        Assert.False(Call<item.use_item_res>(tea).ret);   // The potion can't be used, because the hero is in no field.
        Assert.Equal(1, Find(tea).Count);

        Call<item.use_item_res>(Give(Pocket));
        Assert.Equal((105, 105, 30), (Balance("INV"), Balance("INV_101"), Balance("COL_101")));
        AssertRefused<item.extend_inven_size_res>(ERR_CODE_COMMON_INVALID_PARAMS, "GLD");

        Call<item.use_item_res>(Give(10003));
        Assert.Equal(150, Read(player => player.Get<Boosters>().Boosted(100)));
        Assert.Equal(Goods.Item(RareSword), Read(player => Gear.Fitted(player, Goods.Item(RareHammer))));
    }

    [Fact]
    public void The_story_opens_the_later_sets_and_who_wears_one_already_goes_on_with_it()
    {
        var sword = Give(RareSword);
        AssertRefused<unit.update_equip_set_res>(ERR_CODE_COMMON_INVALID_PARAMS, HeroSeq, 2);
        AssertRefused<item.attach_item_to_unit_res>(ERR_CODE_COMMON_INVALID_PARAMS, HeroSeq, sword, 2);
        Change(player => player.Get<Bag>().Activate(player.MainHero!, 2));
        Call<item.attach_item_to_unit_res>(HeroSeq, sword, 2);
        Call<unit.update_equip_set_res>(HeroSeq, 1);
        AssertRefused<unit.update_equip_set_res>(ERR_CODE_COMMON_INVALID_PARAMS, HeroSeq, 2);
    }
}
