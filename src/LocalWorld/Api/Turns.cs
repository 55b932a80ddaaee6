using System.Diagnostics;

namespace Larkfield.LocalWorld;

/// <summary>Lets calls run one at a time. The next one is of the household that has taken the least of the world's time
/// lately: who sends many calls, on however many connections, only makes his own wait. Nobody holds a thread while
/// waiting.</summary>
sealed class Turns
{
    sealed class Account
    {
        public readonly Queue<TaskCompletionSource> Waiting = [];

        /// <summary>When the household will have used no more than its share, by the stopwatch's time.</summary>
        public long EvenAt;
    }

    // While others play, a household may use the world for `AtOnce` seconds, and then for one of `Share` seconds. Sixty
    // people who all sign in at once need less.
    const int AtOnce = 10, Share = 4, Forgotten = 60, SweepFrom = 1000;

    readonly Lock gate = new();
    readonly Dictionary<string, Account> accounts = [];
    Account? served;
    long servedSince;

    /// <summary>Completes when it's the household's turn. `Pass` must follow.</summary>
    public async Task Take(string household)
    {
        while (RestOf(household) is { Ticks: > 0 } rest)
            await Task.Delay(rest);
        await Queue(household);
    }

    /// <summary>Ends the turn, and gives it to the next household.</summary>
    public void Pass()
    {
        lock (gate)
        {
            var now = Stopwatch.GetTimestamp();
            served!.EvenAt = Math.Max(now, served.EvenAt) + Share * (now - servedSince);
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
            var now = Stopwatch.GetTimestamp();
            var own = AccountOf(household, now);
            var rest = own.EvenAt - now - Share * AtOnce * Stopwatch.Frequency;
            var isAlone = rest <= 0 || !accounts.Values.Any(other => other != own && other.EvenAt > now - Forgotten * Stopwatch.Frequency);
            return isAlone ? TimeSpan.Zero : Stopwatch.GetElapsedTime(0, rest);
        }
    }

    Task Queue(string household)
    {
        lock (gate)
        {
            var now = Stopwatch.GetTimestamp();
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
                if (account != served && account.Waiting.Count == 0 && account.EvenAt < now - Forgotten * Stopwatch.Frequency)
                    accounts.Remove(old);
        return accounts[household] = new();
    }
}
