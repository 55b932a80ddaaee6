using System.Collections.Concurrent;
using System.Reflection;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Builds the content folder into the files that the game downloads and those that are installed with it:
/// <code>
///   built-in     the bundle that the program opens first
///   version      the version of the program that understands all files below
///   manifest/android-ID.txt  the list of all files below; ID is a hash of their contents
///   ab/HASH[.EXT][.pack]  bundles and stream files, with compressed copies (.pack)
///   resource/HASH      the database of the game's tables
///   ways/PLACE      the navigation meshes, for the battle server
///   banner/NAME     the store's banners, which clients download one by one
/// </code>
/// The same sources always produce the same bytes. Results of slow steps are cached in cache/.
/// </summary>
public sealed class ContentBuild(string source, string target, string art)
{
    public const string BuiltInFile = "built-in";

    readonly Cache cache = new(Path.Combine(target, "cache"));
    readonly IconSet icons = new(art);
    readonly List<Problem> problems = [];

    // The source file of each asset, for messages: a model's looks, for example, have paths of their own.
    readonly ConcurrentDictionary<BundledFile, string> origins = [];

    public int FileCount { get; private set; }
    public int BundleCount { get; private set; }

    /// <summary>The number of files written by the last `Run`.</summary>
    public int Written { get; private set; }

    /// <summary>Called before each step that takes long in a first build, with a line that says what it does.</summary>
    public Action<string> Tell { get; init; } = _ => { };

    /// <summary>Builds everything and returns the errors found in the content. If there are any, the files in the
    /// target folder stay unchanged.</summary>
    public IReadOnlyList<Problem> Run()
    {
        var sources = ReadSources();
        FileCount = sources.Count;
        problems.AddRange(sources.SelectMany(WordCheck.Run));
        Settings? settings = null;
        Try(Settings.FileName, () => settings = Settings.Read(sources));
        if (settings == null)
            return problems;
        Tell("Making figures, levels, sounds and music ...");
        var tables = Task.Run(() => MakeDatabase([.. sources.Where(f => f.TopFolder == DatabaseBuild.Folder)]));
        var groups = MakeAssets(sources.Where(f => f.TopFolder is not ("" or DatabaseBuild.Folder))
            .ToLookup(f => settings.BuiltInFolders.Contains(f.TopFolder) ? "" : f.TopFolder));
        Try(DatabaseBuild.Folder, () => CheckFigures(sources));
        Tell("Painting pictures, portraits and maps ...");
        // Navigation meshes and maps are made from the levels, and sprites from the figures. Both run in parallel.
        var levels = groups.ToDictionary(g => g.Key, g => g.Value.OrderBy(f => f.Path, StringComparer.Ordinal).ToList());
        var ways = new WaysGenerator(levels, cache);
        var painting = Task.Run(() => MakeMaps(levels, ways, sources));
        MakeSprites(groups);
        var maps = painting.GetAwaiter().GetResult();
        ways.Replace(groups);
        if (maps.Length > 0)
            groups[MapGenerator.Bundle].AddRange(maps);
        var database = tables.GetAwaiter().GetResult();
        groups.Remove(Settings.StreamFolder, out var streams);
        groups.Remove(Settings.BannerFolder, out var banners);
        var needs = problems.Count > 0 ? null : new ContentCheck(groups, cache, problems, origins).FindDependencies();
        if (needs == null || problems.Count > 0)
            return Report();
        Tell("Packing all of it ...");
        Write(settings, groups, needs, streams ?? [], banners ?? [], ways.Meshes, database);
        return [];
    }

    // Returns all problems sorted and without duplicates. An error in an asset is found again for each layout that uses
    // it.
    List<Problem> Report()
        => [.. problems.DistinctBy(p => p.ToString()).OrderBy(p => p.File, StringComparer.Ordinal).ThenBy(p => p.Line)];

    List<SourceFile> ReadSources()
        => [.. Directory.EnumerateFiles(source, "*", SearchOption.AllDirectories)
            .Select(path => new SourceFile(Path.GetRelativePath(source, path).Replace('\\', '/'), File.ReadAllBytes(path)))
            .Where(f => !f.Path.Split('/').Any(p => p.StartsWith('.')))
            .OrderBy(f => f.Path, StringComparer.Ordinal)];

    // Returns null if there are no tables or they contain errors.
    byte[]? MakeDatabase(SourceFile[] tables)
    {
        if (tables.Length == 0)
            return null;
        var found = new List<Problem>();
        try
        {
            return cache.Get([typeof(DatabaseBuild), .. tables.SelectMany(t => (object[])[t.Path, t.Content])], Make);
        }
        catch (Problem) when (found.Count > 0)
        {
            lock (problems)
                problems.AddRange(found);
            return null;
        }

        byte[] Make()
        {
            var made = DatabaseBuild.Make(tables, found.Add);
            // Throw if the tables have errors, so that the faulty database isn't cached.
            return found.Count == 0 ? made : throw found[0];
        }
    }

