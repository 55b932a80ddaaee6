namespace Larkfield.LocalWorld;

/// <summary>Limits how often others may invite this player to a party, or ask to join the player's. Each such question
/// opens a dialog in the player's client. The client keeps these pauses by itself: here changed clients are
/// stopped.</summary>
[Saved("doorbells", UntilRestart = true)]
sealed class PartyQuestions : PlayerState
{
    // Seconds by which a pause is shorter than the client's, whose clock may be ahead.
    const int Leeway = 2;

    /// <summary>When each of the players who have asked may do so again, in Unix seconds.</summary>
    public Dictionary<long, long> QuietUntil { get; } = [];

    /// <summary>Refuses the call during the asker's pause, or else begins a new one.</summary>
    public void Ask(long asker)
    {
        foreach (var (old, _) in QuietUntil.Where(entry => entry.Value <= Tx.Now).ToList())
            QuietUntil.Remove(old);
        if (QuietUntil.ContainsKey(asker))
            throw new CallError(ERR_CODE_PARTY_IN_BUSY);
        Pause(asker, "PARTY_REQUEST_COOLTIME");
    }

    /// <summary>Keeps a player from asking again. The setting has the number of seconds.</summary>
    public void Pause(long asker, string setting) => QuietUntil[asker] = Tx.Now + Math.Max(0, Tx.Tables.Number(setting) - Leeway);
}
