namespace Larkfield.LocalWorld;

/// <summary>The player has signed out and hasn't come back in time. A player who only starts the program again finds
/// the party and a running dungeon as they were, so features end those at this deed, not at `SignedOut`.</summary>
public sealed record StayedAway : Deed;

/// <summary>A player who has signed out and may still come back to the party and the dungeon. The key is the
/// player's.</summary>
[Saved("absences", UntilRestart = true)]
sealed class Absence : Entity
{
    /// <summary>When `StayedAway` is raised, in Unix seconds.</summary>
    public long EndsAt { get; set; }
}

static class Absences
{
    /// <summary>Seconds that a player has to come back.</summary>
    public const int Longest = 120;

    internal static void Begin(Player player)
    {
        var battles = player.Tx.World.Battles;
        player.Tx.FindOrAdd<Absence>(player.UserSeq).EndsAt = player.Tx.Now + Longest;
        player.Tx.AfterCommit(() => battles.HasAbsences = true);
    }

    internal static void End(Player player)
    {
        if (player.Tx.Find<Absence>(player.UserSeq) is { } absence)
            player.Tx.Remove(absence);
    }

    /// <summary>Ends the absences whose time is up. Runs once a second until it returns false: then nobody is
    /// away.</summary>
    internal static bool Update(Transaction tx)
    {
        foreach (var absence in tx.All<Absence>().ToList().FindAll(absence => absence.EndsAt <= tx.Now))
        {
            tx.Remove(absence);
            tx.GetPlayer(absence.Seq).Did(new StayedAway());
        }
        return tx.All<Absence>().Any();
    }
}
