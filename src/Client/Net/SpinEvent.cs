namespace Larkfield;

/// <summary>An auto-reset event for threads that hand each other work every few microseconds: the waiter
/// looks a short while before it sleeps, and setting costs next to nothing while nobody sleeps.</summary>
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

    /// <summary>False when the time is over. One waiter at a time.</summary>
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
