using rk;

namespace Larkfield.LocalWorld;

/// <summary>Starts the personal quests of all heroes that the player owns. They don't have to be accepted.</summary>
static class HeroQuests
{
    [OnDeed]
    static void Begin(Player player, QuestFinished deed) => player.Get<QuestLog>().OpenHeroQuests();

    [OnDeed]
    static void Begin(Player player, SignedIn deed) => player.Get<QuestLog>().OpenHeroQuests();

    [OnDeed]
    static void Begin(Player player, HeroJoined deed) => player.Get<QuestLog>().OpenHeroQuests();
}

public sealed partial class QuestLog
{
    const string OfHero = "HERO";

    internal void OpenHeroQuests()
    {
        foreach (var first in Tx.Tables.Where((Quest row) => (row.QUEST_TYPE, row.QUEST_ORDER), (OfHero, 1)).ToList())
            if (!Held.ContainsKey(first.QUEST_IDX) && !Rewarded.Contains(first.QUEST_IDX) && IsFinished(first.PRE_QUEST1_IDX)
                && Player.Heroes.Any(hero => hero.HeroIdx == first.NPC_IDX))
                Begin(first);
    }

    // Whether the quest can continue with the current main hero. A hero's personal quests require that hero.
    bool IsForMainHero(QuestProgress held) => held.Type != OfHero
        || StepOf(Tx.Tables, held.QuestIdx, held.Order)?.NPC_IDX == Player.MainHero?.HeroIdx;
}
