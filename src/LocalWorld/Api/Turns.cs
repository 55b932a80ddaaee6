namespace Larkfield.LocalWorld;

/// <summary>Lets calls run one at a time. The next one is of the household that has taken the least of the world's time
/// lately: who sends many calls, on however many connections, only makes his own wait. Nobody holds a thread while
/// waiting.</summary>
sealed class Turns(TimeProvider time)
{
    sealed class Account
    {
        public readonly Queue<TaskCompletionSource> Waiting = [];

        /// <summary>When the household will have used no more than its share, as a timestamp of `time`.</summary>
        public long EvenAt;
    }

    // While others play, a household may use the world for `AtOnce` seconds, and then for one of `Share` seconds. Sixty
    // people who all sign in at once need less. What it uses while it's alone isn't held against it later.
    const int AtOnce = 10, Share = 4, Forgotten = 60, SweepFrom = 1000;

    readonly Lock gate = new();
    readonly Dictionary<string, Account> accounts = [];
    Account? served;
    long servedSince;

    /// <summary>Completes when it's the household's turn. `Pass` must follow.</summary>
    public async Task Take(string household)
    {
        while (RestOf(household) is { Ticks: > 0 } rest)
            await Task.Delay(rest, time);
        await Queue(household);
    }

    /// <summary>Ends the turn, and gives it to the next household.</summary>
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

    // How long a household must leave the world to others. The first to come after a while is never among them.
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
