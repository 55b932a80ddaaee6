using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

namespace Larkfield;

/// <summary>
/// The one game socket: connects it, opens virtual connections on it, and keeps what was sent until the server has it,
/// so that a link that drops can be taken up again without losing a byte in either direction.
///
/// `Init` and `Connect` wait for the network: not for the main thread. All else returns at once. Locks are taken in
/// this order: `lockObj`, `bufferWriteLock`, the link's `writeLock`; `threadLock` alone or before `writeLock`.
/// </summary>
public sealed partial class SocketManager
{
    public const int MAX_TRY_CONNECT_COUNT = 3;

    // The transport's time-outs. Tests shorten them.
    public static int CONNECT_TIMEOUT_MILLISEC = 10_000;
    public static int NETWORK_THREAD_SLEEP_MILLISEC = 1_000;
    public static int THREAD_JOIN_TIMEOUT_MILLISEC = 2_000;
    public static int PONG_TIMEOUT_MILLISEC = 30_000;
    public static double DEFAULT_PING_MIN_WAIT_SEC = 5;

    const int LastWordsMilliseconds = 100, BufferSize = 256 * 1024;

    static byte[] key = new byte[16];

    readonly object threadLock = new();
    string server = "";
    int port;
    EndPoint? endPoint;
    Socket? socket;
    volatile VirtualTCPThread2? th;
    Thread? threadSender, threadReceiver, threadReconnector;
    volatile bool isClosed;

    // --- The session key

    public static void SetKey() => key = RandomNumberGenerator.GetBytes(16);

    public static byte[] GetKey() => key;

    /// <summary>The session key, encrypted so that only the world can read it, behind a byte 0.</summary>
    public static byte[] getEncKey()
    {
        using var rsa = Cert.PublicKey();
        return [0, .. rsa.Encrypt(key, RSAEncryptionPadding.Pkcs1)];
    }

    // --- The socket

    /// <summary>Resolves the server's address. Returns true when that ended in time, whatever it found: `Connect`
    /// tells.</summary>
    public bool Init(string server, int port, bool isReconnect)
    {
        this.server = server;
        this.port = port;
        connectFailedCode = null;
        if (!isReconnect)
        {
            SetKey();
            TCPPacket.Init();   // the server scrambles each new session with a key of its own
        }
        socketClose();
        endPoint = null;
        var resolving = Resolve(server, port);
        var inTime = Task.WaitAny([resolving], CONNECT_TIMEOUT_MILLISEC) == 0;
        Log.Info($"Init.success:{inTime}");
        if (resolving.IsFaulted)
            Log.Error($"The address of {server} can't be found: {resolving.Exception.InnerException?.Message}");
        if (resolving.IsCompletedSuccessfully && resolving.Result is { } found)
        {
            endPoint = found;
            socket = NewSocket(endPoint);
        }
        return inTime;
    }

    // Finds the address for a server's name. The name comes from the info server, so one that can't be a name fails the
    // task like one that isn't found.
    static async Task<IPEndPoint?> Resolve(string server, int port)
        => await Dns.GetHostAddressesAsync(server).ConfigureAwait(false) is [var first, ..] ? new(first, port) : null;

    // Makes a socket with small buffers: pings wait behind all data in them, and the system would let them grow to tens
    // of megabytes.
    static Socket NewSocket(EndPoint to) => new(to.AddressFamily, SocketType.Stream, ProtocolType.Tcp)
    {
        NoDelay = true, SendBufferSize = BufferSize, ReceiveBufferSize = BufferSize,
    };

    public bool Connect()
    {
        Log.Info($"[SocketManager.Connect] socket is null? {socket == null}");
        if (socket == null || endPoint == null)
            return false;
        for (var attempt = 1; attempt <= MAX_TRY_CONNECT_COUNT; attempt++)
        {
            if (attempt > 1)
                Thread.Sleep(NETWORK_THREAD_SLEEP_MILLISEC);
            if (isClosed)
                break;
            if (TryConnect(endPoint))
                return true;
        }
        socketClose();
        return false;
    }

