using rk;

namespace Larkfield.LocalWorld;

// What a step may ask for that the player has already: nobody founds a second guild for the story.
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
        _ => false,
    };

    Growth? MainGrowth => Player.MainHero is { } hero ? Player.Get<Growth>(hero) : null;

    bool Wears(int itemIdx)
    {
        var bag = Player.Get<Bag>();
        return bag.Wearings.Any(worn => worn.HeroSeq == Player.MainHero?.Seq && bag.Find(worn.ItemSeq)?.ItemIdx == itemIdx);
    }
}
