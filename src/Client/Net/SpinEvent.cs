namespace Larkfield;

/// <summary>An auto-reset event for threads that pass work to each other every few microseconds. A waiter spins for a
/// short while before it sleeps, and setting is cheap while nobody sleeps.</summary>
sealed class SpinEvent(bool isSet = false)
{
    const int Looks = 40;

    readonly AutoResetEvent wake = new(false);
    int set = isSet ? 1 : 0;
    int sleeping;

    public void Set()
    {
        Interlocked.Exchange(ref set, 1);
        if (Volatile.Read(ref sleeping) != 0)
            wake.Set();
    }

    /// <summary>Waits for the event. Returns false after the time-out. Only one thread may wait.</summary>
    public bool Wait(int milliseconds = Timeout.Infinite)
    {
        var spin = new SpinWait();
        for (var look = 0; look < Looks; look++)
        {
            if (Take())
                return true;
            spin.SpinOnce(sleep1Threshold: -1);
        }
        Interlocked.Exchange(ref sleeping, 1);   // before the last look, or a Set between the two is missed
        if (!Take())
        {
            wake.WaitOne(milliseconds);
            Volatile.Write(ref sleeping, 0);
            return Take();
        }
        Volatile.Write(ref sleeping, 0);
        return true;
    }

    bool Take() => Volatile.Read(ref set) != 0 && Interlocked.Exchange(ref set, 0) != 0;
}
