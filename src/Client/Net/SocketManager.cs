using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

namespace Larkfield;

/// <summary>Manages the single game socket. It connects the socket, opens virtual connections on it, and stores sent
/// data until the server acknowledges it. A lost link can therefore be resumed without losing data in either direction.
///
/// `Init` and `Connect` block on the network, so don't call them on the main thread. All other methods return at once.
/// Lock order: `lockObj`, `bufferWriteLock`, the link's `writeLock`. `threadLock` is taken alone or before `writeLock`.
///</summary>
public sealed partial class SocketManager
{
    public const int MAX_TRY_CONNECT_COUNT = 3;

    // The transport's time-outs. Tests shorten them.
    public static int CONNECT_TIMEOUT_MILLISEC = 10_000;
    public static int NETWORK_THREAD_SLEEP_MILLISEC = 1_000;
    public static int THREAD_JOIN_TIMEOUT_MILLISEC = 2_000;
    public static int PONG_TIMEOUT_MILLISEC = 30_000;
    public static double DEFAULT_PING_MIN_WAIT_SEC = 5;

    const int LastWordsMilliseconds = 1_000, BufferSize = 256 * 1024;

    static byte[] key = new byte[16];

    readonly object threadLock = new();
    string server = "";
    int port;
    IPEndPoint[] endPoints = [];
    Socket? socket;
    volatile VirtualTCPThread2? th;
    Thread? threadSender, threadReceiver, threadReconnector;
    volatile bool isClosed;

    // --- The key that encrypts calls to the server and their replies

    public static void SetKey() => key = RandomNumberGenerator.GetBytes(16);

    public static byte[] GetKey() => key;

    /// <summary>Returns the session key in the form that the server expects: a 0 byte, then the key encrypted with the
    /// server's public key.</summary>
    public static byte[] getEncKey()
    {
        using var rsa = Cert.PublicKey();
        return [0, .. rsa.Encrypt(key, RSAEncryptionPadding.Pkcs1)];
    }

    // --- The socket

    /// <summary>Resolves the server's address. Returns true if that finished in time, even if no address was found.
    /// `Connect` reports that failure.</summary>
    public bool Init(string server, int port, bool isReconnect)
    {
        this.server = server;
        this.port = port;
        connectFailedCode = null;
        if (!isReconnect)
        {
            SetKey();
            TCPPacket.Init();   // Forget the encryption key of the last session, because the server creates a new one.
        }
        socketClose();
        endPoints = [];
        var resolving = Resolve(server, port);
        var inTime = Task.WaitAny([resolving], CONNECT_TIMEOUT_MILLISEC) == 0;
        Log.Info($"Init.success:{inTime}");
        if (resolving.IsFaulted)
            Log.Error($"The address of {server} can't be found: {resolving.Exception.InnerException?.Message}");
        if (resolving.IsCompletedSuccessfully && resolving.Result is [var first, ..] found)
        {
            endPoints = found;
            socket = NewSocket(first);
        }
        return inTime;
    }

    // Resolves a host name. Returns all its addresses, because the server may listen on only one of them. Async, so that
    // an invalid name from the info server fails the task, just like an unknown one, instead of throwing here.
    static async Task<IPEndPoint[]> Resolve(string server, int port)
        => [.. (await Dns.GetHostAddressesAsync(server).ConfigureAwait(false)).Select(address => new IPEndPoint(address, port))];

    // Creates a socket with small buffers. Pings wait behind all buffered data, and the system would let the buffers
    // grow to tens of megabytes.
    static Socket NewSocket(EndPoint to) => new(to.AddressFamily, SocketType.Stream, ProtocolType.Tcp)
    {
        NoDelay = true, SendBufferSize = BufferSize, ReceiveBufferSize = BufferSize,
    };

    public bool Connect()
    {
        Log.Info($"[SocketManager.Connect] socket is null? {socket == null}");
        if (socket == null)
            return false;
        for (var attempt = 1; attempt <= MAX_TRY_CONNECT_COUNT; attempt++)
        {
            if (attempt > 1)
                Thread.Sleep(NETWORK_THREAD_SLEEP_MILLISEC);
            if (isClosed)
                break;
            if (TryConnect())
                return true;
        }
        socketClose();
        return false;
    }

    // Connects to the first of the server's addresses that answers.
    bool TryConnect()
    {
        using var limit = new CancellationTokenSource(CONNECT_TIMEOUT_MILLISEC);
        try
        {
            Log.Info($"Socket try connect to {string.Join<EndPoint>(", ", endPoints)}");
            var connected = ServerConnection.Open(endPoints, NewSocket, limit.Token).GetAwaiter().GetResult();
            Log.Info("BeginConnect.success:True");
            Log.Info($"Socket connected to {connected.RemoteEndPoint}");
            Interlocked.Exchange(ref socket, connected)?.Dispose();
            if (isClosed)
                socketClose();   // The player has left meanwhile.
            Log.Info($"socket.Connected:{isConnected()}");
            return isConnected();
        }
        catch (Exception) when (limit.IsCancellationRequested)
        {
            Log.Info("BeginConnect.success:False");
            return false;
        }
        catch (Exception e)
        {
            Log.Error(e.GetBaseException().Message);
            return false;
        }
    }

    public Socket? GetSocket() => socket;

    public bool isConnected() => socket is { Connected: true };

    /// <summary>Returns whether a virtual connection can be opened on the game's socket. Connects the socket first, if
    /// necessary.</summary>
    internal bool CanOpen(bool isSession)
    {
        if (isSession && !Guard.Run(() => getEncKey()))
            return false;
        return isConnected() || connectFailedCode == null && (isSetCookie() || Connect());
    }

    /// <summary>Closes all connections permanently. Don't use the manager afterwards.</summary>
    public void Close()
    {
        isClosed = true;
        lock (bufferWriteLock)
            bufferWrites.Clear();
        socketClose();
        ReconnectFailed();
    }

    public void socketClose() => Interlocked.Exchange(ref socket, null)?.Dispose();

    // --- The link's threads

    // Sends `frame`, an encoded packet. If there is no running link, first starts one with its threads.
    bool runThread(byte[] frame)
    {
        lock (threadLock)
        {
            if (th is { } running)
                return running.Send(new(frame), isForce: false);
            if (socket is not { } connected || isClosed)
                return false;
            // The new link is in use from now on. If it is lost, the client must reconnect again.
            IsProcessingReconnect = isConnectingAgain = false;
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
            // Give the sender time for a last message, which tells the server that a connection has ended. Without it, others
            // would see the player as away for minutes.
            threadSender?.Join(LastWordsMilliseconds);
            socketClose();   // Closing the socket unblocks both threads if they wait for the network.
            if (threadSender?.Join(THREAD_JOIN_TIMEOUT_MILLISEC) is { } ended)
                Log.Info($"threadSender Terminated... {!ended}");
            threadSender = null;
            if (threadReceiver != null)
                // This thread may still be running. `reconnect` waits for its end.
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
