using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Items;

/// <summary>Base class for tests of the bag in the complete game, with a real server.</summary>
public abstract class BagPlayTest(bool draws = false) : PlayTest(draws)
{
    protected static ItemDataManager Owned => MainDataManager.itemMgr!;
    protected static rk.UnitInfo MainHero => MainDataManager.unitMgr!.getMainUnit();

    protected T OnServer<T>(Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));

    protected static rk.UserItem Held(int itemIdx) => Owned.getItemList().First(owned => owned.ITEM_IDX == itemIdx);

    /// <summary>Waits until no request has blocked the screen for several frames.</summary>
    protected void Settle()
    {
        var quiet = 0;
        PlayUntil(() => (quiet = MainDataManager.IsLoading() ? 0 : quiet + 1) > 6, "The end of the requests");
    }

    protected void AssertBagsAgree()
    {
        var expected = OnServer(player =>
        {
            var bag = player.Get<Bag>();
            var items = bag.Items.Where(item => item.HeroIdx == player.MainHero!.HeroIdx).ToList();
            var sockets = BagCalls.SlotRecords(player, items).ToLookup(slot => slot.ITEM_SEQ);
            var sets = bag.Wearings.ToLookup(worn => worn.ItemSeq, worn => worn.Set);
            var free = bag.FreeSlots($"INV_{player.MainHero!.HeroIdx}");
            return BagCalls.Records(player, items).Select(item => Describe(item, sockets[item.ITEM_SEQ], sets[item.ITEM_SEQ]))
                .Append($"power {HeroCalls.Power(player, player.MainHero)}, free {free}").Order().ToList();
        });
        var actual = Owned.getItemList()
            .Select(item => Describe(item, [.. item.CRYSTAL_LIST ?? [], .. item.RAND_OPTIONS ?? []], item.SETTING_IDX_LIST ?? []))
            .Append($"power {MainHero.BATTLE_POWER}, free {Owned.getInvenLeftSlotSize()}").Order();
        Assert.Equal(expected, actual);

        static string Describe(rk.UserItem item, IEnumerable<rk.UserItemOpt> slots, IEnumerable<int> sets)
            => $"{item.ITEM_SEQ}: {item.ITEM_CNT} of {item.ITEM_IDX} in {item.INVEN_TYPE}/{item.PARENT_SEQ}/{item.OWNER_UNIT_SEQ}, "
                + $"locked {item.LOCKED_YN}, holds {string.Join(' ', slots.Select(slot => $"{slot.OPT_SEQ}={slot.OPT_ITEM_SEQ}").Order())}, "
                + $"sets {string.Join(' ', sets.Order())}";
    }
}
