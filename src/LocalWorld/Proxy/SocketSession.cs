using System.Security.Cryptography;
using System.Threading.Channels;

namespace Larkfield.LocalWorld;

/// <summary>A client's session on the proxy. It outlives its link: the client comes back with the cookie, each side
/// says how many bytes of DATA frames it has received, and the other sends the rest again.</summary>
public sealed class SocketSession
{
    readonly record struct Arrival(VirtualConnection Connection, byte[]? Bytes);

    // Limits in bytes. `Overhead` is added for each piece: an array and its entry in a queue take memory, too.
    const int MostBacklog = 1 << 20, MostUnacknowledged = 16 << 20, HeldFrom = 12 << 20, Overhead = 64;

    readonly object gate = new();
    readonly Dictionary<byte, VirtualConnection> connections = [];
    readonly Channel<Arrival> arrivals = Channel.CreateUnbounded<Arrival>(new() { SingleReader = true });
    readonly FrameLog unacknowledged = new();
    readonly HashSet<byte> closed = [];
    readonly byte[] scramble;
    Link? link;
    DateTime lostAt;
    bool isOver;
    volatile bool awaitsReceipt;
    ulong acknowledged, received;
    uint receivedSinceReport;
    long backlog;

    internal SocketSession(Link link, byte firstConnection)
    {
        this.link = link;
        Household = link.Household;
        Cookie = BitConverter.ToUInt64(RandomNumberGenerator.GetBytes(8)) | 1;   // 0 means none
        scramble = Frames.ScrambleKey(unchecked(Cookie + firstConnection));
        Delivery = Deliver();
    }

    /// <summary>The secret with which a client comes back to the session. Never log it.</summary>
    internal ulong Cookie { get; }

    /// <summary>The player that has signed in; 0 before the login.</summary>
    public long UserSeq { get; internal set; }

    /// <summary>Where the client came from first: see `Household`.</summary>
    internal string Household { get; }

    /// <summary>Whether so much waits for the servers that the link should stop reading. The limit is higher while the
    /// client must first acknowledge frames: its acknowledgements come by this very link.</summary>
    internal bool IsBacklogged => Volatile.Read(ref backlog) > (awaitsReceipt ? MostUnacknowledged : MostBacklog);

    /// <summary>Completes when the session is over and all its connections have been closed at the servers.</summary>
    internal Task Delivery { get; }

    /// <summary>Whether a player has lost the link and may come back.</summary>
    internal bool AwaitsPlayer => Volatile.Read(ref link) == null && UserSeq != 0;

    /// <summary>When a client without a login has lost its link; null for all others.</summary>
    internal DateTime? StrangerLostAt
    {
        get
        {
            lock (gate)
                return link == null && UserSeq == 0 ? lostAt : null;
        }
    }

    /// <summary>Ends the session if its client has lost its link, and either has closed all connections or has been
    /// away since before the time that holds for it. Returns false when the session goes on. A client that comes back
    /// at this moment finds it whole, or is told that it's over.</summary>
    internal bool EndIfAbandoned(DateTime playersBefore, DateTime strangersBefore)
    {
        lock (gate)
        {
            if (link != null || connections.Count > 0 && lostAt > (UserSeq == 0 ? strangersBefore : playersBefore))
                return false;
            End();
            return true;
        }
    }

    /// <summary>Repeats the answer to a SYN whose connection is open already. Returns false for any other.</summary>
    internal bool Confirm(Link from, byte id, uint serverId)
    {
        lock (gate)
        {
            if (link != from || !connections.TryGetValue(id, out var open) || open.ServerId != serverId)
                return false;
            link.Post(Frames.SynAck(Cookie, serverId, id));
            return true;
        }
    }

    internal void Open(Link from, byte id, uint serverId, byte[]? key, IConnectionServer server)
    {
        lock (gate)
        {
            if (link != from)
                return;
            // A client may give the id of an open connection to a new one: that ends the old one.
            if (connections.TryGetValue(id, out var replaced))
                Arrive(replaced, null);
            var connection = connections[id] = new(this, id, serverId, key);
            closed.Remove(id);
            link.Post(Frames.SynAck(Cookie, serverId, id));
            if (!Guard.Run(() => connection.End = server.Accept(connection)))
                Close(connection);
        }
    }

    internal void Data(Link from, byte id, ReadOnlySpan<byte> payload)
    {
        lock (gate)
        {
            if (link != from)
                return;
            var length = (uint)(payload.Length + Frames.DataHeader);
            received += length;
            receivedSinceReport += length;
            if (!connections.TryGetValue(id, out var connection))
                return;
            var bytes = payload.ToArray();
            Frames.Scramble(bytes, scramble);
            Arrive(connection, bytes);
        }
    }

