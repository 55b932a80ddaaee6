namespace Larkfield.LocalWorld;

/// The weapons that the first morning leaves behind are forged already, as far as masterpieces and fusion ask for.
static class DawnGift
{
    const int LastQuest = 1018;

    [OnDeed]
    static void Temper(Player player, Gained gained)
    {
        if (gained is not { Origin: { Kind: "QUEST_REWARD_RECEIVE", Key: LastQuest }, Goods.Type: Goods.ItemType })
            return;
        var (bag, tables) = (player.Get<Bag>(), player.Tx.Tables);
        foreach (var item in bag.Items.Where(item => item.ItemIdx == gained.Goods.Idx && bag.RowOf(item).AVAIL_TIERUP != "N"))
        {
            item.Level = Math.Max(item.Level, tables.Number("ITEM_LEVELUP_MAX"));
            item.Tier = Math.Max(item.Tier, tables.Number("ITEM_MASTERPIECE_TIER"));
            item.MaxTier = Math.Max(item.MaxTier, item.Tier);
            bag.Changed(item);
        }
    }
}
