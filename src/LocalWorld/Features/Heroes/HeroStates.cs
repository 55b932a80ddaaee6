namespace Larkfield.LocalWorld;

static class HeroStates
{
    // A starting state for tests: the player is in town with only the first hero, and can afford another.
    [StartingState("one-hero")]
    static void Alone(StartingPlayer start)
    {
        start.Become("town");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var bag = player.Get<Bag>();
            foreach (var gone in player.Heroes.FindAll(hero => !hero.IsLeader))
            {
                foreach (var item in bag.Items.Where(item => item.HeroIdx == gone.HeroIdx).ToArray())
                    bag.Remove(item, item.Count);
                player.Heroes.Remove(gone);
            }
        });
    }
}