    internal void Ping(Link from, uint newlyReceived)
    {
        lock (gate)
        {
            if (link != from)
                return;
            if (!Acknowledge(newlyReceived))
            {
                ClientFaults.Log("A client acknowledges what was never sent; its link is cut.");
                link.Cut();
                return;
            }
            link.Post(Frames.Pong(newlyReceived, receivedSinceReport));
            receivedSinceReport = 0;
        }
    }

    internal void Fin(Link from, ulong cookie, byte id)
    {
        lock (gate)
            if (link == from && cookie == Cookie && connections.TryGetValue(id, out var connection))
                Close(connection);
    }

    /// <summary>Continues the session on another link. Returns false when the session is over, or when
    /// `receivedByClient` can't be true.</summary>
    internal bool Resume(Link next, ulong receivedByClient)
    {
        lock (gate)
        {
            if (isOver || receivedByClient < acknowledged || !Acknowledge(receivedByClient - acknowledged))
                return false;
            link?.Cut();
            link = next;
            next.Post(Frames.ResynAck(Cookie, received));
            receivedSinceReport = 0;   // the answer has just reported them
            foreach (var frame in unacknowledged.Frames())
                next.Post(frame);
            foreach (var id in closed)   // no count says whether an earlier FIN arrived; a second one does no harm
                next.Post(Frames.Fin(Cookie, id));
            return true;
        }
    }

    internal void Lost(Link gone)
    {
        lock (gate)
        {
            if (link != gone)
                return;
            link = null;
            lostAt = DateTime.UtcNow;
        }
    }

    internal void End()
    {
        lock (gate)
        {
            isOver = true;
            link?.Cut();
            link = null;
            foreach (var connection in connections.Values)
                Arrive(connection, null);
            connections.Clear();
            unacknowledged.Clear();
            arrivals.Writer.TryComplete();
        }
    }

    internal void Send(VirtualConnection connection, ReadOnlySpan<byte> bytes)
    {
        lock (gate)
        {
            if (!connections.TryGetValue(connection.Id, out var open) || open != connection)
                return;
            for (; !bytes.IsEmpty; bytes = bytes[Math.Min(bytes.Length, Frames.MaxPayload)..])
            {
                var frame = Frames.Data(connection.Id, bytes[..Math.Min(bytes.Length, Frames.MaxPayload)], scramble);
                unacknowledged.Add(frame);
                link?.Post(frame);
            }
            if (Unacknowledged <= MostUnacknowledged)
                return;
            ClientFaults.Log("A client doesn't take what is sent to it; its session is ended.");
            End();
        }
    }

    internal void Close(VirtualConnection connection)
    {
        lock (gate)
        {
            if (!connections.TryGetValue(connection.Id, out var open) || open != connection)
                return;
            connections.Remove(connection.Id);
            closed.Add(connection.Id);
            link?.Post(Frames.Fin(Cookie, connection.Id));
            Arrive(connection, null);
        }
    }

    /// <summary>Sends bytes as they are, without counting them.</summary>
    internal void SendRaw(byte[] bytes)
    {
        lock (gate)
            link?.Post(bytes);
    }

    internal void CutLink()
    {
        lock (gate)
            link?.Cut();
    }

    // Forgets frames that the client has received. Returns false when the count doesn't end with one of the frames that
    // were sent.
    bool Acknowledge(ulong count)
    {
        if (!unacknowledged.TryDrop(count))
            return false;
        acknowledged += count;
        return true;
    }

    int Unacknowledged => unacknowledged.Length + unacknowledged.Count * Overhead;

    // Queues what has arrived for a connection. Null stands for its end.
    void Arrive(VirtualConnection connection, byte[]? bytes)
    {
        if (arrivals.Writer.TryWrite(new(connection, bytes)))
            Interlocked.Add(ref backlog, Overhead + (bytes?.Length ?? 0));
    }

    // Whether the client must acknowledge more frames before it gets further answers. Reads without the lock, as it is
    // called for each arrival: an older count does no harm.
    bool IsHeld() => !isOver && Unacknowledged > HeldFrom;

    // Passes arrivals on to the servers, outside the lock: a server may hold a lock of its own while it sends, and the
    // two would block each other.
    async Task Deliver()
    {
        await foreach (var (connection, bytes) in arrivals.Reader.ReadAllAsync())
        {
            // A client that asks for more than it has acknowledged gets its next answers later.
            while (bytes != null && (awaitsReceipt = IsHeld()))
                await Task.Delay(1);
            if (connection.End is { } end)
                await Pass(end, bytes);
            Interlocked.Add(ref backlog, -Overhead - (bytes?.Length ?? 0));
        }
    }

    static async Task Pass(IConnectionEnd end, byte[]? bytes)
    {
        try
        {
            if (bytes == null)
                end.Closed();
            else
                await end.Receive(bytes);
        }
        catch (Exception e)
        {
            Log.Exception(e);   // the other arrivals go on
        }
    }
}
