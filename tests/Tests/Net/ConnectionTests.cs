/*
 * Sends random data through virtual connections to an echo server in a TestWorld while the link
 * beneath them is cut. The constructor registers the echo, connects and signs in, and each test
 * then opens its own connections. A Stream writes on one background task and collects the echo on
 * another, while the test's thread runs the client's frames through client.Until. Without those
 * frames the simulated player would not get to agree to a reconnect.
 */
using System.Net;
using System.Security.Cryptography;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Net;

/// <summary>Tests several virtual connections on one socket. The server sends back everything it receives.</summary>
[Collection(NetCollection.Name)]
public sealed class ConnectionTests : IDisposable
{
    const uint EchoId = 9;

    readonly TestWorld world = new();
    readonly Echo echo = new();
    readonly NetClient client;

    public ConnectionTests()
    {
        world.Server.Proxy.Serve(EchoId, echo);
        client = new(File.ReadAllBytes(world.Server.CertificateFile));
        var address = IPEndPoint.Parse(world.Server.ProxyAddress);
        Assert.Null(client.TryConnect(address.Address.ToString(), address.Port));
        client.Until(client.Socket.isSetCookie);
        // Sign in, because the server lets only signed-in players resume an interrupted connection.
        var isSignedIn = false;
        RC.user.cipher_login(client.Session, world.CreatePlayer(), "", 1, "tester", "", "", (_, _) => isSignedIn = true);
        client.Until(() => isSignedIn);
    }

    /// <summary>
    /// The client goes first, so that it stops its thread and closes its socket while the server is
    /// still there.
    /// </summary>
    public void Dispose()
    {
        client.Dispose();
        world.Dispose();
    }

    [Fact]
    public void Two_connections_share_a_link_that_keeps_breaking()
    {
        var streams = Enumerable.Range(0, 2).Select(_ => new Stream(4_000_000)).ToArray();
        // The fixed seed repeats the same choice of directions and cut lengths in each run, though
        // the timing still varies.
        var random = new Random(3);
        while (!streams.All(stream => stream.IsDone))
        {
            // Read before the cut is set, so that a reconnect that follows at once is still
            // noticed.
            var cut = client.Reconnects;
            (random.Next(2) == 0 ? world.Server.Switches.Sent : world.Server.Switches.Received)
                .CutAfter(random.Next(1, 1_000_000));
            // The second condition is needed because the streams can finish before enough bytes
            // have flowed to trigger the last cut.
            client.Until(() => client.Reconnects > cut || streams.All(stream => stream.IsDone));
        }
        Assert.All(streams, stream => Assert.Equal(stream.Sent, stream.Received.ToArray()));
        // Without this, the test would also pass if no cut had ever taken effect.
        Assert.NotEqual(0, client.Reconnects);

        // Closing one connection must not affect the other.
        streams[0].Connection.Disconnect();
        client.Until(() => streams[0].HasEnded);
        streams[1].Write(1000);
        // The 4,000,000 bytes from before plus the 1,000 just written.
        client.Until(() => streams[1].Received.Length == 4_001_000);
        Assert.Equal(EchoId, MainDataManager.BattleServerId);
    }

    [Fact]
    public void A_connection_asked_for_without_a_link_opens_when_there_is_one_again()
    {
        world.Server.Proxy.CutLinks();
        client.Until(() => !client.Socket.isConnected());
        var stream = new Stream(10_000);
        client.Until(() => stream.IsDone);
        Assert.Equal(stream.Sent, stream.Received.ToArray());

        // If the client closes a connection while the network is cut, the server must learn of it after the reconnect.
        world.Server.Proxy.CutLinks();
        client.Until(() => !client.Socket.isConnected());
        stream.Connection.Disconnect();
        client.Until(() => stream.HasEnded);
        // One reconnect for each of the two cuts above.
        Assert.Equal(2, client.Reconnects);

        // Let the client ping at once, because the reply confirms that all sent data has arrived.
        SocketManager.DEFAULT_PING_MIN_WAIT_SEC = 0;
        client.Until(() => client.Socket.GetLatestReceivedPongDateTime() != default);
        Assert.Equal(0u, client.Socket.GetFromClientToServerPacketCount());
    }

