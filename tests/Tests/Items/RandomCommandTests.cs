using Larkfield.LocalWorld;

namespace Larkfield.Tests.Items;

[Takes(seconds: 60)]
public class RandomCommandTests : BagPlayTest
{
    const int Commands = 1000;

    static readonly string[] Failing =
    [
        "item.get_changed_item_list", "item.get_changed_item_opt_list", "item.sell_item", "item.attach_item_to_unit",
        "item.attach_crystal_to_item", "item.auto_sell_item2", "item.use_items", "unit.get_unit_equip_set_list",
        "unit.get_unit_info",
    ];

    readonly Random random = new(21);

    [Fact]
    public void After_a_thousand_commands_with_errors_and_cut_links_the_client_has_the_servers_bag()
    {
        Enter("full-bag");
        FramesPerStep = 1;
        var stampBefore = Owned.getItemListTime();
        for (var i = 0; i < Commands; i++)
        {
            if (i % 25 == 7)
                Switches.Next(new() { Method = Pick(Failing), ErrorCode = RkErrors.ERR_CODE_ITEM_UPDATE_INVEN_FAILED });
            if (i % 200 == 99)
                (i % 400 == 99 ? Switches.Sent : Switches.Received).CutAfter(random.Next(20, 400));
            Command();
            PlayUntil(() => !MainDataManager.IsLoading(), $"Command {i}");
            PopupManager.close(isAll: true);
        }
        Play(5);   // Wait until the client has loaded the last changes from the server.
        Settle();
        Assert.True(Owned.getItemListTime() > stampBefore + Commands / 2, "Most commands change something");
        AssertBagsAgree();
    }

    T Pick<T>(IReadOnlyList<T> choices) => choices[random.Next(choices.Count)];

    // Returns a random item. In nine of ten cases, one that suits the command.
    rk.UserItem Any(Predicate<rk.UserItem> suits)
        => Pick(random.Next(10) > 0 && Owned.getItemList().FindAll(suits) is { Count: > 0 } suiting
            ? suiting : Owned.getItemList());

    void Command()
    {
        var (hero, set) = (MainHero.UNIT_SEQ, random.Next(1, 4));
        switch (random.Next(13))
        {
            case 0: Owned.attachItemToUnit(hero, Any(ui => ui.Row.IS_EQUIP_ITEM || ui.Row.IsCollection), set, null); break;
            case 1: Owned.detachItemFromUnit(Any(ui => ui.SETTING_IDX_LIST?.Contains(set) == true), hero, set, null); break;
            case 2: Owned.sellItem(Any(ui => !ui.IN_EQUIP_SET && ui.INVEN_TYPE != "USE"), random.Next(1, 3), true, null); break;
            case 3: Owned.setLockedItem(Any(ui => ui.Row.IS_EQUIP_ITEM).ITEM_SEQ, null); break;
            case 4: Owned.useItems(Any(ui => ui.Row.USE_TYPE == "GACHA").ITEM_SEQ, 0, 1, null); break;
            case 5: Owned.addRuneToUnit(Any(ui => ui.TAB_TYPE == "RUNE").ITEM_SEQ, hero, null); break;
            case 6: Owned.removeRuneFromUnit(Any(ui => ui.IS_EQUIPPED).ITEM_SEQ, null, null); break;
            case 7 or 8: ChangeSocket(); break;
            case 9: SellSome(); break;
            case 10: Owned.setEquipBestItem(null); break;
            default: Loot(); break;
        }
    }

    void ChangeSocket()
    {
        if (Any(ui => ui.HAS_SOCKETS).CRYSTAL_LIST is not { Count: > 0 } sockets)
            return;
        var socket = Pick(sockets);
        if (socket.OPT_ITEM_SEQ != 0)
            Owned.detachCrystalFromItem(socket, socket.OPT_SEQ, null, null);
        else
            Owned.attachCrystalToItem(socket, socket.OPT_SEQ, Any(Owned.getCrystalListByOption(socket).Contains).ITEM_SEQ, null);
    }

    void SellSome()
        => Owned.AutoSellItem2(
            Enumerable.Range(0, 2).Select(_ => Any(ui => !ui.IN_EQUIP_SET && ui.INVEN_TYPE != "USE")).Distinct()
        .GroupBy(ui => ui.STACK_TYPE!).ToDictionary(kind => kind.Key,
            kind => kind.ToDictionary(ui => ui.SAVE_KEY, _ => 1)), null);

    void Loot() => OnServer(player =>
    {
        var row = Pick([.. player.Tx.Tables.All<rk.Item>().Where(row => row.ITEM_TYPE != "RANDOM_OPTION")]);
        return player.Grant(Goods.Item(row.ITEM_IDX, row.IsStack ? 60 : 1), new("FIELD"), WhenFull.Drop);
    });
}
