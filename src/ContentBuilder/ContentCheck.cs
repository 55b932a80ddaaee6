using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Loads every asset once with the game's own loaders. This finds broken assets and the dependencies between
/// bundles.</summary>
sealed class ContentCheck(Dictionary<string, List<BundledFile>> groups, Cache cache, List<Problem> problems,
    IReadOnlyDictionary<BundledFile, string> origins)
{
    readonly Dictionary<string, Bundle> bundles = [];
    readonly Dictionary<string, SortedSet<string>> needs = [];

    /// <summary>Returns the names of the bundles that each bundle needs, or null if there are errors. The built-in
    /// bundle "" is never listed as a dependency, because it is always available.</summary>
    public Dictionary<string, string[]>? FindDependencies()
    {
        CheckNames();
        Parallel.ForEach(groups.Values.SelectMany(g => g).Where(f => !NeedsOthers(f)), CheckAlone);
        if (problems.Count > 0)
            return null;
        try
        {
            return Parse(cache.Get(InputsOfLayouts(), BuildLayouts));
        }
        catch (Problem)
        {
            return null;
        }
    }

    static bool NeedsOthers(BundledFile file) => file.Kind is "layout" or "scene" or "data" or "atlas";

    // Assets are loaded by the names of their files, so a bundle can have only one of each name and kind.
    void CheckNames()
    {
        foreach (var group in groups.Values)
            foreach (var same in group.GroupBy(f => (Path.GetFileNameWithoutExtension(f.Path), f.Kind)).Where(g => g.Count() > 1))
                problems.Add(new(OriginOf(same.Last()), 1,
                    $"{OriginOf(same.First())} has the same name {same.Key.Item1}, and the game finds assets by name: rename one of them"));
    }

    string OriginOf(BundledFile file) => origins.GetValueOrDefault(file, file.Path);

    void CheckAlone(BundledFile file)
    {
        try
        {
            var check = file.Path.EndsWith(".lua", StringComparison.Ordinal) ? CheckScript : AssetKind.Find(file.Kind)!.Load;
            cache.Get(["checked", file.Kind, check.Method, typeof(SoundClip), file.Content], () =>
            {
                if (check(new(null!, file.Path, file.Content)) is SoundClip { Samples.Length: 0 } sound)
                    throw new InvalidDataException(sound.Fault ?? "This sound is empty");
                return [];
            });
        }
        catch (Exception e)
        {
            lock (problems)
                problems.Add(Problem.From(e, file.Path));
        }
    }

    static LuaChunk CheckScript(AssetFile file) => new(file.Name, file.Text);

    static void Load(Bundle bundle, BundledFile file)
    {
        var name = Path.GetFileNameWithoutExtension(file.Path);
        if (file.Kind == "scene")
            bundle.BuildScene(name);
        else
            bundle.Load(AssetKind.Find(file.Kind)!.Type, name);
    }

    // Returns everything that can change the result of checking the layouts: the layouts themselves, the names of all
    // assets and the components' code.
    object[] InputsOfLayouts()
    {
        List<object> parts = ["layouts", CodeHash.Everything];
        foreach (var (name, files) in groups.OrderBy(g => g.Key, StringComparer.Ordinal))
        {
            parts.Add(name);
            foreach (var file in files)
            {
                parts.Add(file.Path);
                if (NeedsOthers(file))
                    parts.Add(file.Content);
            }
        }
        return [.. parts];
    }

    byte[] BuildLayouts()
    {
        foreach (var (name, files) in groups)
        {
            needs[name] = new(StringComparer.Ordinal);
            bundles[name] = new(name, files, (type, asset) => FindElsewhere(name, type, asset), isStrict: true);
        }
        SetDefaultAtlas();
        foreach (var (name, files) in groups)
            foreach (var file in files.Where(NeedsOthers))
                CheckLayout(bundles[name], file);
        Atlas.Default = null;
        CheckCycles();
        if (problems.Count > 0)
            throw problems[0];   // Throw if there are errors, so that the result isn't cached.
        return Encoding.UTF8.GetBytes(string.Join('\n', needs.Select(n => string.Join(' ', n.Value.Prepend(n.Key)))));
    }

    // Sets the atlas for sprites that name none. Without it, their missing pictures wouldn't be reported.
    void SetDefaultAtlas()
    {
        try
        {
            Atlas.Default = bundles.GetValueOrDefault("")?.Load<Atlas>(ProgramContent.DefaultAtlas);
        }
        catch (Exception e)
        {
            problems.Add(Problem.From(e, ProgramContent.DefaultAtlas));
        }
    }

    static Dictionary<string, string[]> Parse(byte[] text)
        => Encoding.UTF8.GetString(text).Split('\n').Select(l => l.Split(' ')).ToDictionary(l => l[0], l => l[1..]);

    object? FindElsewhere(string from, Type type, string asset)
    {
        // Search the built-in bundle first: its name is "", which comes first in this order.
        foreach (var (name, bundle) in bundles.OrderBy(b => b.Key, StringComparer.Ordinal))
            if (name != from && bundle.Load(type, asset) is { } found)
            {
                if (from == "")
                    throw new FormatException(
                        $"{asset} lies in the bundle {name}, which isn't there yet when the program starts: move it to a built-in folder");
                if (name != "")
                    needs[from].Add(name);
                return found;
            }
        return null;
    }

    void CheckLayout(Bundle bundle, BundledFile file)
    {
        try
        {
            Load(bundle, file);
            if (file.Kind == "atlas")
                return;
            var name = new LayoutFile(file.Path, Encoding.UTF8.GetString(file.Content.Span)).Name;
            if (name != Path.GetFileNameWithoutExtension(file.Path))
                throw new Problem(file.Path, 1,
                    $"The file should be called {name}.xml, or name=\"{name}\" be changed: the game finds it by its file name");
        }
        catch (Exception e)
        {
            problems.Add(Problem.From(e, file.Path));
        }
    }

    void CheckCycles()
    {
        foreach (var name in needs.Keys)
            if (FindPath(name, name, []) is { } path)
            {
                problems.Add(
                    new(name, 1,
                        $"These bundles need each other: {string.Join(", ", path)}. Move what they share into one of them or a built-in folder"));
                return;
            }
    }

    List<string>? FindPath(string from, string to, HashSet<string> seen)
    {
        foreach (var next in needs[from])
            if (next == to)
                return [from, to];
            else if (seen.Add(next) && FindPath(next, to, seen) is { } path)
                return [from, .. path];
        return null;
    }
}
