using System.Collections.Concurrent;

namespace Larkfield.Engine;

/// <summary>Assigns a number to each shader property name, which stays the same until the program ends.
/// Thread-safe.</summary>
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
            return ids[name] = names.Count;   // Numbers start at 1, because 0 stands for no shader property.
        }
    }

    public static string Name(int id)
    {
        lock (names)
            return id > 0 && id <= names.Count ? names[id - 1] : "";
    }
}
