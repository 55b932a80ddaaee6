namespace Larkfield;

/// <summary>Results of opening a virtual connection.</summary>
public static class ConnectErrCode
{
    public const int CONNECTED = 0;
    public const int RECONNECTED = 2222;
    public const int NOT_CONNECTED = 9999;
}

/// <summary>Makes virtual connections and numbers them.</summary>
public static class NetCommon
{
    /// <summary>The number of ids that a session has for virtual connections: an id travels as one byte, and 255 isn't
    /// used.</summary>
    public const uint ConnectIdCount = 255;

    static uint connectId;

    /// <summary>Makes a virtual connection. It runs over the hub's current socket, whatever the address.</summary>
    public static IVirtualTCP VirtualTCP(string server, int port) => new VirtualTCP3();

    /// <summary>The next id for a virtual connection: 1, 2, … 254, 0, 1, …; the caller skips those in use.</summary>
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

    /// <summary>A thread that never keeps the process alive after its window has closed.</summary>
    internal static Thread StartThread(string name, Action work)
    {
        var thread = new Thread(() => Guard.Run(work)) { IsBackground = true, Name = name };
        thread.Start();
        return thread;
    }
}

/// <summary>Settings of a server, as content may name them. It has none yet.</summary>
public class ServerSettingScript : EngineObject;

/// <summary>Bytes to be written.</summary>
public class WriteInfo
{
    public byte[]? data;
    public int size;
}
