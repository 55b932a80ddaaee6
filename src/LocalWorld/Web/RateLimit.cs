namespace Larkfield.LocalWorld;

/// <summary>Limits how often an action is allowed per key, for example per household: `atOnce` times in a row, and then
/// once per `interval`.</summary>
sealed class RateLimit(int atOnce, TimeSpan interval)
{
    const int SweepFrom = 1000;

    // For each key passed to `TryTake`: the time from which `atOnce` uses in a row are allowed again, in milliseconds
    // since the system's start.
    readonly Dictionary<string, long> restedAt = [];

    /// <summary>Counts one action of `key`, such as a household that connects, and returns true. Returns false if `key`
    /// has reached its limit for now.</summary>
    public bool TryTake(string key)
    {
        var now = Environment.TickCount64;
        lock (restedAt)
        {
            if (restedAt.Count >= SweepFrom)
                foreach (var rested in restedAt.Where(one => one.Value <= now).ToList())
                    restedAt.Remove(rested.Key);
            var next = Math.Max(now, restedAt.GetValueOrDefault(key)) + (long)interval.TotalMilliseconds;
            if (next - now > atOnce * interval.TotalMilliseconds)
                return false;
            restedAt[key] = next;
            return true;
        }
    }
}
