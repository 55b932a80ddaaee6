using System.Collections;
using System.Diagnostics;

namespace Larkfield;

/// <summary>Runs the jobs that load unit models, animation sets and sound sets. In each frame every job advances by one
/// step, until the frame's time budget is used up. Main thread only.</summary>
public sealed class UnitAsyncLoader : Component
{
    public const float MAX_WAIT_LOAD_ASSET_ASYNC_SEC = 3;

    public static TimeSpan FrameBudget { get; internal set; } = TimeSpan.FromMilliseconds(30);

    /// <summary>The assets that are still being loaded.</summary>
    internal static readonly List<AssetAsync2T> jjj = [];

    static UnitAsyncLoader? xxxt;

    readonly Queue<IEnumerator> jobs = [];
    Action? onDone;

    /// <summary>Whether to load assets synchronously. True while the loading screen is shown, where the frame rate
    /// doesn't matter.</summary>
    public static bool IsSyncLoading => LoadingController.isLoadingStatus();

    static UnitAsyncLoader Wake()
    {
        if (!xxxt.Alive())
        {
            var loader = new SceneObject("loader");
            loader.AddComponent<DontDestroyObject>();
            xxxt = loader.AddComponent<UnitAsyncLoader>();
        }
        xxxt.Enabled = true;
        return xxxt;
    }

    public static void AddJob2(IEnumerator job) => Wake().jobs.Enqueue(job);

    /// <summary>Sets the action to run once when all loading jobs are done. Replaces a previous action that hasn't run
    /// yet.</summary>
    public static void SetLoadingDone(Action? action) => Wake().onDone = action;

    protected override void OnUpdate()
    {
        var start = Stopwatch.GetTimestamp();
        jjj.RemoveAll(static handle => handle.isDone);
        for (var turns = jobs.Count; turns > 0 && jobs.TryDequeue(out var job); turns--)
        {
            if (Step(job))
                jobs.Enqueue(job);
            else
                (job as IDisposable)?.Dispose();
            if (Stopwatch.GetElapsedTime(start) > FrameBudget)
                break;
        }
        if (jobs.Count > 0 || jjj.Count > 0)
            return;
        Enabled = false;
        var done = onDone;
        onDone = null;
        done?.Invoke();
    }

    // Advances a loading job by one step. Returns false if the job has ended or thrown an exception, so that the other
    // jobs continue.
    static bool Step(IEnumerator job)
    {
        try
        {
            return job.MoveNext();
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return false;
        }
    }

    protected override void OnDestroyed() => jjj.Clear();

    public static AssetAsync<T> LoadAsync<T>(string bundleName, string assetName) where T : class
    {
        var handle = new AssetAsync<T>();
        AddJob2(LLoad(bundleName, assetName, handle));
        return handle;
    }

    // Loads an asset. Marks the handle as done even after a failure, because the field waits for all handles.
    static IEnumerator LLoad<T>(string bundleName, string assetName, AssetAsnycT<T> o) where T : class
    {
        try
        {
            if (IsSyncLoading)
            {
                o.asset = VLAssetManager.Load<T>(bundleName, assetName);
                yield break;
            }
            var request = VLAssetManager.LoadAsync<T>(bundleName, assetName);
            if (request is { isDone: true, asset: null })
                Log.Error($"LLoad Failed {bundleName} {assetName}");
            var start = Clock.RealTime;
            while (!request.isDone && Clock.RealTime - start <= MAX_WAIT_LOAD_ASSET_ASYNC_SEC)
                yield return null;
            if (!request.isDone)
                Log.Info($"LLoad Load @ {bundleName} {assetName}");
            o.asset = request.isDone ? request.asset : VLAssetManager.Load<T>(bundleName, assetName);
        }
        finally
        {
            o.isDone = true;
        }
    }
}
