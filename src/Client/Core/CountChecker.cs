namespace Larkfield;

/// <summary>Named counters for the red notification dots, set by the game's state managers. Scripts use them, too. Main
/// thread only.</summary>
public static class CountChecker
{
    static readonly Dictionary<string, int> CountMap = [];

    // Removes all counters, so that the next player doesn't see this player's notifications.
    [ResetAt(Moment.Title)]
    static void Clear() => CountMap.Clear();

    public static void setCount(string key, int cnt) => CountMap[key] = cnt;
    public static int getCount(string key) => CountMap.GetValueOrDefault(key);
}
