/*
 * Requests get their connections here: the outer pool picks the server's own pool by host and
 * port, which hands out an idle connection or opens a new one. The handle it returns is a buffered
 * stream over the socket and belongs to the caller, who ends by either disposing it or giving it
 * back with `SetReuse`. Each queue of idle connections has its own lock, and the cache of resolved
 * host names is shared by all servers.
 */
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>Keeps open connections to HTTP servers for reuse.</summary>
[UnusedHere]
public sealed class HttpConnectionPool
{
    readonly Dictionary<string, HttpDomainConnectionPool> pool = [];

    public HttpNetworkHandle Get(Uri uri)
    {
        HttpDomainConnectionPool? server;
        lock (pool)
        {
            // The port is part of the key, so ports 80 and 443 of one host have separate pools.
            var key = $"{uri.Host}:{uri.Port}";
            if (!pool.TryGetValue(key, out server))
                pool[key] = server = new();
        }
        // outside the lock, because connecting may take long and would block requests to other servers
        return server.Get(uri);
    }

    /// <summary>Closes all connections. Don't call this while another thread may call `Get`.</summary>
    public void Clear()
    {
        foreach (var server in pool.Values)
            server.Clear();
        pool.Clear();
    }

    /// <summary>The idle connections to one server.</summary>
    public sealed class HttpDomainConnectionPool
    {
        const int Attempts = 6, AttemptMilliseconds = 5000;

        static readonly Regex regex = new(@"^(\d{1,2}|1\d\d|2[0-4]\d|25[0-5])(\.(\d{1,2}|1\d\d|2[0-4]\d|25[0-5])){3}$");
        static readonly Dictionary<string, IPHostEntry> cachedDNS = [];

        readonly Queue<HttpNetworkHandle> handles = new();

        public HttpNetworkHandle Get(Uri uri)
        {
            lock (handles)
                while (handles.TryDequeue(out var idle))
                {
                    // Idle connections are tested only here, oldest first; one that fails is
                    // closed and the next is tried.
                    if (idle.CanWrite)
                        return idle;
                    idle.Dispose();
                }
            return GetNetworkStream(uri);
        }

        /// <summary>
        /// The caller must have read the whole response and must not touch the handle afterwards,
        /// because another thread may take it at once. Its state isn't checked until `Get` takes it
        /// out.
        /// </summary>
        public void Free(HttpNetworkHandle h)
        {
            lock (handles)
                handles.Enqueue(h);
        }

        /// <summary>
        /// Closes only what is in the queue. A connection that is in use isn't there and stays open
        /// until its holder disposes it.
        /// </summary>
        public void Clear()
        {
            lock (handles)
                while (handles.TryDequeue(out var idle))
                    idle.Dispose();
        }

        /// <summary>
        /// Opens a new connection without looking at the idle ones. It blocks the caller for up to
        /// 6 × 5 = 30 seconds if no attempt is answered.
        /// </summary>
        public HttpNetworkHandle GetNetworkStream(Uri uri)
        {
            for (var attempt = 1; ; attempt++)
            {
                var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
                // Declared inside the loop, so that a thread left over from an earlier attempt
                // writes to its own variable and not to that of the current one.
                Exception? error = null;
                // `Connect` has no time limit of its own, so it runs on a thread that can be
                // waited for. Resolving the name counts towards the same limit.
                var connecting = NetCommon.StartThread("HttpConnection", () =>
                {
                    try
                    {
                        socket.Connect(Addresses(uri.Host), uri.Port);
                    }
                    catch (Exception e)
                    {
                        Log.Error($"{uri.Host}:{uri.Port}: {e.Message}");
                        error = e;
                    }
                });
                var inTime = connecting.Join(AttemptMilliseconds);
                if (inTime && error == null)
                    return new(this, socket);
                // After a timeout this also makes the pending `Connect` fail, which lets its
                // thread end. A disposed socket can't be used again, so each attempt creates one.
                socket.Dispose();
                if (attempt == Attempts)
                    throw inTime ? error! : new TimeoutException($"{uri.Host}:{uri.Port} doesn't answer.");
            }
        }

        static IPAddress[] Addresses(string host)
        {
            if (regex.IsMatch(host))
                return [IPAddress.Parse(host)];
            lock (cachedDNS)
            {
                // A failed lookup throws before anything is stored, so the next attempt asks
                // again. A successful one is kept as long as the process runs.
                if (!cachedDNS.TryGetValue(host, out var entry))
                    cachedDNS[host] = entry = Dns.GetHostEntry(host);
                return entry.AddressList;
            }
        }
    }
}

/// <summary>One connection to an HTTP server.</summary>
[UnusedHere]
public sealed class HttpNetworkHandle : Stream
{
    readonly HttpConnectionPool.HttpDomainConnectionPool domainPool;
    readonly NetworkStream networkStream;
    readonly BufferedStream bufferedStream;

    public HttpNetworkHandle(HttpConnectionPool.HttpDomainConnectionPool domainPool, Socket socket)
    {
        this.domainPool = domainPool;
        networkStream = new(socket, ownsSocket: true);
        bufferedStream = new(networkStream);
    }

    public long lastActivieTime { get; private set; } = DateTime.UtcNow.Ticks;
    /// <summary>
    /// Counts over the whole life of the connection and isn't reset on reuse. For one response take
    /// the difference: 300 before and 800 after mean 500 bytes.
    /// </summary>
    public int readBytes { get; private set; }

    /// <summary>Returns the connection to the pool, so that the next request can use it.</summary>
    public void SetReuse() => domainPool.Free(this);

    public override int Read(byte[] buffer, int offset, int count)
    {
        lastActivieTime = DateTime.UtcNow.Ticks;
        var n = bufferedStream.Read(buffer, offset, count);
        readBytes += n;
        return n;
    }

    /// <summary>
    /// Earlier response bytes must have been read completely: `BufferedStream` can't drop unread
    /// ones on a stream without seeking and throws `NotSupportedException`.
    /// </summary>
    public override void Write(byte[] buffer, int offset, int count)
    {
        lastActivieTime = DateTime.UtcNow.Ticks;
        bufferedStream.Write(buffer, offset, count);
    }

    public override bool CanRead => bufferedStream.CanRead;
    public override bool CanSeek => bufferedStream.CanSeek;
    /// <summary>
    /// `Get` judges idle connections by this. `Connected` gives the state as of the socket's last
    /// operation and doesn't probe the server.
    /// </summary>
    public override bool CanWrite => networkStream.CanWrite && networkStream.Socket.Connected;
    public override long Length => bufferedStream.Length;
    public override long Position { get => bufferedStream.Position; set => bufferedStream.Position = value; }
    /// <summary>
    /// Timeouts go to the network stream directly, because `BufferedStream` doesn't support them.
    /// </summary>
    public override int ReadTimeout { get => networkStream.ReadTimeout; set => networkStream.ReadTimeout = value; }
    public override int WriteTimeout { get => networkStream.WriteTimeout; set => networkStream.WriteTimeout = value; }
    public override void Flush() => bufferedStream.Flush();
    public override long Seek(long offset, SeekOrigin origin) => bufferedStream.Seek(offset, origin);
    public override void SetLength(long value) => bufferedStream.SetLength(value);

    protected override void Dispose(bool disposing)
    {
        if (disposing)
            networkStream.Dispose();   // without flushing the buffer, since the connection is being closed
        base.Dispose(disposing);
    }
}
