namespace Larkfield.LocalWorld;

/// <summary>Limits how often something may happen, for each household or other key: `atOnce` times without a pause, and
/// then once in each `interval`.</summary>
sealed class RateLimit(int atOnce, TimeSpan interval)
{
    const int SweepFrom = 1000;

    // When all its `atOnce` times are free again, for each key, in milliseconds.
    readonly Dictionary<string, long> restedAt = [];

    /// <summary>Counts a use and returns true, or returns false if it comes too soon.</summary>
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
