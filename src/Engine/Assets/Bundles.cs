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

/// <summary>All opened bundles. They stay open until the program ends; the scenes in them can be loaded by
/// name.</summary>
public static class Bundles
{
    // How much of a frame `FinishLoads` may take. It builds layouts, which only the main thread can do.
    const double MillisecondsAFrame = 4;

    static readonly Dictionary<string, Bundle> opened = new(StringComparer.Ordinal);
    static readonly Queue<AssetLoad> loads = [];

    // The fewest bytes in use since `ReleaseWhenGrown` last released assets; 0 before the first time.
    static long inUse;

    static Bundles() => Frame.Every(FramePhase.Messages, FinishLoads);

    /// <summary>The bundle that ships with the program: shared layouts, the interface's pictures and fonts. All other
    /// bundles may use it.</summary>
    public static Bundle? BuiltIn { get; private set; }

    public static Bundle? Find(string name) => opened.GetValueOrDefault(name);

    /// <summary>Opens a bundle whose dependencies are open already. Throws a BundleException if it can't be
    /// used.</summary>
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

    /// <summary>Begins to load an asset, which is ready in a later frame. Null when the bundle has none of this name
    /// and type.</summary>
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

    /// <summary>Whether other threads still load assets. Tests wait until they don't.</summary>
    internal static bool IsReading => loads.Any(load => load.Reading is { IsCompleted: false });

    // Ends loads in the order in which they were begun: at least one in a frame, unless another thread still works on
    // it.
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

    /// <summary>Frees assets that no object and no code uses any more, and returns their memory to the system. Takes
    /// some 100 ms, so call it while nothing moves on the screen.</summary>
    public static void ReleaseUnused()
    {
        var restore = opened.Values.SelectMany(b => b.Weaken()).ToList();
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;   // freed pictures leave gaps there
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        restore.ForEach(r => r());
    }

    /// <summary>Calls `ReleaseUnused` if memory has grown by 100 MB since the last time, or at the first call. For the
    /// end of each level's load.</summary>
    public static void ReleaseWhenGrown()
    {
        const long much = 100_000_000;
        var now = GC.GetTotalMemory(forceFullCollection: false);
        if (inUse > 0 && now < inUse + much)
        {
            inUse = Math.Min(inUse, now);   // else a small level could keep what a big one needed
            return;
        }
        ReleaseUnused();
        inUse = GC.GetTotalMemory(forceFullCollection: false);
    }

    /// <summary>Forgets all bundles, for tests. The program never closes one.</summary>
    internal static void Reset()
    {
        opened.Clear();
        loads.Clear();
        BuiltIn = null;
    }
}
