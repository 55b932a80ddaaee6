namespace Larkfield.LocalWorld;

/// <summary>Limits how often a player can send party requests to this one, because each request opens a
/// dialog.</summary>
[Saved("doorbells", UntilRestart = true)]
sealed class PartyQuestions : PlayerState
{
    // The server's waiting time between two requests is shorter than the client's by this many seconds, because the
    // client's clock may be ahead.
    const int Leeway = 2;

    /// <summary>When each player who has sent a request may send the next one, in Unix seconds.</summary>
    public Dictionary<long, long> QuietUntil { get; } = [];

    /// <summary>Refuses a party request if the same player has sent one too recently.</summary>
    public void Ask(long asker)
    {
        foreach (var (old, _) in QuietUntil.Where(entry => entry.Value <= Tx.Now).ToList())
            QuietUntil.Remove(old);
        if (QuietUntil.ContainsKey(asker))
            throw new CallError(ERR_CODE_PARTY_IN_BUSY);
        Pause(asker, "PARTY_REQUEST_COOLTIME");
    }

    /// <summary>Blocks requests from another player for some time. `setting` is the name of the setting that contains
    /// the number of seconds.</summary>
    public void Pause(long asker, string setting) => QuietUntil[asker] = Tx.Now + Math.Max(0, Tx.Tables.Number(setting) - Leeway);
}
