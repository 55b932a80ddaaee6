using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Larkfield.LocalWorld;

/// <summary>The game's proxy server. Each client uses a single socket, which carries all its virtual connections to the
/// API and to battles.</summary>
public sealed class ProxyServer : IDisposable
{
    const int NoSuchServer = 1, NoKey = 2, WrongKey = 3, NoSuchSession = 2000;

    // The sizes of each socket's buffers in bytes. The answer to a ping waits behind all that is in the buffer for sending,
    // and until it arrives, the client is silent. Linux takes about twice as much: 15 seconds' worth on a line with 8 KB/s.
    const int SendBuffer = 64 * 1024, ReceiveBuffer = 256 * 1024;

    // The maximum number of clients behind one internet connection. Disconnected clients count as long as they may
    // reconnect. The limit allows for a school, but keeps one connection from filling a town with players.
    const int MostOfHousehold = 150;

    // At most this many clients that lost their connection before logging in can still resume their session.
    const int MostStrangersAway = 50;

    /// <summary>How many bytes the server keeps for one household until its clients have acknowledged them. All clients of a
    /// school can be slow at once without reaching this.</summary>
    internal long MostUnacknowledged { get; set; } = 256 << 20;

    // In milliseconds.
    const long ResumeTimeout = 5 * 60_000, StrangerTimeout = 20_000;

    static readonly TimeSpan SweepEvery = TimeSpan.FromSeconds(5), CloseTimeout = TimeSpan.FromSeconds(2),
        AcceptAgainAfter = TimeSpan.FromMilliseconds(100);

    // How long the server waits at its end until the clients have been sent everything, such as the news that it closes.
    static readonly TimeSpan LongestFarewell = TimeSpan.FromSeconds(1);

    readonly ConcurrentDictionary<uint, IConnectionServer> servers = new();
    readonly ConcurrentDictionary<ulong, SocketSession> sessions = new();
    readonly ConcurrentDictionary<Link, bool> links = new();
    readonly Socket listener;
    readonly ProxyKey key;
    readonly TestSwitches switches;
    readonly Timer sweeper;

    // Limits how often each household (a single internet connection) can have session keys decrypted, because each
    // decryption takes milliseconds.
    readonly RateLimit keyExchanges = new(atOnce: 200, TimeSpan.FromMilliseconds(100));
    volatile bool isClosed;

