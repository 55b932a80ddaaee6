using rk;

namespace Larkfield.LocalWorld;

// Counts what the player has done before a step asks for it: nobody founds a second guild for the story.
public sealed partial class QuestLog
{
    bool HasAlready(QuestCondition row) => row.CONDITION_TYPE switch
    {
        "EQUIPPED" => row.CONDITION_IDX != 0 && Wears(row.CONDITION_IDX),
        "DAILY_QUEST_HAVE" => Held.Values.Any(quest => quest.Type == "DAILY" && quest.Status != GivenUp),
        "PVP_SCORED" => Tx.League("ARENA").Find(Player.UserSeq) is { } line && line.Wins + line.Losses > 0,
        "FOUNDED_GUILD" => Player.Guild() != null,   // nobody has to leave the friends that the story sent him to
        "USED_GUILD_SKILL" => Player.Guild()?.Skills.Values.Any(skill => skill.Until > Tx.Now) == true,   // a friend was faster
        "SEAL_MADE" => MainGrowth?.Seals.Count > 0,
        "STONE_LIT" => MainGrowth?.Stones.Count > 0,
        "FORGED_TRANSMISSION" => !HasTierToPassOn(),   // he may have sold one of the two, or play another hero since
        _ => false,
    };

    // Whether the main hero owns two items of one kind with different tiers.
    bool HasTierToPassOn()
    {
        var bag = Player.Get<Bag>();
        return bag.Items.Where(item => item.HeroIdx == Player.MainHero?.HeroIdx && bag.RowOf(item) is
            { ITEM_TYPE: "WEAPON", AVAIL_TIER_TRANSMISSION: not "N" })
            .GroupBy(item => item.ItemIdx).Any(same => same.DistinctBy(item => item.Tier).Count() > 1);
    }

    // Keeps a finished quest's reward ready at the sign-in: the quest may have got more steps since it was finished.
    [OnDeed]
    static void KeepRewards(Player player, SignedIn deed)
    {
        foreach (var held in player.Get<QuestLog>().Held.Values.Where(quest => quest.Status == Done))
            while (StepOf(player.Tx.Tables, held.QuestIdx, held.Order + 1) != null)
                held.Order++;
    }

    Growth? MainGrowth => Player.MainHero is { } hero ? Player.Get<Growth>(hero) : null;

    bool Wears(int itemIdx)
    {
        var bag = Player.Get<Bag>();
        return bag.Wearings.Any(worn => worn.HeroSeq == Player.MainHero?.Seq && bag.Find(worn.ItemSeq)?.ItemIdx == itemIdx);
    }
}
