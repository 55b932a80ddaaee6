using vq;

namespace Larkfield;

/// <summary>The connection to one battle server. Unless noted otherwise, use its members on the main thread
/// only.</summary>
public sealed class KBattleNetConnect
{
    public const long DefaultMaxDelay = 200_000;

    /// <summary>Received messages are held back so that they follow each other at the same intervals as on the server.
    /// This is the longest delay in microseconds.</summary>
    public static long MAX_DELAY = DefaultMaxDelay;

    // Messages that are sent often. Each object is reused for every send, to avoid allocations.
    public static readonly CMsgSetTarget s_msgSetTarget = new();
    public static readonly CMsgSetTrackTarget s_msgSetTrackedTarget = new();
    public static readonly CMsgTrackTo s_msgTrackTo = new();
    public static readonly CMsgTrackToSmooth s_msgTrackToSmooth = new();
    public static readonly CMsgWalkTo s_msgWalkTo = new();

    static readonly MemoryStream msBuffer = new();
    static readonly BinaryWriter bufferWriter = new(msBuffer);

    /// <summary>While true, received messages are held back, for example while a level loads.</summary>
    public bool holdNetwork;

    /// <summary>The virtual connection; null before Connect and after Close.</summary>
    public IVirtualTCP? tcp;

    // The messages that belong to one time step of the server.
    sealed class PacketsInTime
    {
        public long serverTick;
        public readonly Queue<object?> packets = new();
    }

    readonly Queue<object?> qq = new();   // shared with the reader thread; lock it before use
    readonly Queue<object?> pendings = new();
    readonly Queue<PacketsInTime> n_packets = new(), recycle = new();
    readonly BattleStreamReader reader;
    PacketsInTime n_lastTimePacket = new();
    long n_serverTick, n_lastServerTick, n_lastClientTick = Now;   // microseconds
    bool oldestIsReleased;

    public KBattleNetConnect()
    {
        reader = new(Receive);
        n_packets.Enqueue(n_lastTimePacket);
    }

    // The number of bytes sent and decoded. Tests compare them with the server's counts to see whether a message is
    // still in transit.
    internal long BytesSent { get; private set; }
    internal long BytesDecoded => reader.BytesDecoded;

    /// <summary>The connection that was opened last and is still open.</summary>
    internal static KBattleNetConnect? Newest { get; private set; }

    static long Now => (long)Math.Round(Clock.RealTime * 1e6);

    [ResetAt(Moment.Exit)]
    static void Forget() => (MAX_DELAY, Newest) = (DefaultMaxDelay, null);

    /// <summary>A hook for tests, called with each message that is sent.</summary>
    internal static Action<IPacketEncoder>? OnSent;

    [ResetAt(Moment.Exit)]
    static void ForgetListener() => OnSent = null;

    /// <summary>If set, all battles use this instead of a real connection. Only for tests.</summary>
    internal static IVirtualTCP? TestLink;

    [ResetAt(Moment.Exit)]
    static void ForgetTestLink() => TestLink = null;

    public void Connect(uint serverId) => Connect(TestLink ?? NetCommon.VirtualTCP("", 0), serverId);

    internal void Connect(IVirtualTCP connection, uint serverId)
    {
        Newest = this;
        tcp = connection;
        tcp.ConnectAsync2(serverId, false, OnConnected);
    }

    void OnConnected(int e, string? ec, VLPipeStream? str)
    {
        if (e != ConnectErrCode.CONNECTED || str == null)
        {
            Log.Error(e.ToString());
            // Don't call `Disconnect`. This connection has no id yet, so another connection would be closed.
            tcp = null;
            // `MainDataManager` is disabled once it has told the player about a lost connection. Don't tell him twice.
            if (MainDataManager.instance.OrNull() is { Enabled: true } hub)
                hub.DisconnectPopup(ec);
            return;
        }
        Log.Info("Connected");
        Send(new CConnAuth());
        NetCommon.StartThread("Battle reader", () => reader.Run(str));
    }

    public void Send(IPacketEncoder e)
    {
        if (tcp == null)
            return;
        msBuffer.SetLength(0);
        e.EncodePacket(bufferWriter);
        tcp.Write2(msBuffer.GetBuffer(), 0, (int)msBuffer.Length);
        tcp.Flush();
        BytesSent += msBuffer.Length;
        OnSent?.Invoke(e);
    }

    public void Close()
    {
        tcp?.Disconnect();
        tcp = null;
        if (Newest == this)
            Newest = null;
    }

    /// <summary>Releases the received messages whose time has come, so that `GetMessage` returns them. Called once per
    /// frame.</summary>
    public void UpdateClientTick()
    {
        while (TryTakeReceived(out var message))
            if (message is VMsgTimeElapsed mark)
                OpenBucket(mark.Elapsed);
            else
                n_lastTimePacket.packets.Enqueue(message);
        ReleaseDueBuckets();
    }

    /// <summary>Returns the next message that is due, or null. Also null for a message with an unknown code.</summary>
    public object? GetMessage() => !holdNetwork && pendings.TryDequeue(out var message) ? message : null;

    /// <summary>Queues a decoded message for the main thread. Any thread may call.</summary>
    internal void Receive(object? message)
    {
        lock (qq) qq.Enqueue(message);
    }

    bool TryTakeReceived(out object? message)
    {
        lock (qq) return qq.TryDequeue(out message);
    }

    void OpenBucket(int elapsedMilliseconds)
    {
        n_serverTick += elapsedMilliseconds * 1000L;
        n_lastTimePacket = recycle.TryDequeue(out var used) ? used : new();
        n_lastTimePacket.serverTick = n_serverTick;
        n_packets.Enqueue(n_lastTimePacket);
    }

    // Passes received messages on at the pace at which the server has sent them.
    void ReleaseDueBuckets()
    {
        while (true)
        {
            var bucket = n_packets.Peek();
            if (!oldestIsReleased)
            {
                var isLate = n_serverTick - bucket.serverTick >= MAX_DELAY;
                if (!isLate && Now - n_lastClientTick < bucket.serverTick - n_lastServerTick)
                    return;
                n_lastClientTick = Now;
                n_lastServerTick = bucket.serverTick;
                oldestIsReleased = true;
            }
            while (bucket.packets.TryDequeue(out var message))
                pendings.Enqueue(message);
            if (bucket == n_lastTimePacket)
                return;
            recycle.Enqueue(n_packets.Dequeue());
            oldestIsReleased = false;
        }
    }
}
