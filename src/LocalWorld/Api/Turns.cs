namespace Larkfield.LocalWorld;

/// <summary>Runs the API calls one at a time. Clients with different internet connections (households) take turns, so a
/// client that sends many calls delays only its own.</summary>
sealed class Turns(TimeProvider time)
{
    sealed class Account
    {
        public readonly Queue<TaskCompletionSource> Waiting = [];

        /// <summary>Grows while the server handles calls from this internet connection. The connection with the lowest
        /// value is served next.</summary>
        public long EvenAt;
    }

    // Limits how much one internet connection can delay the others. It may keep the server busy for `AtOnce` seconds,
    // and then for one second in every `Share`. After `Forgotten` seconds without calls, it counts as inactive.
    // Inactive connections are removed when `SweepFrom` are stored.
    const int AtOnce = 10, Share = 4, Forgotten = 60, SweepFrom = 1000;

    readonly Lock gate = new();
    readonly Dictionary<string, Account> accounts = [];
    Account? served;
    long servedSince;

    /// <summary>Waits until a call of this household may be handled. A household is all clients behind one internet
    /// connection. Call `Pass` afterwards.</summary>
    public async Task Take(string household)
    {
        while (RestOf(household) is { Ticks: > 0 } rest)
            await Task.Delay(rest, time);
        await Queue(household);
    }

    /// <summary>Ends the handling of an API call and starts the next one. Of the waiting internet connections, the one
    /// that has used the least of the server's time goes first.</summary>
    public void Pass()
    {
        lock (gate)
        {
            var now = time.GetTimestamp();
            served!.EvenAt = Math.Max(servedSince, served.EvenAt) + (IsAlone(served, now) ? 1 : Share) * (now - servedSince);
            served = accounts.Values.Where(account => account.Waiting.Count > 0).MinBy(account => account.EvenAt);
            servedSince = now;
            served?.Waiting.Dequeue().SetResult();
        }
    }

    // Returns how long the calls of a household must wait, because it has used more than its share of the server's
    // time. Zero if no other household is active. A household is all clients that share an internet connection.
    TimeSpan RestOf(string household)
    {
        lock (gate)
        {
            var now = time.GetTimestamp();
            var own = AccountOf(household, now);
            var rest = own.EvenAt - now - Share * AtOnce * time.TimestampFrequency;
            return rest <= 0 || IsAlone(own, now) ? TimeSpan.Zero : time.GetElapsedTime(0, rest);
        }
    }

    bool IsAlone(Account own, long now) => !accounts.Values.Any(other => other != own && !IsForgotten(other, now));

    bool IsForgotten(Account account, long now)
        => account.Waiting.Count == 0 && account.EvenAt < now - Forgotten * time.TimestampFrequency;

    Task Queue(string household)
    {
        lock (gate)
        {
            var now = time.GetTimestamp();
            var own = AccountOf(household, now);
            if (served == null)
            {
                (served, servedSince) = (own, now);
                return Task.CompletedTask;
            }
            var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            own.Waiting.Enqueue(turn);
            return turn.Task;
        }
    }

    Account AccountOf(string household, long now)
    {
        if (accounts.TryGetValue(household, out var known))
            return known;
        if (accounts.Count >= SweepFrom)
            foreach (var (old, account) in accounts)
                if (account != served && IsForgotten(account, now))
                    accounts.Remove(old);
        return accounts[household] = new();
    }
}