    internal ProxyServer(IPAddress address, int port, ProxyKey key, TestSwitches switches)
    {
        (this.key, this.switches) = (key, switches);
        listener = new(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
        if (address.Equals(IPAddress.IPv6Any))
            listener.DualMode = true;   // Clients with IPv4 can load the content there, so let them play, too.
        try
        {
            listener.Bind(new IPEndPoint(address, port));
        }
        catch (SocketException e)
        {
            throw new IOException($"{new IPEndPoint(address, port)} can't be used: {e.Message}", e);
        }
        listener.Listen();
        _ = Accept();
        sweeper = new(_ =>
        {
            CheckSilence();
            Sweep();
        }, null, SweepEvery, SweepEvery);
    }

    /// <summary>The number of sessions, including those of disconnected clients that can still reconnect.</summary>
    internal int SessionCount => sessions.Count;

    internal int LinkCount => links.Count;

    public int Port => ((IPEndPoint)listener.LocalEndPoint!).Port;

    /// <summary>Makes `server` handle all new connections to this id.</summary>
    public void Serve(uint serverId, IConnectionServer server) => servers[serverId] = server;

    /// <summary>Refuses new connections to the server with this id. Existing ones stay open.</summary>
    public void StopServing(uint serverId) => servers.TryRemove(serverId, out _);

    /// <summary>Closes all links but keeps the sessions, so that clients can reconnect.</summary>
    public void CutLinks()
    {
        foreach (var session in sessions.Values)
            session.CutLink();
    }

    /// <summary>Sends bytes unchanged to every client. For tests with malformed frames.</summary>
    public void SendRaw(byte[] bytes)
    {
        foreach (var session in sessions.Values)
            session.SendRaw(bytes);
    }

    public void Dispose()
    {
        isClosed = true;
        listener.Dispose();
        sweeper.Dispose();
        SpinWait.SpinUntil(() => links.Keys.All(link => link.HasSentAll), LongestFarewell);
        foreach (var session in sessions.Values)
            session.End();
        foreach (var link in links.Keys)
            link.Cut();
        Task.WaitAll(sessions.Values.Select(s => s.Delivery).ToArray(), CloseTimeout);
    }

    async Task Accept()
    {
        while (!isClosed)
        {
            try
            {
                _ = Run(await listener.AcceptAsync());
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
                if (isClosed)
                    return;
                Log.Warning($"A client could not connect: {e.Message}");
                // wait, because without free sockets the next attempt would fail immediately as well
                await Task.Delay(AcceptAgainAfter);
            }
        }
    }

    async Task Run(Socket socket)
    {
        var household = Household.Of((socket.RemoteEndPoint as IPEndPoint)?.Address);
        if (switches.Away || IsCrowded(household))
        {
            socket.Dispose();
            return;
        }
        socket.NoDelay = true;
        (socket.SendBufferSize, socket.ReceiveBufferSize) = (SendBuffer, ReceiveBuffer);
        var link = new Link(socket, household, switches, Handle);
        links[link] = true;
        await link.Run();
        links.TryRemove(link, out _);
        link.Session?.Lost(link);
        Sweep();
    }

    // Whether a household, that is, a single internet connection, has reached the maximum number of clients.
    bool IsCrowded(string household) => links.Keys.Count(link => link.Household == household)
        + sessions.Values.Count(session => session.Household == household && session.AwaitsPlayer) >= MostOfHousehold;

    /// <summary>Cuts the links of clients that have disappeared. Called every 5 seconds.</summary>
    internal void CheckSilence()
    {
        foreach (var link in links.Keys)
            link.CheckSilence();
    }

    void Sweep()
    {
        var now = Environment.TickCount64;
        var crowdedOut = sessions.Values.Select(session => session.StrangerLostAt).OfType<long>().OrderDescending()
            .ElementAtOrDefault(MostStrangersAway);
        var strangersBefore = Math.Max(crowdedOut, now - StrangerTimeout);
        foreach (var session in sessions.Values)
            if (session.EndIfAbandoned(playersBefore: now - ResumeTimeout, strangersBefore))
                sessions.TryRemove(session.Cookie, out _);
        foreach (var household in sessions.Values.GroupBy(session => session.Household))
            FreeMemory(household);
    }

    // Ends the sessions of a household that have the most unacknowledged data, until the rest is within the limit.
    void FreeMemory(IEnumerable<SocketSession> household)
    {
        var held = household.Select(session => (Session: session, Bytes: (long)session.Unacknowledged)).ToList();
        var total = held.Sum(one => one.Bytes);
        foreach (var (session, bytes) in held.OrderByDescending(one => one.Bytes).TakeWhile(_ => total > MostUnacknowledged))
        {
            ClientFaults.Log("Clients of one household acknowledge too little; a session is ended.");
            session.End();
            total -= bytes;
        }
    }

    void Handle(Link link, ReadOnlyMemory<byte> frame)
    {
        var reader = new WireReader(frame);
        try
        {
            switch ((Control)reader.Byte())
            {
                case Control.Syn: Open(link, reader); break;
                case Control.Resyn: Resume(link, reader.ULong(), reader.ULong()); break;
                case Control.Fin: link.Session?.Fin(link, reader.ULong(), reader.Byte()); break;
                case Control.Data: link.Session?.Data(link, reader.Byte(), reader.Take(reader.Remaining)); break;
                case Control.Ping: link.Session?.Ping(link, reader.UInt()); break;
            }
        }
        catch (EndOfStreamException)
        {
            ClientFaults.Log("A client sent a frame that is too short for its kind; it is ignored.");
        }
    }

    void Open(Link link, WireReader reader)
    {
        reader.UInt();   // unused field, always 0
        var serverId = reader.UInt();
        var connection = reader.Byte();
        var keyBlock = reader.Take(reader.UShort());
        if (switches.NextSynRefusal() is { } code)
        {
            link.Post(Frames.SynFailed(connection, code));
            return;
        }
        // If the reply to an earlier SYN was lost, the client sends the SYN again.
        if (link.Session?.Confirm(link, connection, serverId) == true)
            return;

        // Only the API connection can start a session, so decrypt the session key only for this connection. Decryption
        // takes milliseconds.
        var isApi = serverId == 0;
        var mayDecrypt = isApi && !keyBlock.IsEmpty && keyExchanges.TryTake(link.Household);
        var sessionKey = mayDecrypt ? key.Unwrap(keyBlock) : null;
        if (mayDecrypt && sessionKey == null)
        {
            ClientFaults.Log("A player can't enter, because his certificate isn't this world's. "
                + $"He needs a copy of {Path.GetFullPath(key.CertificateFile)}");
            link.Refuse(Frames.SynFailed(connection, WrongKey));
        }
        else if (isApi ? sessionKey == null : link.Session == null)
            link.Refuse(Frames.SynFailed(connection, NoKey));
        else if (servers.TryGetValue(serverId, out var server))
        {
            link.Session ??= Begin(link, connection);
            link.Session.Open(link, connection, serverId, sessionKey, server);
        }
        else
            link.Post(Frames.SynFailed(connection, NoSuchServer));
    }

    SocketSession Begin(Link link, byte firstConnection)
    {
        var session = new SocketSession(link, firstConnection);
        sessions[session.Cookie] = session;
        return session;
    }

    void Resume(Link link, ulong cookie, ulong receivedByClient)
    {
        var refusal = switches.NextResynRefusal();
        if (refusal == null && link.Session == null && sessions.TryGetValue(cookie, out var session)
            && session.Resume(link, receivedByClient))
            link.Session = session;
        else
            link.Post(Frames.ResynFailed(refusal ?? NoSuchSession));
    }
}
