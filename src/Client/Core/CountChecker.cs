namespace Larkfield;

/// <summary>Named counters that the state managers fill and the red dots read, scripts among them. Main thread
/// only.</summary>
public static class CountChecker
{
    static readonly Dictionary<string, int> CountMap = [];

    // Drops all counters: the next player must not see what waited for this one.
    [ResetAt(Moment.Title)]
    static void Clear() => CountMap.Clear();

    public static void setCount(string key, int cnt) => CountMap[key] = cnt;
    public static int getCount(string key) => CountMap.GetValueOrDefault(key);
}
