namespace Larkfield;

/// <summary>An auto-reset event for threads that exchange work every few microseconds. A waiting thread spins briefly
/// before it blocks, and `Set` is cheap while no thread is blocked.</summary>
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

    /// <summary>Waits for the event. Returns false on time-out. Only one thread may wait at a time.</summary>
    public bool Wait(int milliseconds = Timeout.Infinite)
    {
        var spin = new SpinWait();
        for (var look = 0; look < Looks; look++)
        {
            if (Take())
                return true;
            spin.SpinOnce(sleep1Threshold: -1);
        }
        // Set the flag before the last check. Otherwise, a `Set` between the two wouldn't wake this thread.
        Interlocked.Exchange(ref sleeping, 1);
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
