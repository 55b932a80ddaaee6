namespace Larkfield.LocalWorld;

static class QuestStates
{
    const int FirstQuest = 1001, FirstHero = 101, AfterStory = int.MaxValue;

    static readonly (string Resource, long Amount)[] Riches =
        [("GLD", 5_000_000), ("GEM", 50_000), ("GM1", 5_000), ("GTK", 5_000), ("PVP_POINT", 5_000), ("FRP", 1_000)];

    // "quest:1004" puts the player in town at the beginning of main quest 1004, with all rewards of the previous
    // quests. Without a number, it is the first main quest. "quest:1001:5" starts at step 5, "quest:1001:103" with the
    // hero 103, and "quest:1001:5:103" does both.
    [StartingState("quest")]
    static void BeforeQuest(StartingPlayer start)
    {
        start.Become("town");
        var numbers = start.Argument.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse).ToList();
        var step = numbers.Skip(1).FirstOrDefault(number => number < FirstHero);
        var leader = numbers.Skip(1).FirstOrDefault(number => number >= FirstHero);
        if (leader != 0)
            start.World.Store.Use(tx =>
            {
                foreach (var hero in tx.GetPlayer(start.UserSeq).Heroes)
                    hero.IsLeader = hero.HeroIdx == leader;
            });
        Reset(start, numbers.FirstOrDefault(FirstQuest), withRewards: true);
        if (step != 0)
            start.World.Store.Use(tx => tx.GetPlayer(start.UserSeq).Get<QuestLog>().SkipSteps(numbers[0], step));
    }

    // The player has finished the story, and has access to all features and a lot of money.
    [StartingState("veteran")]
    static void Veteran(StartingPlayer start)
    {
        start.Become("quest:1018");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            player.Get<QuestLog>().SkipTo(AfterStory, withRewards: true);
            foreach (var (resource, amount) in Riches.Where(money => tx.Tables.Find<rk.UserResourceType>(money.Resource) != null))
                player.Grant(new(resource, amount), new("START"), WhenFull.Drop);
        });
    }

    /// <summary>Unlocks every feature that depends on the story: marks all main quests as finished, without giving
    /// their rewards.</summary>
    public static void OpenAll(Player player) => player.Get<QuestLog>().SkipTo(AfterStory, withRewards: false);

    static void Reset(StartingPlayer start, int questIdx, bool withRewards) => start.World.Store.Use(tx =>
    {
        var log = tx.GetPlayer(start.UserSeq).Get<QuestLog>();
        log.Held.Clear();
        log.Rewarded.Clear();
        log.SkipTo(questIdx, withRewards);
        if (!log.Held.ContainsKey(questIdx))
            throw new ArgumentException($"There is no main quest {questIdx}.");
        if (withRewards)
            Dress(log.Player);
    });

    // Equips the main hero with the best gear from the bag.
    static void Dress(Player player)
    {
        var (bag, tables, hero) = (player.Get<Bag>(), player.Tx.Tables, player.MainHero!);
        var own = bag.Items.Where(item => item.HeroIdx == hero.HeroIdx && bag.RowOf(item) is { AVAIL_EQUIP: "Y" } row
            && row.Fits(hero.HeroIdx) && (row.IsCollection || ItemDataManager.PartTypes.Contains(row.ITEM_TYPE)));
        foreach (var kind in own.GroupBy(item => bag.RowOf(item).ITEM_TYPE).ToList())
            bag.Wear(hero, bag.ActiveSet(hero), kind.MaxBy(item => Gear.ScoreOf(tables, item))!);
        player.RefreshSheet();
    }
}
