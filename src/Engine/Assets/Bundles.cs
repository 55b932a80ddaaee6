using System.Diagnostics;
using System.Runtime;

namespace Larkfield.Engine;

/// <summary>An asset that is loading in the background. Routines can wait for it.</summary>
public sealed class AssetLoad : IWait
{
    internal Asset? Source;
    internal Type Type = typeof(object);
    internal Task? Reading;

    public object? Asset { get; internal set; }
    public bool IsOver { get; internal set; }
}

/// <summary>All opened bundles. They stay open until the program ends. Their scenes can be loaded by name.</summary>
public static class Bundles
{
    static readonly Dictionary<string, Bundle> opened = new(StringComparer.Ordinal);
    static readonly Queue<AssetLoad> loads = [];

    // The memory use from which `ReleaseWhenGrown` measures growth, in bytes. 0 before its first call.
    static long inUse;

    static Bundles() => Frame.Every(FramePhase.Messages, FinishLoads);

    /// <summary>The time that finishing loads may take in each frame. It includes building layouts, which only works on
    /// the main thread.</summary>
    internal static TimeSpan FrameBudget { get; set; } = TimeSpan.FromMilliseconds(4);

    /// <summary>The bundle that ships with the program, with shared layouts, UI sprites and fonts. All other bundles
    /// may refer to it.</summary>
    public static Bundle? BuiltIn { get; private set; }

    public static Bundle? Find(string name) => opened.GetValueOrDefault(name);

    /// <summary>Opens a bundle. Its dependencies must already be open. Throws a `BundleException` if it can't be
    /// used.</summary>
    public static Bundle Open(string name, string path)
    {
        MainThread.Check();
        var (needed, files) = BundleFile.Read(SharedFiles.Read(path), path);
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

    /// <summary>Starts to load an asset in the background. It is ready in a later frame. Returns null if the bundle has
    /// no asset of this name and type.</summary>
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

    /// <summary>Whether other threads are still loading assets. Tests wait for this to become false.</summary>
    internal static bool IsReading => loads.Any(load => load.Reading is { IsCompleted: false });

    // Finishes loads in the order in which they were started. Finishes at least one per frame, unless another thread is
    // still working on it.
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
            if (Stopwatch.GetElapsedTime(since) > FrameBudget)
                return;
        }
    }

    /// <summary>Frees unused assets and returns their memory to the system. Takes about 100 ms, so only call it while
    /// nothing on the screen moves.</summary>
    public static void ReleaseUnused()
    {
        var restore = opened.Values.SelectMany(b => b.Weaken()).ToList();
        // Close the gaps that freed textures leave in the large object heap.
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        restore.ForEach(r => r());
    }

    /// <summary>Calls `ReleaseUnused` if memory use has grown by 100 MB since the last release, or on the first call.
    /// Called after each level has loaded.</summary>
    public static void ReleaseWhenGrown()
    {
        const long much = 100_000_000;
        var now = GC.GetTotalMemory(forceFullCollection: false);
        if (inUse > 0 && now < inUse + much)
        {
            // If memory use has fallen, measure its growth from the lower value.
            inUse = Math.Min(inUse, now);
            return;
        }
        ReleaseUnused();
        inUse = GC.GetTotalMemory(forceFullCollection: false);
    }

    /// <summary>Removes all bundles. Only for tests, because the program never closes a bundle.</summary>
    internal static void Reset()
    {
        opened.Clear();
        loads.Clear();
        BuiltIn = null;
    }
}
