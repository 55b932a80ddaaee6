namespace Larkfield.LocalWorld;

/// <summary>Limits how often a player can send party requests to this one, because each request opens a
/// dialog.</summary>
[Saved("doorbells", UntilRestart = true)]
sealed class PartyQuestions : PlayerState
{
    // The server accepts the next party request this many seconds earlier than the client allows it, because the
    // client's clock may be ahead.
    const int Leeway = 2;

    /// <summary>For each player who has sent a party request to this one: when he may send the next one, in Unix
    /// seconds.</summary>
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

    /// <summary>Blocks party requests from the player `asker` for some time. `setting` is the name of the setting that
    /// contains the number of seconds.</summary>
    public void Pause(long asker, string setting) => QuietUntil[asker] = Tx.Now + Math.Max(0, Tx.Tables.Number(setting) - Leeway);
}