    [Fact]
    public void A_connection_closed_before_the_server_has_heard_of_it_still_delivers_and_ends()
    {
        world.Server.Proxy.CutLinks();
        // Doesn't use client.Until, because its frames could bring the link back before the
        // connection below has been opened, written to and closed.
        Patience.Until(() => !client.Socket.isConnected());
        var connection = NetCommon.VirtualTCP("", 0);
        connection.ConnectAsync2(EchoId, false, (_, _, _) => { });
        connection.Write2([1, 2, 3], 0, 3);
        connection.Flush();
        connection.Disconnect();
        client.Until(() => client.Socket.GetCountSessionRead2() == 1);
        // The client can be done with the connection before the server has handled its data, so
        // the three bytes are awaited separately.
        Patience.Until(() => echo.Heard == 3);
    }

    [Fact]
    public void A_number_is_used_again_though_the_server_repeats_the_end_of_its_last_connection()
    {
        var first = new Stream(100);
        client.Until(() => first.IsDone);
        first.Connection.Disconnect();
        client.Until(() => first.HasEnded);

        // Uses up the other ids, so that the next connection gets the number of the first again.
        // With four ids and the first at 1, the loop would draw 2, 3 and 0, and the next would be
        // 1.
        for (var others = 1; others < NetCommon.ConnectIdCount; others++)
            NetCommon.GetConnectId();
        world.Server.Proxy.CutLinks();
        client.Until(() => !client.Socket.isConnected());
        var second = new Stream(100);
        client.Until(() => second.IsDone);
        // An end meant for the first connection but applied to its number would have closed this
        // one.
        Assert.False(second.HasEnded);
    }

    // A connection to a test server that sends all data back.
    sealed class Stream
    {
        public readonly IVirtualTCP Connection = NetCommon.VirtualTCP("", 0);
        public readonly byte[] Sent;
        public readonly MemoryStream Received = new();
        /// <summary>
        /// Set by the reading task and polled by the test's thread, hence volatile.
        /// </summary>
        public volatile bool HasEnded;

        public Stream(int size)
        {
            Sent = RandomNumberGenerator.GetBytes(size);
            Connection.ConnectAsync2(EchoId, false, (code, _, pipe) =>
            {
                Assert.Equal(ConnectErrCode.CONNECTED, code);
                Task.Run(() =>
                {
                    // CopyTo returns only when the pipe ends, so HasEnded also means that no more
                    // data will come. It blocks until then, which is why it has a task of its own.
                    pipe!.CopyTo(Received);
                    HasEnded = true;
                });
            });
            // Doesn't wait for the connection to be confirmed, so the client must also accept data
            // written before that.
            Task.Run(() => Write(size));
        }

        // Whether all data has come back. `Position` changes after the bytes were stored, `Length` already before that.
        public bool IsDone => Received.Position == Sent.Length;

        public void Write(int size)
        {
            // Cuts the data into pieces of uneven size, from 1 to 9001 bytes: 1, 32, 993, 3781 and
            // so on. The last piece is shortened to what is left.
            for (int at = 0, n = 1; at < size; at += n, n = n * 31 % 9001 + 1)
            {
                n = Math.Min(n, size - at);
                Connection.Write2(Sent, at, n);
                // Flushes only after some pieces, so that several can gather first. The first
                // flush comes after 1 + 32 + 993 = 1026 bytes.
                if (n % 3 == 0)
                    Connection.Flush();
            }
            // The last piece often isn't a multiple of three and would otherwise stay unflushed.
            Connection.Flush();
        }
    }

    sealed class Echo : IConnectionServer
    {
        /// <summary>
        /// Counts the bytes received over all connections to this echo.
        /// </summary>
        public volatile int Heard;

        public IConnectionEnd Accept(VirtualConnection connection) => new End(this, connection);

        sealed class End(Echo echo, VirtualConnection connection) : IConnectionEnd
        {
            public Task Receive(ReadOnlyMemory<byte> bytes)
            {
                echo.Heard += bytes.Length;
                connection.Send(bytes.Span);
                return Task.CompletedTask;
            }

            public void Closed() { }
        }
    }
}
