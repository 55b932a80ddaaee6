namespace Larkfield;

/// <summary>The workers of one load of the static data. Done() ends them once the jobs before it were taken.
/// A job must catch what it throws, or its worker ends.</summary>
public sealed class LoadThreadPool
{
    readonly Queue<Action?> q = new();   // null is the stop marker, which passes from thread to thread
    readonly AutoResetEvent evt = new(false);

    public LoadThreadPool(int maxThread)
    {
        for (var i = 0; i < Math.Max(maxThread, 2); i++)
            NetCommon.StartThread("Load", Work);
    }

    public void AddJob(Action? f)
    {
        lock (q)
            q.Enqueue(f);
        evt.Set();
    }

    public void Done() => AddJob(null);

    void Work()
    {
        while (true)
        {
            Action? job;
            bool found;
            lock (q)
                found = q.TryDequeue(out job);
            if (!found)
                evt.WaitOne(100);   // several jobs may have come with one signal
            else if (job != null)
                job();
            else
                break;
        }
        DataProvider.EndLoading();
        Done();
    }
}