    // Makes all assets that don't depend on others, grouped by bundle. Files are processed in parallel, the largest
    // first, because those may take seconds.
    Dictionary<string, List<BundledFile>> MakeAssets(ILookup<string, SourceFile> sources)
    {
        Generator[] generators = [new PictureGenerator(art, icons), new FontGenerator(art), new ModelGenerator(new(source)),
            new SkeletonGenerator(),
            new MotionsGenerator(new(source)), new KitGenerator(), new SoundGenerator(), new MusicGenerator(),
            new MovieGenerator(art, icons)];
        var groups = sources.ToDictionary(g => g.Key, _ => new List<BundledFile>());
        var files = sources.SelectMany(g => g.Select(file => (File: file, Group: groups[g.Key])))
            .OrderByDescending(f => f.File.Content.Length);
        Parallel.ForEach(Partitioner.Create(files, EnumerablePartitionerOptions.NoBuffering), f => Try(f.File.Path, () =>
        {
            BundledFile[] made = [.. Make(f.File)];
            foreach (var asset in made)
                origins[asset] = f.File.Path;
            lock (f.Group)
                f.Group.AddRange(made);
        }));
        if (groups.TryGetValue(VLAssetManager.RES, out var fieldAssets))
            fieldAssets.AddRange([.. fieldAssets.Where(file => file.Kind == "layout").Select(MakeLinker)]);
        return groups;

        IEnumerable<BundledFile> Make(SourceFile file)
        {
            var kind = file.Path.EndsWith(".xml", StringComparison.Ordinal) ? Xml.Read(file).Kind : "";
            if (kind is WaysGenerator.Kind or AtlasGenerator.Element or UnitGenerator.Kind)
                // This asset is made later, because it needs files that don't exist yet. Until then, keep its
                // description.
                return [new(file.Path, kind, file.Content)];
            var generator = Array.Find(generators, g => g.Element == kind);
            return generator != null ? generator.Run(file, cache)
                : file.Path.EndsWith(".glb", StringComparison.Ordinal) ? GlbImporter.Run(file, cache)
                : file.Path.EndsWith(".md", StringComparison.Ordinal) ? [] : [new(file.Path, KindOf(file), file.Content)];
        }
    }

    // Makes the navigation meshes of all levels, and then the maps, which use the meshes.
    BundledFile[] MakeMaps(Dictionary<string, List<BundledFile>> levels, WaysGenerator ways, List<SourceFile> sources)
    {
        if (problems.Count == 0)
            ways.Run(Try);
        BundledFile[] maps = [];
        if (problems.Count == 0)   // The table of stages may be unreadable.
            Try(DatabaseBuild.Folder, () => maps = new MapGenerator(levels, ways.Meshes, cache).Run(sources, Try));
        return maps;
    }

    // Reports the heroes, monsters and NPCs without a figure, because nobody would see them.
    void CheckFigures(List<SourceFile> sources)
    {
        var models = sources
            .Where(f => f.Path.EndsWith(".xml", StringComparison.Ordinal) && f.Content.Span.IndexOf("<Units"u8) >= 0)
            .SelectMany(f => Xml.Read(f).Children).Select(unit => unit.Text("model", "").Trim()).ToHashSet();
        if (models.Count == 0)
            return;
        var tables = new TableSet(sources.Where(f => f.TopFolder == DatabaseBuild.Folder
            && Path.GetFileName(f.Path) is "B_JOB.csv" or "GUID.csv").Select(f => new Table(f)));
        foreach (var row in tables["B_JOB"].Rows)
        {
            // Without a model, the game takes the one with the unit's own number.
            var column = row["MODEL_IDX_NAME"] is "" or "0" ? "JOB_IDX" : "MODEL_IDX_NAME";
            if (!models.Contains(row.Key(column)))
                lock (problems)
                    problems.Add(row.Error($"{column}: no <Unit> in content/unit has the model {row[column]}"));
        }
    }

    // Makes the units with their portraits, and then the sprite atlases, which contain the portraits.
    void MakeSprites(Dictionary<string, List<BundledFile>> groups)
    {
        var portraits = problems.Count == 0 ? new UnitGenerator(groups, cache).Run(Try) : [];
        foreach (var group in groups.Values)
            MakeAtlases(group, portraits);
        foreach (var group in groups.Values)
            group.Sort((a, b) => string.CompareOrdinal(a.Path, b.Path));
    }

    // Replaces the sprite descriptions in a bundle by the finished atlases. The default atlas also contains the
    // portraits.
    void MakeAtlases(List<BundledFile> group, BundledFile[] portraits)
    {
        var described = group.Where(f => f.Kind == AtlasGenerator.Element)
            .Select(f => new SourceFile(f.Path, f.Content)).ToArray();
        group.RemoveAll(f => f.Kind == AtlasGenerator.Element);
        foreach (var files in described.GroupBy(file => Xml.Read(file).Text("name", file.Name)))
            Try(files.First().Path, () => group.AddRange(
                new AtlasGenerator(art, icons).Run(files.Key, files, files.Key == ProgramContent.DefaultAtlas ? portraits : [], cache)));
    }

