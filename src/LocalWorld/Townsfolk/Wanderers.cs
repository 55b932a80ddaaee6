namespace Larkfield.LocalWorld;

/// Brings dolls into the channels where people are, and takes them out again when the people have gone.
sealed class Wanderers(LocalWorldServer world, Random chance)
{
    const int MostInChannel = 4, LevelsApart = 8;

    readonly Dictionary<long, uint> places = [];

    public void GoRound(ICollection<long> dolls)
    {
        var channels = world.Battles.PeopledChannels();
        foreach (var (userSeq, server) in places.ToList())
            if (!channels.Exists(channel => channel.Server == server && channel.Companions > 0))
                places.Remove(userSeq);
        foreach (var (server, stage, _) in channels.Where(channel => channel.Companions < MostInChannel))
            if (chance.Next(3) == 0 && Choose(dolls, stage) is { } userSeq)   // they come one after the other
                Bring(userSeq, stage.STAGE_IDX, (int)(server % 100), server);
    }

    /// Somebody whom the stage suits, or anybody in a town.
    long? Choose(ICollection<long> dolls, rk.Stage stage)
    {
        var free = dolls.Where(doll => !places.ContainsKey(doll) && world.Battles.IsFree(doll)).ToList();
        if (free.Count == 0)
            return null;
        var suited = world.Store.Use(tx => free.FindAll(doll => tx.GetPlayer(doll).MainHero is { } hero
            && (stage.RECOMMENDED_LEVEL <= 1 || hero.Level >= stage.RECOMMENDED_LEVEL
                && hero.Level <= stage.RECOMMENDED_LEVEL + LevelsApart)));
        return suited.Count == 0 ? null : suited[chance.Next(suited.Count)];
    }

    void Bring(long userSeq, int stageIdx, int channel, uint server)
    {
        try
        {
            world.Store.Use(tx => tx.GetPlayer(userSeq).Admit(stageIdx, channel));
        }
        catch (CallError)
        {
            return;   // full
        }
        world.Battles.Embody(userSeq);
        places[userSeq] = server;
    }
}
