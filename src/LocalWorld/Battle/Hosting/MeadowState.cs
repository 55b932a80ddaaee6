namespace Larkfield.LocalWorld.Battle;

static class MeadowState
{
    const int Meadow = 1002, FirstHero = 101, AllSkillsOpen = 12;

    // Starts in the meadow, with all skills and everything that the story unlocks.
    // "meadow:103" selects the hero, and "meadow:103:2" also its level.
    // A third number selects another open field: "meadow:101:12:1003" starts in the old wood.
    [StartingState("meadow")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var numbers = start.Argument.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse).ToList();
        var (heroIdx, level) = (numbers.Count > 0 ? numbers[0] : FirstHero, numbers.Count > 1 ? numbers[1] : AllSkillsOpen);
        var player = tx.GetPlayer(start.UserSeq);
        foreach (var hero in player.Heroes)
            hero.IsLeader = hero.HeroIdx == heroIdx;
        if (player.MainHero == null)
            throw new ArgumentException($"A new player has no hero {heroIdx}.");
        var exp = Enumerable.Range(1, level - 1).Sum(passed => (long)Experience.Needed(tx.Tables, passed));
        player.Grant(Goods.Exp(exp), new("START"));
        player.Get<BattleState>().LastOpenField = numbers.Count > 2 ? numbers[2] : Meadow;
        QuestStates.OpenAll(player);
    });

    // Like the starting state "meadow", but the hero has a pet and a mount, and the bag contains a coat.
    [StartingState("rider")]
    static void MakeRider(StartingPlayer start)
    {
        const int Pet = 10601, Ride = 10701, Coat = 15201;
        Make(start);
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var bag = player.Get<Bag>();
            foreach (var idx in (int[])[Pet, Ride])
                bag.Wear(player.MainHero!, Bag.CollectionSet, bag.Create(tx.Tables.Find<rk.Item>(idx)!));
            player.Grant(Goods.Item(Coat), new("START"));
        });
    }
}
