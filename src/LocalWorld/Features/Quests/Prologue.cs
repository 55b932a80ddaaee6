using rk;

namespace Larkfield.LocalWorld;

/// <summary>The prologue, a quest that new players play before they enter the town for the first time. The heroes wear
/// borrowed gear in it.</summary>
static class Prologue
{
    const int QuestIdx = 1000, FirstQuestAfter = 1001, BorrowedLevel = 5;

    static bool IsStoryStage(Stage? stage) => stage?.STAGE_TYPE is "TUTO" or "TUTO_BOSS";

    // Begins the story. Skips the prologue if it is turned off on this server, or if the new player already has a main hero.
    [OnDeed]
    static void BeginStory(Player player, PlayerCreated deed)
    {
        if (deed.ChoosesHero && player.Tx.World.TellsPrologue)
            player.Get<QuestLog>().OpenNextMain();
        else
            player.Get<QuestLog>().SkipTo(FirstQuestAfter, withRewards: false);
    }

    // Begins the next main quest, because new content may have been added since the player finished the last one. Marks the
    // prologue as finished if the player has already begun a later quest.
    [OnDeed]
    static void CatchUp(Player player, SignedIn deed)
    {
        var log = player.Get<QuestLog>();
        if (log.Held.Keys.Concat(log.Rewarded).Any(quest => quest > QuestIdx))
            log.SkipTo(FirstQuestAfter, withRewards: false);
        else
            log.OpenNextMain();
    }

    // A starting state for tests and the option `--start`. "night:5" starts at the fifth step of the prologue,
    // "night:5:103" does so with the hero 103.
    [StartingState("night")]
    static void Night(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        var log = player.Get<QuestLog>();
        var numbers = start.Argument.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse).ToList();
        log.Held.Clear();
        log.Rewarded.Clear();
        log.OpenNextMain();
        if (numbers.Count > 0 && log.Held.TryGetValue(QuestIdx, out var held))
            held.Order = numbers[0];
        if (numbers.Count > 1)
            foreach (var hero in player.Heroes)
                hero.IsLeader = hero.HeroIdx == numbers[1];
    });

    /// <summary>Returns the stage of the current step of the prologue, or 0 if it is over. During the prologue, the
    /// player enters this stage instead of the lobby.</summary>
    public static int StageOf(Player player)
        => player.Get<QuestLog>().OpenSteps.FirstOrDefault(step => step.QUEST_IDX == QuestIdx)?.LOC_TARGET_IDX ?? 0;

    /// <summary>During the prologue, every hero wears borrowed gear. Adds it to his stats and appearance.</summary>
    public static void AddBorrowed(Player player, SheetWanted wanted)
    {
        var tables = player.Tx.Tables;
        if (!IsStoryStage(player.Tx.World.Places.Find(player.Stage)))
            return;
        var gear = BorrowedBy(tables, wanted.Hero.HeroIdx);
        var bonuses = new ItemBonuses(tables.Setting);
        foreach (var item in gear)
            wanted.Sums.AddItem(item, item.TAB_TYPE, BorrowedLevel, 0, 0, bonuses);
        if (gear.Count > 0)
            wanted.Changes.Add(sheet => sheet with { Gear = [.. gear.Select(item => item.ITEM_IDX)], Pet = Lark, Ride = Sheep });
    }

    // The pet and the ride that every hero borrows for the prologue.
    const int Lark = 401, Sheep = 402;

    static List<rk.Item> BorrowedBy(Tables tables, int heroIdx)
        => [.. tables.Where((PvpEquip row) => (row.PVP_TYPE, row.HERO_IDX), ("TUTO", heroIdx))
            .Select(row => tables.Find<rk.Item>(row.ITEM_IDX)).OfType<rk.Item>()];

    // Sets a stage's quests back when the player has lost there, so that he can try again.
    [OnDeed]
    static void Fail(Player player, StageEnded deed)
    {
        if (deed.Result.IsWon || player.Tx.World.Places.Find(deed.StageIdx)?.STAGE_TYPE is not ("TUTO" or "TUTO_BOSS" or "ESCORT"))
            return;
        var log = player.Get<QuestLog>();
        foreach (var step in log.OpenSteps.Where(step => step.LOC_TARGET_IDX == deed.StageIdx).ToList())
        {
            log.FallBack(step);
            player.Push(new("QUEST_FAIL") { IntValue = step.QUEST_IDX });
        }
        player.RefreshSheet();
    }
}
