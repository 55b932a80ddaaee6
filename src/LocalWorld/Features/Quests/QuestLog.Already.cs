using rk;

namespace Larkfield.LocalWorld;

// Conditions that can already be met before their step begins. For example, a player who is in a guild doesn't have to
// found another one.
public sealed partial class QuestLog
{
    // Whether the player's current state meets a condition, regardless of the recorded progress.
    bool HasAlready(QuestCondition row) => row.CONDITION_TYPE switch
    {
        "EQUIPPED" => row.CONDITION_IDX != 0 && Wears(row.CONDITION_IDX),
        "DAILY_QUEST_HAVE" => Held.Values.Any(quest => quest.Type == "DAILY" && quest.Status != GivenUp),
        "PVP_SCORED" => Tx.League("ARENA").Find(Player.UserSeq) is { } line && line.Wins + line.Losses > 0,
        "JOINED_PARTY" => Player.Companions().Any(),
        "JOINED_GUILD" => Player.Guild() != null,
        "FOUNDED_GUILD" => Player.Guild() != null,   // Being a member of an existing guild counts too.
        // Skills activated by other members count too.
        "USED_GUILD_SKILL" => Player.Guild()?.Skills.Values.Any(skill => skill.Until > Tx.Now) == true,
        "CRYSTAL_SET" => Player.Get<Bag>().Items.Any(item => item.Slots.Exists(slot => slot.Index >= 0 && slot.HeldSeq != 0)),
        "CARED_FOR_TREE" => Player.Guild()?.IsTreeFull() == true,   // Others have left him nothing to do.
        "SEAL_MADE" => MainGrowth?.Seals.Count > 0,
        "STONE_LIT" => MainGrowth?.Stones.Count > 0,
        "FORGED" => HasLevelledUpAll(),
        // Counts as met if the player can't transfer a tier, or only that of the weapon in his hand.
        "FORGED_TRANSMISSION" => !HasTierToPassOn(),
        "FORGED_CHANGE" => !HasOptionsToChange(),   // He would lose those of the gear that he wears.
        _ => false,
    };

    // Whether all gear that the main hero wears has the highest level. The guide in the forge suggests no other.
    bool HasLevelledUpAll()
    {
        var bag = Player.Get<Bag>();
        var worn = bag.Items.Where(item => item.HeroIdx == Player.MainHero?.HeroIdx && bag.IsWorn(item)
            && bag.RowOf(item) is { ITEM_CATEGORY2: "EQUIP", AVAIL_LEVELUP: not "N" }).ToList();
        return worn.Count > 0 && worn.TrueForAll(item => item.Level >= Tx.Tables.Number("ITEM_LEVELUP_MAX"));
    }

    // Whether the main hero has two equal weapons with different tiers, and can spare the higher tier.
    bool HasTierToPassOn()
    {
        var bag = Player.Get<Bag>();
        return bag.Items
            .Where(item => item.HeroIdx == Player.MainHero?.HeroIdx
                && bag.RowOf(item) is { ITEM_TYPE: "WEAPON", AVAIL_TIER_TRANSMISSION: not "N" })
            .GroupBy(item => item.ItemIdx).Any(same => same.Any(giver => !giver.IsLocked && !bag.IsWorn(giver)
                && same.Any(other => other.Tier < giver.Tier)));
    }

    // Whether the main hero has gear with random options that he can spare.
    bool HasOptionsToChange()
    {
        var bag = Player.Get<Bag>();
        return bag.Items.Any(item => item.HeroIdx == Player.MainHero?.HeroIdx && !item.IsLocked && !bag.IsWorn(item)
            && bag.RowOf(item) is { ITEM_CATEGORY2: "EQUIP", AVAIL_CHANGE_OPTION: not "N" }
            && item.Slots.Exists(slot => slot.Index < 0));
    }

    // New content may have added steps to a quest that was already finished. At sign-in, moves such quests to their new
    // last step, so that the reward can still be claimed. Also gives the rewards of the skipped steps, because the next
    // quest may require their experience.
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

    // New content may also have removed the step at which the player was. The story's last step, for example, moves away
    // from its quest when the story goes on. He got the rewards of all steps before it, so the quest is finished.
    [OnDeed]
    static void CloseShortened(Player player, SignedIn deed)
    {
        var (log, tables) = (player.Get<QuestLog>(), player.Tx.Tables);
        foreach (var held in log.Held.Values.Where(quest => quest.Status is Open or Done).ToList())
            if (StepOf(tables, held.QuestIdx, held.Order) == null && StepOf(tables, held.QuestIdx, 1) != null)
                if (held.Type == "REPEAT")
                    log.Held.Remove(held.QuestIdx);   // The player may have no errand left today with which to finish it.
                else
                    log.Close(held);
    }

    Growth? MainGrowth => Player.MainHero is { } hero ? Player.Get<Growth>(hero) : null;

    // Whether the main hero wears this item or one of the same model, such as a faster mount.
    bool Wears(int itemIdx)
    {
        var (bag, model) = (Player.Get<Bag>(), Tx.Tables.Find<rk.Item>(itemIdx)?.USE_IDX);
        return bag.Wearings.Any(worn => worn.HeroSeq == Player.MainHero?.Seq && bag.Find(worn.ItemSeq) is { } item
            && (item.ItemIdx == itemIdx || model > 0 && bag.RowOf(item).USE_IDX == model));
    }
}
