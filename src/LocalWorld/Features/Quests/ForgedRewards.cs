namespace Larkfield.LocalWorld;

/// <summary>Raises the level or tier of the weapons that certain main quests give, because the next quests need
/// this.</summary>
static class ForgedRewards
{
    const int MillQuest = 1005, CellarQuest = 1015, LastQuest = 1018;

    [OnDeed]
    static void RaiseWeapons(Player player, Gained gained)
    {
        if (gained is not
            { Origin: { Kind: "QUEST_REWARD_RECEIVE", Key: MillQuest or CellarQuest or LastQuest }, Goods.Type: Goods.ItemType })
            return;
        var (bag, tables) = (player.Get<Bag>(), player.Tx.Tables);
        var bestTier = bag.Items.Where(item => item.ItemIdx == gained.Goods.Idx).Max(item => item.Tier);
        var (level, tier) = gained.Origin.Key switch
        {
            MillQuest => (5, 0),
            // The next step transfers this weapon's tier to the player's own one, so it must be higher than that.
            CellarQuest => (1, Math.Clamp(bestTier + 1, 3, tables.Number("ITEM_MASTERPIECE_TIER"))),
            _ => (tables.Number("ITEM_LEVELUP_MAX"), tables.Number("ITEM_MASTERPIECE_TIER")),
        };
        foreach (var item in bag.Items
            .Where(item => item.ItemIdx == gained.Goods.Idx && bag.RowOf(item) is { ITEM_TYPE: "WEAPON", AVAIL_TIERUP: not "N" })
            .OrderByDescending(item => item.Seq).Take((int)gained.Goods.Amount))
        {
            item.Level = Math.Max(item.Level, level);
            item.Tier = Math.Max(item.Tier, tier);
            item.MaxTier = Math.Max(item.MaxTier, item.Tier);
            bag.Changed(item);
        }
    }
}
