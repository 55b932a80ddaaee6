namespace Larkfield.LocalWorld;

/// <summary>The name that somebody has chosen for a new player. It creates no player yet, because anybody can choose a
/// name for any account. The first login creates him, because it proves whose account it is.</summary>
[Saved("reserved_names", UntilRestart = true)]
[Index(nameof(WorldId), nameof(NameKey))]
[Index(nameof(ChosenAt))]
sealed class ReservedName : Entity
{
    // In seconds: how long others can't choose the name, and how long its owner has time for the first login. He may have
    // to wait in the queue of a full world.
    const int ReservedFor = 600, ValidFor = 86_400;

    public string Pid { get; init; } = "";
    public int WorldId { get; init; }
    public string Name { get; init; } = "";
    public string NameKey { get; init; } = "";
    public long ChosenAt { get; init; }

    /// <summary>Reserves a name for an account's new player. Its `Seq` will be the player's `UserSeq`.</summary>
    public static ReservedName Add(Transaction tx, string pid, int worldId, string name)
    {
        NewPlayers.Check(tx, pid, worldId, name);
        var (key, oldest, oldestReserved) = (name.ToUpperInvariant(), tx.Now - ValidFor, tx.Now - ReservedFor);
        tx.All<ReservedName>().Where(old => old.ChosenAt < oldest).ToList().ForEach(tx.Remove);
        // The same account may choose the name again, for example if the connection was lost before the login.
        if (tx.All<ReservedName>().Where(other => other.WorldId == worldId && other.NameKey == key).ToList()
            .Exists(other => other.ChosenAt > oldestReserved && other.Pid != pid))
            throw new CallError(ERR_CODE_COMMON_NAME_ALREADY_EXISTS);
        return tx.Add(new ReservedName { Pid = pid, WorldId = worldId, Name = name, NameKey = key, ChosenAt = tx.Now });
    }

    /// <summary>Creates the player. Refuses the call if another player has the name by now.</summary>
    public Player CreatePlayer()
    {
        Tx.Remove(this);
        return NewPlayers.Create(Tx, Pid, WorldId, Name, choosesHero: true, seq: Seq);
    }
}
