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
    static void BeforeQuest(StartingPlayer start) => Begin(start, _ => { });

    // Like "quest", but for a player who has made the most of what he had when the quest began, and has locked it.
    [StartingState("diligent")]
    static void Diligent(StartingPlayer start) => Begin(start, player => MakeTheMost(player, locksGear: true));

    // Like "diligent", but he has locked nothing.
    [StartingState("upgraded")]
    static void Upgraded(StartingPlayer start) => Begin(start, player => MakeTheMost(player, locksGear: false));

    // Puts the player at the step that the state's argument names. Calls `prepare` when the quest has begun, before he gets
    // the rewards of its first steps.
    static void Begin(StartingPlayer start, Action<Player> prepare)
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
        start.World.Store.Use(tx => prepare(tx.GetPlayer(start.UserSeq)));
        if (step != 0)
            start.World.Store.Use(tx => tx.GetPlayer(start.UserSeq).Get<QuestLog>().SkipSteps(numbers[0], step));
    }

    // Levels up and upgrades all gear, and puts crystals into it. Fills the bag, and uses up the money and whatever is limited
    // each day.
    static void MakeTheMost(Player player, bool locksGear)
    {
        const int GoodTier = 6, Loot = 10101;
        var (bag, tables, place) = (player.Get<Bag>(), player.Tx.Tables, $"INV_{player.MainHero!.HeroIdx}");
        var highestTiers = tables.Setting("TIER_UPGRADE_LIMIT")!.Split(',').Select(int.Parse).ToList();
        foreach (var gear in bag.Items.Where(item => item.Place == place && bag.RowOf(item).ITEM_CATEGORY2 == "EQUIP").ToList())
        {
            var row = bag.RowOf(gear);
            gear.Level = tables.Number("ITEM_LEVELUP_MAX");
            gear.Tier = Math.Min(GoodTier, highestTiers[row.GRADE]);
            gear.IsLocked = locksGear;
            if (gear.Slots.Find(slot => slot.Index == 0) is { } socket)
            {
                var crystal = tables.All<rk.Item>().First(crystal => crystal.ITEM_TYPE == $"CRYSTAL_{row.TAB_TYPE}");
                bag.PutCrystal(socket, bag.Create(crystal));
            }
            bag.Changed(gear);
        }
        var room = bag.FreeSlots(place) * tables.Get<rk.Item>(Loot).STACK_CNT;
        player.Grant(Goods.Item(Loot, room), new("START"));
        foreach (var (money, _) in Riches)
            player.Pay(money, player.Balance(money));
        // Leaves out guilds and duels: the player's first one is a step of the story.
        foreach (var row in tables.All<rk.TryCnt>())
            if (row.KEY_TYPE is "DUNGEON" or "RAID" or "CHALLENGE" or "PRODUCT" or "REPEAT_QUEST")
                player.Entries(row.TRY_CNT_IDX).Use(player.Entries(row.TRY_CNT_IDX).Left);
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
