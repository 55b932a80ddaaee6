namespace Larkfield;

/// Named counters that the state managers fill and the red dots read, scripts among them. Main thread only.
public static class CountChecker
{
    static readonly Dictionary<string, int> CountMap = [];

    public static void setCount(string key, int cnt) => CountMap[key] = cnt;
    public static int getCount(string key) => CountMap.GetValueOrDefault(key);
}
