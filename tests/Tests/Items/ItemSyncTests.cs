using Larkfield.LocalWorld;

namespace Larkfield.Tests.Items;

public class ItemSyncTests : BagPlayTest
{
    const int Tea = 10001, RareSword = 13101, RareCoat = 13201;

    void Give(int itemIdx, int count = 1)
    {
        var before = Owned.getUserItemCount(itemIdx);
        OnServer(player => player.Grant(Goods.Item(itemIdx, count), new("TEST")));
        PlayUntil(() => Owned.getUserItemCount(itemIdx) == before + count, "The pushed item");
        Settle();
    }

    [Fact]
    public void Changes_arrive_as_slots_and_failures_leave_the_bag_usable_and_true()
    {
        Enter();
        Assert.False(Owned.haveNewItem());
        Give(Tea, 250);
        Assert.Equal([99, 99, 52], Owned.getInvenSlotListByTabType("MATERIAL").Select(slot => slot.ITEM_CNT));
        Assert.True(Owned.haveNewItemByTabType("MATERIAL"));
        Give(RareSword);
        Owned.UpdateItemListToOld(["MATERIAL,ARMOR"]);
        Assert.Equal((false, true), (Held(Tea).IS_NEW, Held(RareSword).IS_NEW));

        // Start two syncs at the same time. The second must wait, and both callbacks must run.
        var done = 0;
        Owned.updateItemList(() => done++, false, false);
        Owned.updateItemList(() => done++, false, false);
        PlayUntil(() => done == 2, "Both syncs");

        // The server rejects the command. Nothing must change, and a retry must be possible.
        Switches.Next(new() { Method = "item.sell_item", ErrorCode = RkErrors.ERR_CODE_ITEM_UPDATE_INVEN_FAILED });
        Owned.sellItem(Held(Tea), 50, true, () => done++);
        Settle();
        Assert.Equal((2, 250), (done, Held(Tea).ITEM_CNT));

        // The sale succeeds, but loading the changed items after it fails. The bag must still be updated, and the next
        // sale must work.
        for (var left = 200; left >= 150; left -= 50)
        {
            Switches.Next(new()
            {
                Method = "item.get_changed_item_list", ErrorCode = RkErrors.ERR_CODE_ITEM_UPDATE_INVEN_FAILED
            });
            Owned.AutoSellItem2(new() { ["STACK_NORMAL"] = new() { [Tea] = 50 } }, null);
            PlayUntil(() => Held(Tea).ITEM_CNT == left, "The catch-up");
            Settle();
        }

        Give(RareCoat);
        Give(RareCoat + 1);   // The main hero can't wear this coat, so `setEquipBestItem` must not choose it.
        Switches.Next(new()
        {
            Method = "item.get_changed_item_opt_list", ErrorCode = RkErrors.ERR_CODE_ITEM_UPDATE_INVEN_FAILED
        });
        Owned.setEquipBestItem(null);
        PlayUntil(() => Held(RareCoat).IN_EQUIP_SET && Held(RareSword).IN_EQUIP_SET, "The best gear");
        Settle();
        Assert.False(MainDataManager.IsLoading());
        AssertBagsAgree();

        // The first two requests for the worn items fail, so the client must ask a third time.
        for (var i = 0; i < 2; i++)
            Switches.Next(new()
            {
                Method = "unit.get_unit_equip_set_list", ErrorCode = RkErrors.ERR_CODE_ITEM_UPDATE_INVEN_FAILED
            });
        Owned.detachItemFromUnit(Held(RareCoat), MainHero.UNIT_SEQ, 1, null);
        PlayUntil(() => !Held(RareCoat).IN_EQUIP_SET, "The coat's return to the bag", 10);
        Settle();
        AssertBagsAgree();
    }

    [Fact]
    public void Rewards_of_boxes_are_summed_by_kind()
    {
        var merged = ItemDataManager.MergeRewards([Gold(5), Gold(7), Stack(Tea, 3), Stack(10002, 1), Stack(Tea, 5)]);
        Assert.Equal([(12, 0), (Tea, 8), (10002, 1)], merged.Select(reward => (reward.REWARD_VALUE, reward.REWARD_CNT)));

        static rk.Reward Gold(int amount) => new() { REWARD_TYPE = "GLD", REWARD_VALUE = amount };
        static rk.Reward Stack(int idx, int count) => new() { REWARD_TYPE = "ITEM", REWARD_VALUE = idx, REWARD_CNT = count };
    }
}
