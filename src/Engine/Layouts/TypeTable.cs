using System.Reflection;

namespace Larkfield.Engine;

/// <summary>Finds component classes and layout data classes by their short names. Searches the engine and all
/// registered assemblies.</summary>
public static class TypeTable
{
    static readonly Dictionary<string, Type> types = new(StringComparer.Ordinal);
    static readonly HashSet<Assembly> known = [];

    static TypeTable() => Add(typeof(TypeTable).Assembly);

    public static void Add(Assembly assembly)
    {
        lock (types)
        {
            if (!known.Add(assembly))
                return;
            foreach (var type in assembly.GetTypes())
            {
                if (type.IsAbstract || type.ContainsGenericParameters
                    || !typeof(Component).IsAssignableFrom(type) && !type.IsDefined(typeof(LayoutDataAttribute), true))
                    continue;
                types[type.Name] = type;
                if (type.FullName is { } full)
                    types[full.Replace('+', '.')] = type;
            }
        }
    }

    public static Type? Find(string name)
    {
        lock (types)
            return types.GetValueOrDefault(name);
    }

    /// <summary>Returns " Did you mean X?" for an error message, with the known name most similar to a mistyped one, or
    /// an empty string if none is similar.</summary>
    public static string Suggest(string name, IEnumerable<string>? among = null)
    {
        IEnumerable<string> names;
        lock (types)
            names = among ?? types.Keys.ToArray();
        var best = names.Select(n => (Name: n, Distance: Distance(n, name))).OrderBy(n => n.Distance).FirstOrDefault();
        return best.Name != null && best.Distance <= Math.Max(2, name.Length / 3) ? $" Did you mean {best.Name}?" : "";
    }

    static int Distance(string a, string b)
    {
        var row = Enumerable.Range(0, b.Length + 1).ToArray();
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= b.Length; j++)
            {
                var above = row[j];
                var isSame = char.ToLowerInvariant(a[i - 1]) == char.ToLowerInvariant(b[j - 1]);
                row[j] = Math.Min(Math.Min(above, row[j - 1]) + 1, diagonal + (isSame ? 0 : 1));
                diagonal = above;
            }
        }
        return row[^1];
    }
}
