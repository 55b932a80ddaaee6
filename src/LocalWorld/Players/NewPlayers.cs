namespace Larkfield.LocalWorld;

/// <summary>Creates players. Features can add their own data for a new player by listening for
/// `PlayerCreated`.</summary>
public static class NewPlayers
{
    const int ShortestName = 2, LongestName = 8, LongestPid = 64;

    /// <summary>Creates a player. With `choosesHero`, the player has no main hero until he chooses one. `seq` is his
    /// `UserSeq`, or 0 for a new one.</summary>
    public static Player Create(Transaction tx, string pid, int worldId, string name, bool choosesHero = false,
        bool isDoll = false, long seq = 0)
    {
        Check(tx, pid, worldId, name, isDoll);
        var player = tx.Add(new Player { Seq = seq, Pid = pid, WorldId = worldId, Name = name, CreatedAt = tx.Now });
        player.Get<Wallet>().SetStartingMoney();
        foreach (var row in tx.Tables.Where((rk.Hero row) => row.GET_PLACE, "START"))
            player.AddHero(row.HERO_IDX);
        player.Did(new PlayerCreated(choosesHero));
        if (!choosesHero && player.Heroes.FirstOrDefault() is { } first)
            player.ChooseFirst(first);
        return player;
    }

    /// <summary>Refuses the call if this account can't have a new player with this name.</summary>
    public static void Check(Transaction tx, string pid, int worldId, string name, bool isDoll = false)
    {
        CheckName(tx, worldId, name, isDoll);
        if (pid.Length is 0 or > LongestPid || !isDoll && pid.StartsWith(Doll.PidPrefix, StringComparison.Ordinal))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (Player.OfAccount(tx, pid).Exists(other => other.WorldId == worldId))
            throw new CallError(ERR_CODE_COMMON_WORLD_ACCOUNT_ALREADY_EXISTS);
    }

    public static void CheckName(Transaction tx, int worldId, string name, bool isDoll = false)
    {
        if (Worlds.Find(worldId) is not { WORLD_STATUS: not Worlds.Maintenance })
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (name.Length is < ShortestName or > LongestName)
            throw new CallError(ERR_CODE_COMMON_INVALID_USER_NAME_LENGTH);
        if (!Names.IsReadable(name) || Names.IsOfficial(name)
            || !isDoll && name.StartsWith(Doll.NamePrefix, StringComparison.Ordinal))
            throw new CallError(ERR_CODE_COMMON_INVALID_USER_NAME);
        if (Player.Named(tx, worldId, name) != null)
            throw new CallError(ERR_CODE_COMMON_NAME_ALREADY_EXISTS);
    }
}
