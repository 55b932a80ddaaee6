namespace Larkfield;

/// <summary>The threads that load the static data. `Done` stops them after the jobs that were added before it. Jobs
/// must catch their exceptions, or their thread ends.</summary>
public sealed class LoadThreadPool
{
    readonly Queue<Action?> q = new();   // The waiting jobs. A null stops all threads.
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
                // Several new jobs may cause only one signal, so look for jobs every 100 ms anyway.
                evt.WaitOne(100);
            else if (job != null)
                job();
            else
                break;
        }
        DataProvider.EndLoading();
        Done();
    }
}