    // The battle scene loads layouts by a hash of their names. This makes an asset that has the hash as its name and
    // refers to the layout.
    static BundledFile MakeLinker(BundledFile layout)
    {
        var name = Path.GetFileNameWithoutExtension(layout.Path);
        var key = BattleTables.KeyOf(name);
        var linker = $"""<Data name="{key}"><MarshalObjectLinker obj="@{name}" /></Data>""";
        return new($"{VLAssetManager.RES}/{key}.xml", "data", Encoding.UTF8.GetBytes(linker));
    }

    static string KindOf(SourceFile file)
        => file.TopFolder == Settings.StreamFolder ? "" : AssetKind.Of(file.Path, file.Content)?.Name
        ?? throw new Problem(file.Path, 1,
            $"The game reads no {Path.GetExtension(file.Path)} files. It knows {string.Join(", ", AssetKind.All.SelectMany(k => k.Extensions).Distinct())}");

    void Try(string path, Action action)
    {
        try
        {
            action();
        }
        catch (AggregateException e)   // A parallel loop throws all of its errors together.
        {
            Add(e.Flatten().InnerExceptions.Select(i => Problem.From(i, path)));
        }
        catch (Exception e) when (e is Problem or LayoutException or InvalidDataException or FormatException
            or ArgumentException or IOException)
        {
            Add([Problem.From(e, path)]);
        }

        void Add(IEnumerable<Problem> found)
        {
            lock (problems)
                problems.AddRange(found);
        }
    }

    void Write(Settings settings, Dictionary<string, List<BundledFile>> groups, Dictionary<string, string[]> needs,
        List<BundledFile> streams, List<BundledFile> banners, Dictionary<string, byte[]> meshes, byte[]? database)
    {
        var manifest = new Manifest(Path.Combine(target, "ab"));
        foreach (var name in InOrder(needs))
            if (name != "")
                manifest.AddBundle(name, BundleFile.Write(needs[name], groups[name]), needs[name]);
        foreach (var file in streams)
            manifest.AddStreamFile(file);
        manifest.WriteMissing();
        var text = Encoding.UTF8.GetBytes(manifest.ToString());
        var id = BundleFile.HashOf(text)[..16];
        manifest.AddFile(Path.Combine(target, "manifest", $"android-{id}.txt"), text);

        var builtIn = groups.GetValueOrDefault("", []);
        // Names that layouts can use are hardly ever removed, so the version is higher whenever a layout may need a newer
        // program.
        var version = $"{settings.Version}.{CountNames() + builtIn.Count(file => file.Kind == "layout")}";
        manifest.AddFile(Path.Combine(target, "version"), Encoding.UTF8.GetBytes(version));
        var record =
            $"""<Data name="ver"><ProgramVersion><model bundleVersion="{version}" revision="{id}" commitHash="{id}" market="android" /></ProgramVersion></Data>""";
        manifest.AddFile(Path.Combine(target, BuiltInFile),
            BundleFile.Write([], [.. builtIn, new("ver.xml", "data", Encoding.UTF8.GetBytes(record))]));
        if (database != null)
            manifest.AddFile(Path.Combine(target, "resource", BundleFile.HashOf(database)), database);
        foreach (var (level, mesh) in meshes)
            manifest.AddFile(Path.Combine(target, "ways", level), mesh);
        foreach (var banner in banners)
            manifest.AddFile(Path.Combine(target, "banner", Path.GetFileNameWithoutExtension(banner.Path)), banner.Content.ToArray());
        manifest.DropOthers("ab", "manifest", "resource", "ways", "banner");
        cache.DropUnused();
        (BundleCount, Written) = (groups.Count, manifest.Written);
    }

    // Counts the components and layout data of the program, and their members.
    static int CountNames() => new[] { typeof(Component), typeof(ProgramContent) }.SelectMany(type => type.Assembly.GetExportedTypes())
        .Where(type => typeof(Component).IsAssignableFrom(type) || type.IsDefined(typeof(LayoutDataAttribute), true))
        .Sum(type => 1 + type.GetMembers(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly).Length);

    // The names of all bundles in an order in which they can be opened: dependencies first.
    static List<string> InOrder(Dictionary<string, string[]> needs)
    {
        var order = new List<string>();
        foreach (var name in needs.Keys.Order(StringComparer.Ordinal))
            Visit(name);
        return order;

        void Visit(string name)
        {
            if (order.Contains(name))
                return;
            foreach (var needed in needs[name])
                Visit(needed);
            order.Add(name);
        }
    }
}
