namespace Larkfield.LocalWorld;

/// <summary>The players who may not ask this player about a party for now. Each question is a dialog on the screen, so
/// nobody may ask without a pause. Honest clients wait by themselves.</summary>
[Saved("doorbells", UntilRestart = true)]
sealed class Doorbell : PlayerState
{
    // Seconds. The client counts from the reply, so it may be a little ahead.
    const int Leeway = 2;

    /// <summary>When each player may ask again, in Unix seconds.</summary>
    public Dictionary<long, long> QuietUntil { get; } = [];

    public void Ring(long asker)
    {
        foreach (var (old, _) in QuietUntil.Where(entry => entry.Value <= Tx.Now).ToList())
            QuietUntil.Remove(old);
        if (QuietUntil.ContainsKey(asker))
            throw new CallError(ERR_CODE_PARTY_IN_BUSY);
        Rest(asker, "PARTY_REQUEST_COOLTIME");
    }

    /// <summary>Keeps a player from asking again for as long as a setting says.</summary>
    public void Rest(long asker, string setting) => QuietUntil[asker] = Tx.Now + Math.Max(0, Tx.Tables.Number(setting) - Leeway);
}
