using System.Diagnostics;
using System.Runtime;

namespace Larkfield.Engine;

/// <summary>An asset that is being loaded; routines can wait for it.</summary>
public sealed class AssetLoad : IWait
{
    internal Asset? Source;
    internal Type Type = typeof(object);
    internal Task? Reading;

    public object? Asset { get; internal set; }
    public bool IsOver { get; internal set; }
}

/// <summary>All opened bundles. They stay open until the program ends; the scenes in them can be loaded by name.</summary>
public static class Bundles
{
    // Layouts are built on the main thread: so much of a frame may go to those that were asked for ahead.
    const double MillisecondsAFrame = 4;

    static readonly Dictionary<string, Bundle> opened = new(StringComparer.Ordinal);
    static readonly Queue<AssetLoad> loads = [];

    // The memory in use after assets were last released.
    static long inUse;

    static Bundles() => Frame.Every(FramePhase.Messages, FinishLoads);

    /// <summary>What ships with the program: the shared pieces, the interface's pictures and fonts. All other bundles
    /// may use it.</summary>
    public static Bundle? BuiltIn { get; private set; }

    public static Bundle? Find(string name) => opened.GetValueOrDefault(name);

    /// <summary>Opens a file whose dependencies are open already. What is wrong with it is a BundleException.</summary>
    public static Bundle Open(string name, string path)
    {
        MainThread.Check();
        var (needed, files) = BundleFile.Read(SharedFiles.Read(path));
        Bundle[] dependencies =
        [
            .. needed.Select(n => Find(n)
                ?? throw new BundleException($"Bundle {name} needs bundle {n}, which is not open: open it before"))
        ];
        var bundle = new Bundle(name, files, (type, asset) => FindIn(dependencies, type, asset));
        opened.Add(name, bundle);
        Scenes.Source = BuildScene;
        return bundle;
    }

    public static Bundle OpenBuiltIn(string path) => BuiltIn = Open("", path);

    static object? FindIn(Bundle[] dependencies, Type type, string name)
    {
        foreach (var bundle in dependencies)
            if (bundle.Load(type, name) is { } found)
                return found;
        return BuiltIn?.Load(type, name);
    }

    static List<SceneObject>? BuildScene(string name)
    {
        foreach (var bundle in opened.Values)
            if (bundle.BuildScene(name) is { } roots)
                return roots;
        return null;
    }

    /// <summary>Begins to load an asset; it is there in a later frame. Null when the bundle has none of this name and
    /// class.</summary>
    public static AssetLoad? LoadLater(this Bundle bundle, Type type, string name)
    {
        MainThread.Check();
        if (bundle.Find(type, name) is not { } asset)
            return null;
        var load = new AssetLoad { Source = asset, Type = type };
        if (asset.AnyThread)
            load.Reading = Task.Run(() => Guard.Run(() => load.Asset = asset.Get(type)));
        loads.Enqueue(load);
        return load;
    }

    /// <summary>Other threads are at work. By this a test knows that the next frames have what they asked for.</summary>
    internal static bool IsReading => loads.Any(load => load.Reading is { IsCompleted: false });

    // In the order in which they were asked for, at least one a frame.
    static void FinishLoads()
    {
        if (loads.Count == 0)
            return;
        var since = Stopwatch.GetTimestamp();
        while (loads.TryPeek(out var load) && load.Reading is not { IsCompleted: false })
        {
            loads.Dequeue();
            if (load.Reading == null)
                Guard.Run(() => load.Asset = load.Source!.Get(load.Type));
            load.IsOver = true;
            if (Stopwatch.GetElapsedTime(since).TotalMilliseconds > MillisecondsAFrame)
                return;
        }
    }

    /// <summary>Frees assets that no object and no code uses any more, and gives the memory back to the system. Takes
    /// some 100 ms: for times when nobody watches.</summary>
    public static void ReleaseUnused()
    {
        var restore = opened.Values.SelectMany(b => b.Loosen()).ToList();
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;   // pictures left gaps
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        restore.ForEach(r => r());
    }

    /// <summary>The same at the end of a load, but only when much has come since the last time: the title, and then the
    /// levels behind the player.</summary>
    public static void ReleaseWhenGrown()
    {
        const long much = 100_000_000;
        var now = GC.GetTotalMemory(forceFullCollection: false);
        if (inUse > 0 && now < inUse + much)
            return;
        ReleaseUnused();
        inUse = GC.GetTotalMemory(forceFullCollection: false);
    }

    /// <summary>For tests: the program never closes one.</summary>
    internal static void Reset()
    {
        inUse = 0;
        opened.Clear();
        loads.Clear();
        BuiltIn = null;
    }
}
