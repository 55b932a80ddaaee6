using System.Collections.Concurrent;

namespace Larkfield.Engine;

/// <summary>Gives shader properties numbers by their names. They stay the same for the whole run. Any thread may
/// ask.</summary>
public static class ShaderProperty
{
    static readonly ConcurrentDictionary<string, int> ids = new(StringComparer.Ordinal);
    static readonly List<string> names = [];

    public static int Id(string name)
    {
        if (ids.TryGetValue(name, out var known))
            return known;
        lock (names)
        {
            if (ids.TryGetValue(name, out known))
                return known;
            names.Add(name);
            return ids[name] = names.Count;   // 0 is no property
        }
    }

    public static string Name(int id)
    {
        lock (names)
            return id > 0 && id <= names.Count ? names[id - 1] : "";
    }
}
