using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Larkfield.LocalWorld;

/// <summary>The game proxy. Each client has one socket, which carries its virtual connections to the API and to
/// battles.</summary>
public sealed class ProxyServer : IDisposable
{
    const int NoSuchServer = 1, NoKey = 2, NoSuchSession = 2000;

    // Bytes of a link's socket buffers. They are small, because acknowledgements wait behind all that lies in them.
    const int BufferSize = 256 * 1024;

    // How many clients one household may have here, with those that may still come back. It is enough for a school
    // whose sixty clients all start again after a power cut, and too little to fill a town.
    const int MostOfHousehold = 150;

    // How many clients without a login may come back. Beyond them, who has been away for longest has to begin anew.
    const int MostStrangersAway = 50;

    // Seconds without a sign of life after which the system asks whether a client is still there, and between its
    // further questions; and how many of them may stay without an answer.
    const int SilentFor = 30, AskAgainAfter = 10, MostQuestions = 3;

    static readonly TimeSpan ResumeTimeout = TimeSpan.FromMinutes(5), StrangerTimeout = TimeSpan.FromSeconds(20),
        SweepEvery = TimeSpan.FromSeconds(5), CloseTimeout = TimeSpan.FromSeconds(2), AcceptAgainAfter = TimeSpan.FromMilliseconds(100);

    readonly ConcurrentDictionary<uint, IConnectionServer> servers = new();
    readonly ConcurrentDictionary<ulong, SocketSession> sessions = new();
    readonly ConcurrentDictionary<Link, bool> links = new();
    readonly Socket listener;
    readonly ProxyKey key;
    readonly TestSwitches switches;
    readonly Timer sweeper;

    // Limits how often a household's session keys are unwrapped, which takes milliseconds each time.
    readonly RateLimit keyExchanges = new(atOnce: 200, TimeSpan.FromMilliseconds(100));
    volatile bool isClosed;

    internal ProxyServer(IPAddress address, int port, ProxyKey key, TestSwitches switches)
    {
        (this.key, this.switches) = (key, switches);
        listener = new(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
        listener.Bind(new IPEndPoint(address, port));
        listener.Listen();
        _ = Accept();
        sweeper = new(_ => Sweep(), null, SweepEvery, SweepEvery);
    }

    /// <summary>The number of sessions: those of connected clients, and those to which a player may still come
    /// back.</summary>
    internal int SessionCount => sessions.Count;

    internal int LinkCount => links.Count;

    public int Port => ((IPEndPoint)listener.LocalEndPoint!).Port;

    /// <summary>Lets `server` take the connections that clients open to this id.</summary>
    public void Serve(uint serverId, IConnectionServer server) => servers[serverId] = server;

    /// <summary>Lets clients open no more connections to this id. Open ones stay open.</summary>
    public void StopServing(uint serverId) => servers.TryRemove(serverId, out _);

    /// <summary>Breaks every link; the sessions stay, and clients may come back to them.</summary>
    public void CutLinks()
    {
        foreach (var session in sessions.Values)
            session.CutLink();
    }

    /// <summary>Sends bytes to every client as they are, for tests with malformed frames.</summary>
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
                await Task.Delay(AcceptAgainAfter);   // out of sockets, it would fail again at once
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
        socket.SendBufferSize = socket.ReceiveBufferSize = BufferSize;
        // Lets the system notice a client that is gone without having closed its socket.
        socket.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, SilentFor);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, AskAgainAfter);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveRetryCount, MostQuestions);
        var link = new Link(socket, household, switches, Handle);
        links[link] = true;
        await link.Run();
        links.TryRemove(link, out _);
        link.Session?.Lost(link);
        Sweep();
    }

    // Whether a household has so many clients that no other gets in.
    bool IsCrowded(string household) => links.Keys.Count(link => link.Household == household)
        + sessions.Values.Count(session => session.Household == household && session.AwaitsPlayer) >= MostOfHousehold;

    void Sweep()
    {
        var now = DateTime.UtcNow;
        var crowdedOut = sessions.Values.Select(session => session.StrangerLostAt).OfType<DateTime>().OrderDescending()
            .ElementAtOrDefault(MostStrangersAway);
        var strangersBefore = crowdedOut > now - StrangerTimeout ? crowdedOut : now - StrangerTimeout;
        foreach (var session in sessions.Values)
            if (session.EndIfAbandoned(playersBefore: now - ResumeTimeout, strangersBefore))
                sessions.TryRemove(session.Cookie, out _);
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
        reader.UInt();   // always 0
        var serverId = reader.UInt();
        var connection = reader.Byte();
        var keyBlock = reader.Take(reader.UShort());
        if (switches.NextSynRefusal() is { } code)
        {
            link.Post(Frames.SynFailed(connection, code));
            return;
        }
        // A client whose answer was lost with the link asks again.
        if (link.Session?.Confirm(link, connection, serverId) == true)
            return;

        // Only the API's connection may start a session, and only its key is unwrapped: that takes milliseconds.
        var isApi = serverId == 0;
        var sessionKey = isApi && keyExchanges.TryTake(link.Household) ? key.Unwrap(keyBlock) : null;
        if (isApi ? sessionKey == null : link.Session == null)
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
