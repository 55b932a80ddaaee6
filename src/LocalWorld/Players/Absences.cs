namespace Larkfield.LocalWorld;

/// <summary>Raised when a player has signed out and hasn't returned in time. Features should end parties and dungeons
/// at this deed instead of `SignedOut`, so that a player who only restarts the program can continue.</summary>
public sealed record StayedAway : Deed;

/// <summary>A player who has signed out but can still return to the same party and dungeon. Has the same `Seq` as the
/// player.</summary>
[Saved("absences", UntilRestart = true)]
sealed class Absence : Entity
{
    /// <summary>When the player loses his place in the party and the dungeon unless he has returned, in Unix
    /// seconds.</summary>
    public long EndsAt { get; set; }
}

static class Absences
{
    /// <summary>How many seconds a player can be signed out before `StayedAway` is raised.</summary>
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

    /// <summary>Raises `StayedAway` for players who signed out too long ago to return to their party or dungeon. Called
    /// once a second until it returns false, which means that no other player is expected back.</summary>
    internal static bool Update(Transaction tx)
    {
        foreach (var absence in tx.All<Absence>().ToList().FindAll(absence => absence.EndsAt <= tx.Now))
            if (tx.World.Store.RefusedAt > absence.EndsAt - Longest)
                absence.EndsAt = tx.Now + Longest;   // A full disk may have refused his return.
            else
            {
                tx.Remove(absence);
                tx.GetPlayer(absence.Seq).Did(new StayedAway());
            }
        return tx.All<Absence>().Any();
    }
}
