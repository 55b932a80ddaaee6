namespace Larkfield.LocalWorld;

/// <summary>Sends dolls to the channels where real players are. They leave when the last real player has left, see
/// `BattleServer.DismissCompanions`.</summary>
sealed class Wanderers(LocalWorldServer world, Random chance)
{
    const int MostInChannel = 4, LevelsApart = 8;

    sealed record Move(long Doll, int Stage, int Channel, long Beside = 0);

    public void GoRound(ICollection<long> dolls)
    {
        world.Store.Use(tx => dolls.Select(tx.GetPlayer).Select(doll => ToItsParty(doll, dolls)).OfType<Move>().ToList())
            .ForEach(Bring);
        foreach (var (server, stage, companions) in world.Battles.PeopledChannels())
            // The first comes at once, for the story may ask for a friend. The others come one after the other.
            if ((companions == 0 || companions < MostInChannel && chance.Next(3) == 0)
                && Choose(dolls, stage, server) is { } doll)
                Bring(new(doll, stage.STAGE_IDX, (int)(server % 100)));
    }

    // Returns where a doll must go to join a real player of its party, or null if it needn't or can't go there.
    Move? ToItsParty(Player doll, ICollection<long> dolls)
    {
        var person = doll.Companions().FirstOrDefault(member => !dolls.Contains(member.UserSeq));
        if (person == null || world.Places.Find(person.Stage)?.FIELD_TYPE != "MMO")
            return null;
        var isThere = (doll.Stage, doll.Channel) == (person.Stage, person.Channel) && !world.Battles.IsFree(doll.UserSeq);
        return isThere ? null : new(doll.UserSeq, person.Stage, person.Channel, person.UserSeq);
    }

    // Chooses a doll that isn't in any field and whose level suits the stage. Returns null if there is none.
    long? Choose(ICollection<long> dolls, rk.Stage stage, uint server)
    {
        var free = dolls.Where(world.Battles.IsFree).ToList();
        var suited = world.Store.Use(tx => free.FindAll(doll => tx.GetPlayer(doll) is { MainHero: { } hero } player
                && player.Party() == null && (stage.RECOMMENDED_LEVEL <= 1
                    || hero.Level >= stage.RECOMMENDED_LEVEL && hero.Level <= stage.RECOMMENDED_LEVEL + LevelsApart))
            .ToLookup(doll => Realms.CampIn(tx.GetPlayer(doll), stage)));
        var wanted = suited.MinBy(camp => world.Battles.CrowdOf(server, camp.Key).Heroes)?.ToList();
        return wanted?[chance.Next(wanted.Count)];
    }

    void Bring(Move move)
    {
        try
        {
            world.Store.Use(tx => tx.GetPlayer(move.Doll).Admit(move.Stage, move.Channel, beside: move.Beside));
            world.Battles.Embody(move.Doll);
        }
        catch (Exception e) when (e is CallError or DatabaseException { TakesNoChanges: true })
        {
            // The destination or the disk is full, so this doll stays where it is.
        }
    }
}
