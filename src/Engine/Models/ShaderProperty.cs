using System.Collections.Concurrent;

namespace Larkfield.Engine;

/// <summary>Numbers for the names of shader properties: the same for the whole run, on any thread.</summary>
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
