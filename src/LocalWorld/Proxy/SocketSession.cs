using System.Security.Cryptography;
using System.Threading.Channels;

namespace Larkfield.LocalWorld;

/// <summary>A client's session on the proxy. It survives a lost link: the client reconnects with the cookie, both sides
/// report how many bytes of DATA frames they have received, and then send the missing frames again.</summary>
public sealed class SocketSession
{
    readonly record struct Arrival(VirtualConnection Connection, byte[]? Bytes);

    // The session's limits for queued data, in bytes. From `HeldFrom` on, further replies wait until the client has
    // acknowledged more, which it does for each half megabyte, or until its requests have filled `MostHeldBacklog`.
    // `Overhead` is added for each queued array, for the memory of its object.
    const int MostBacklog = 1 << 20, MostHeldBacklog = 8 << 20, HeldFrom = 8 << 20, MostUnacknowledged = 16 << 20;
    const int Overhead = 64;

    readonly object gate = new();
    readonly Dictionary<byte, VirtualConnection> connections = [];
    readonly Channel<Arrival> arrivals = Channel.CreateUnbounded<Arrival>(new() { SingleReader = true });
    readonly FrameLog unacknowledged = new();
    readonly HashSet<byte> closed = [];
    readonly byte[] scramble;
    Link? link;
    long lostAt;   // by `Environment.TickCount64`, because the computer's clock may be changed
    bool isOver;
    volatile bool awaitsReceipt;
    ulong acknowledged, received;
    uint receivedSinceReport;
    long backlog;

    internal SocketSession(Link link, byte firstConnection)
    {
        this.link = link;
        Household = link.Household;
        // set the lowest bit, because 0 means that there is no cookie
        Cookie = BitConverter.ToUInt64(RandomNumberGenerator.GetBytes(8)) | 1;
        scramble = Frames.ScrambleKey(unchecked(Cookie + firstConnection));
        Delivery = Deliver();
    }

    /// <summary>The secret with which a client can resume the session. Never log it.</summary>
    internal ulong Cookie { get; }

    /// <summary>The player who has logged in, or 0 before the login.</summary>
    public long UserSeq { get; internal set; }

    /// <summary>The internet connection from which the session was started. See the class `Household`.</summary>
    internal string Household { get; }

    /// <summary>Whether the link should stop reading, because too much received data is still waiting for the
    /// servers.</summary>
    internal bool IsBacklogged => Volatile.Read(ref backlog) > (awaitsReceipt ? MostHeldBacklog : MostBacklog);

    /// <summary>The memory in bytes that is used for data which the client hasn't acknowledged yet. Can be read without the
    /// lock; a slightly outdated value does no harm.</summary>
    internal int Unacknowledged => unacknowledged.Length + unacknowledged.Count * Overhead;

    /// <summary>How many bytes of DATA frames were sent to the client, and how many of them it has acknowledged.</summary>
    internal (long Sent, long Acknowledged) Traffic
    {
        get
        {
            lock (gate)
                return ((long)acknowledged + unacknowledged.Length, (long)acknowledged);
        }
    }

    /// <summary>Completes when the session has ended and all data from its client has reached the servers.</summary>
    internal Task Delivery { get; }

    /// <summary>Whether a logged-in player has lost the link and can still reconnect.</summary>
    internal bool AwaitsPlayer => Volatile.Read(ref link) == null && UserSeq != 0;

    /// <summary>Since when others see the player as away, because he has lost the link, in Unix seconds. Null while they
    /// don't. See `ApiServer.UpdatePresence`.</summary>
    internal long? AwaySince { get; set; }

    /// <summary>When this client lost its connection, by `Environment.TickCount64`. Null while it is connected, and always
    /// null once a player has logged in.</summary>
    internal long? StrangerLostAt
    {
        get
        {
            lock (gate)
                return link == null && UserSeq == 0 ? lostAt : null;
        }
    }

    /// <summary>Ends a session that lost its client before `playersBefore`, or before `strangersBefore` if nobody had
    /// signed in. Returns whether the session was ended.</summary>
    internal bool EndIfAbandoned(long playersBefore, long strangersBefore)
    {
        lock (gate)
        {
            if (link != null || connections.Count > 0 && lostAt > (UserSeq == 0 ? strangersBefore : playersBefore))
                return false;
            End();
            return true;
        }
    }

    /// <summary>Confirms again that a connection is open, if the client repeats its request to open it. Returns false
    /// if it isn't open.</summary>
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
            // If a client reuses the id of an open connection, end the old connection.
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

    /// <summary>Continues the session on another link. Returns false if the session has ended, or if `receivedByClient`
    /// is invalid.</summary>
    internal bool Resume(Link next, ulong receivedByClient)
    {
        lock (gate)
        {
            if (isOver || receivedByClient < acknowledged || !Acknowledge(receivedByClient - acknowledged))
                return false;
            link?.Cut();
            link = next;
            next.Post(Frames.ResynAck(Cookie, received));
            receivedSinceReport = 0;   // The reply above has already told the client how many bytes have arrived.
            foreach (var frame in unacknowledged.Frames())
                next.Post(frame);
            // repeat all FIN frames, because it isn't known whether they arrived; duplicates are harmless
            foreach (var id in closed)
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
            lostAt = Environment.TickCount64;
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

    /// <summary>Sends bytes without packing them into a frame, for tests of the client.</summary>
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

    // Removes the frames that the client has confirmed. Returns false if `count` doesn't match the end of a frame.
    bool Acknowledge(ulong count)
    {
        if (!unacknowledged.TryDrop(count))
            return false;
        acknowledged += count;
        return true;
    }

    // Queues data received for a connection. Null means that the connection has ended.
    void Arrive(VirtualConnection connection, byte[]? bytes)
    {
        if (arrivals.Writer.TryWrite(new(connection, bytes)))
            Interlocked.Add(ref backlog, Overhead + (bytes?.Length ?? 0));
    }

    // Whether the client must acknowledge more frames before it gets further replies.
    bool IsHeld() => !isOver && Unacknowledged > HeldFrom;

    // Passes the client's data on to the servers behind the proxy. This happens outside the lock, because a server may
    // hold its own lock while sending, which could cause a deadlock.
    async Task Deliver()
    {
        var isOverfull = false;
        await foreach (var (connection, bytes) in arrivals.Reader.ReadAllAsync())
        {
            // While the client is behind in acknowledging replies, don't pass on its next requests. But once too many are
            // waiting, pass half of them on, because its acknowledgement may come after them.
            while (bytes != null && (awaitsReceipt = IsHeld()))
            {
                var waiting = Volatile.Read(ref backlog);
                isOverfull = waiting > MostHeldBacklog || isOverfull && waiting > MostHeldBacklog / 2;
                if (isOverfull)
                    break;
                await Task.Delay(1);
            }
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
            Log.Exception(e);   // log it and go on, so that the data of other connections is still delivered
        }
    }
}
