using rk;

namespace Larkfield.LocalWorld;

// Conditions that a player may meet before their step begins: nobody has to found a second guild for a quest.
public sealed partial class QuestLog
{
    // Whether the player's present state meets a condition, whatever was counted for it.
    bool HasAlready(QuestCondition row) => row.CONDITION_TYPE switch
    {
        "EQUIPPED" => row.CONDITION_IDX != 0 && Wears(row.CONDITION_IDX),
        "DAILY_QUEST_HAVE" => Held.Values.Any(quest => quest.Type == "DAILY" && quest.Status != GivenUp),
        "PVP_SCORED" => Tx.League("ARENA").Find(Player.UserSeq) is { } line && line.Wins + line.Losses > 0,
        "JOINED_PARTY" => Player.Companions().Any(),
        "JOINED_GUILD" => Player.Guild() != null,
        "FOUNDED_GUILD" => Player.Guild() != null,   // also a guild that somebody else has founded
        "USED_GUILD_SKILL" => Player.Guild()?.Skills.Values.Any(skill => skill.Until > Tx.Now) == true,   // by any member
        "SEAL_MADE" => MainGrowth?.Seals.Count > 0,
        "STONE_LIT" => MainGrowth?.Stones.Count > 0,
        "FORGED_TRANSMISSION" => !HasTierToPassOn(),   // without two such weapons the player couldn't do it
        _ => false,
    };

    // Whether the main hero has two weapons of one kind with different tiers.
    bool HasTierToPassOn()
    {
        var bag = Player.Get<Bag>();
        return bag.Items.Where(item => item.HeroIdx == Player.MainHero?.HeroIdx && bag.RowOf(item) is
            { ITEM_TYPE: "WEAPON", AVAIL_TIER_TRANSMISSION: not "N" })
            .GroupBy(item => item.ItemIdx).Any(same => same.DistinctBy(item => item.Tier).Count() > 1);
    }

    // Moves finished quests to their present last step at the sign-in, so that the reward can still be taken: new
    // content may have added steps. It pays for those that it passes, for the next quest may need the experience.
    [OnDeed]
    static void KeepRewards(Player player, SignedIn deed)
    {
        var log = player.Get<QuestLog>();
        foreach (var held in log.Held.Values.Where(quest => quest.Status == Done).ToList())
            while (StepOf(player.Tx.Tables, held.QuestIdx, held.Order + 1) != null)
            {
                if (held.Order > held.PaidOrder)
                    log.PayFor(StepOf(player.Tx.Tables, held.QuestIdx, held.Order)!, withNews: false);
                held.PaidOrder = Math.Max(held.Order, held.PaidOrder);
                held.Order++;
            }
    }

    Growth? MainGrowth => Player.MainHero is { } hero ? Player.Get<Growth>(hero) : null;

    bool Wears(int itemIdx)
    {
        var bag = Player.Get<Bag>();
        return bag.Wearings.Any(worn => worn.HeroSeq == Player.MainHero?.Seq && bag.Find(worn.ItemSeq)?.ItemIdx == itemIdx);
    }
}
