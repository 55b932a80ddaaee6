namespace Larkfield;

/// <summary>The results of opening a virtual connection, that is, one of the connections that share the game's
/// socket.</summary>
public static class ConnectErrCode
{
    public const int CONNECTED = 0;
    public const int RECONNECTED = 2222;
    public const int NOT_CONNECTED = 9999;
}

/// <summary>Creates virtual connections and assigns their ids.</summary>
public static class NetCommon
{
    /// <summary>The number of ids for the virtual connections of a session. An id is sent as one byte, and 255 isn't
    /// used.</summary>
    public const uint ConnectIdCount = 255;

    static uint connectId;

    /// <summary>Creates a virtual connection. It always uses the current socket of `SocketManager`, whatever address is
    /// given.</summary>
    public static IVirtualTCP VirtualTCP(string server, int port) => new VirtualTCP3();

    /// <summary>Returns the next id for a virtual connection: 1, 2, … 254, 0, 1, … The caller must skip ids that are in
    /// use.</summary>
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

    /// <summary>Starts a background thread, which doesn't keep the process alive after the window has closed.</summary>
    internal static Thread StartThread(string name, Action work)
    {
        var thread = new Thread(() => Guard.Run(work)) { IsBackground = true, Name = name };
        thread.Start();
        return thread;
    }
}

/// <summary>A type for server settings that content files may refer to. It has no settings yet.</summary>
[UnusedHere]
public class ServerSettingScript : EngineObject;

/// <summary>Bytes that are to be written. Currently unused.</summary>
[UnusedHere]
public class WriteInfo
{
    public byte[]? data;
    public int size;
}
