namespace Larkfield;

/// What opening a virtual connection can come to.
public static class ConnectErrCode
{
    public const int CONNECTED = 0;
    public const int RECONNECTED = 2222;
    public const int NOT_CONNECTED = 9999;
}

/// Makes virtual connections and numbers them.
public static class NetCommon
{
    /// One more than the highest id: an id travels as one byte.
    public const uint ConnectIdCount = 255;

    static uint connectId;

    /// The connection runs over the hub's current socket, whatever the address.
    public static IVirtualTCP VirtualTCP(string server, int port) => new VirtualTCP3();

    /// 1, 2, … 254, 0, 1, …: the caller skips those in use.
    public static uint GetConnectId()
    {
        uint last, next;
        do
        {
            last = Volatile.Read(ref connectId);
            next = (last + 1) % ConnectIdCount;
        }
        while (Interlocked.CompareExchange(ref connectId, next, last) != last);
        return next;
    }

    /// A thread that never keeps the process alive after its window has closed.
    internal static Thread StartThread(string name, Action work)
    {
        var thread = new Thread(() => Guard.Run(work)) { IsBackground = true, Name = name };
        thread.Start();
        return thread;
    }
}

/// Settings of a server, as content may name them. It has none yet.
public class ServerSettingScript : EngineObject;

/// Bytes to be written.
public class WriteInfo
{
    public byte[]? data;
    public int size;
}