    // Tries to connect with a new socket: one that failed, or is still trying, can't be used again.
    bool TryConnect(EndPoint to)
    {
        var trying = NewSocket(to);
        Interlocked.Exchange(ref socket, trying)?.Dispose();
        try
        {
            Log.Info($"Socket try connect to {to}");
            // Not ConnectAsync: after it the socket only pretends to block, and allocates for each packet that is
            // waited for.
            var inTime = Task.Run(() => trying.Connect(to)).Wait(CONNECT_TIMEOUT_MILLISEC);
            Log.Info($"BeginConnect.success:{inTime}");
            if (!inTime)
                return false;
            Log.Info($"Socket connected to {trying.RemoteEndPoint}");
            Log.Info($"socket.Connected:{trying.Connected}");
            return trying.Connected && !isClosed;
        }
        catch (Exception e)
        {
            Log.Error(e.GetBaseException().Message);
            return false;
        }
    }

    public Socket? GetSocket() => socket;

    public bool isConnected() => socket is { Connected: true };

    /// <summary>Whether a new virtual connection can be opened: the socket is connected now, or the session will be
    /// taken up again and its link then carries the request.</summary>
    internal bool CanOpen(bool isSession)
    {
        if (isSession && !Guard.Run(() => getEncKey()))
            return false;
        return isConnected() || connectFailedCode == null && (isSetCookie() || Connect());
    }

    /// <summary>Ends everything for good: the manager isn't used afterwards.</summary>
    public void Close()
    {
        isClosed = true;
        lock (bufferWriteLock)
            bufferWrites.Clear();
        socketClose();
        ReconnectFailed();
    }

    public void socketClose() => Interlocked.Exchange(ref socket, null)?.Dispose();

    // --- The threads of the link

    // Sends the first frame of a link on new threads; on a link that runs, the frame waits its turn.
    bool runThread(byte[] frame)
    {
        lock (threadLock)
        {
            if (th is { } running)
                return running.Send(new(frame), isForce: false);
            if (socket is not { } connected || isClosed)
                return false;
            IsProcessingReconnect = isConnectingAgain = false;   // from here on a loss is one of the new link
            var link = th = new(this, connected, read);
            threadReceiver = NetCommon.StartThread("VirtualTCPReceiver", link.WorkReceiver);
            threadSender = NetCommon.StartThread("VirtualTCPSender", link.WorkSender);
            return link.Send(new(frame), isForce: true);
        }
    }

    public void StopThread()
    {
        Log.Info("[StopThread]");
        lock (threadLock)
        {
            th?.Stop();
            th = null;
            threadSender?.Join(LastWordsMilliseconds);   // a FIN may just have been queued
            socketClose();                               // now neither thread can wait for the network any longer
            if (threadSender?.Join(THREAD_JOIN_TIMEOUT_MILLISEC) is { } ended)
                Log.Info($"threadSender Terminated... {!ended}");
            threadSender = null;
            if (threadReceiver != null)
                // The receiver may still run, because a slow reader can hold it up: `reconnect` waits for it.
                Log.Info($"threadReceiver Terminated... {threadReceiver.IsAlive}");
            if (threadReconnector != null)
                Log.Info($"threadReconnector Terminated... {threadReconnector.IsAlive}");
        }
    }

    // --- Ping times

    DateTime sendPingTime, receivedPongTime;
    volatile int pingPongMs;

    public void SetSendPingDateTime(DateTime time) => sendPingTime = time;

    public void Pong()
    {
        th?.Pong();
        receivedPongTime = DateTime.Now;
        pingPongMs = (int)Math.Min(int.MaxValue, (DateTime.UtcNow - sendPingTime.ToUniversalTime()).TotalMilliseconds);
    }

    public int GetLatestPingPongMs() => pingPongMs;

    public void SetLatestPingPongMs(int milliseconds) => pingPongMs = milliseconds;

    public void InitLatestReceivedPongDateTime() => receivedPongTime = DateTime.MinValue;

    public DateTime GetLatestReceivedPongDateTime() => receivedPongTime;

    public static void PrintByteArray(byte[] bytes)
        => Log.Info("new byte[] { " + string.Concat(bytes.Select(b => b + " ")) + "}");
}
