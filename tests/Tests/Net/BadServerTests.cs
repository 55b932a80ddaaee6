using static Larkfield.Tests.Net.Prompt;

namespace Larkfield.Tests.Net;

/// <summary>Tests the client against a server in another process that refuses connections, doesn't answer or sends
/// invalid data.</summary>
[Collection(NetCollection.Name)]
public class BadServerTests(WorldProcess world)
{
    const int Megabyte = 1 << 20;

    [Fact]
    public void Every_way_to_have_no_server_ends_in_its_own_text_and_never_in_a_frozen_window()
    {
        using var client = new NetClient(world.Certificate);
        var port = TestPorts.Next();   // No server listens there.
        Assert.All([("127.0.0.1", port), ("no.such.host.invalid", port), ("0.0.0.0", port), (new string('x', 300), port),
            ("127.0.0.1", 70_000)],
            address => Assert.Equal(NoServer, client.TryConnect(address.Item1, address.Item2)));

        world.Switch("silent", true);
        try
        {
            client.Connect(world);
            client.Frame(() => client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (_, _) => { }));
            client.GiveUp();
            Assert.Equal(NoAnswer, client.NextPrompt());
        }
        finally
        {
            world.Switch("silent", false);
        }

        client.Connect(world).Until(client.Socket.isSetCookie);
        world.Switch("refuse-resyn", 2000);
        world.Switch("cut");
        Assert.Equal(Offer, client.NextPrompt());
        Assert.Equal(ResyncRefused, client.NextPrompt());

        world.Switch("refuse-syn", 7);
        client.TryConnect(world.Host, world.Port);
        Assert.Equal(Refused, client.NextPrompt());

        Assert.False(client.HasWaitedForNetwork);
        // The main thread must not have waited for the server, so no frame may be long.
        Assert.InRange(client.LongestFrame, TimeSpan.Zero, Patience.Limit / 2);
    }

    public static TheoryData<byte[], string> LostPlaces => new()
    {
        { [0xD1, 0x07, 0, 0xFF, 0xFF, 0xFF, 0xFF], "announces a reply of -1 bytes" },
        { [0xD1, 0x07, 1, 0xFF, 0xFF, 0xFF, 0x7F], "announces a reply of 2147483647 bytes" },
        { Noise(8 * Megabyte), "announces a reply of" },
    };

    [Theory, MemberData(nameof(LostPlaces), DisableDiscoveryEnumeration = true)]
    public void Nonsense_in_place_of_a_reply_ends_the_session(byte[] frame, string logged)
    {
        using var client = Answered(frame, out var allocated);
        Assert.Equal(Lost, client.NextPrompt());
        Assert.Contains(client.Errors, error => error.Contains(logged));
        Assert.Null(MainDataManager.socketManager);   // The end of the session also closes the connection.
        Assert.InRange(allocated(), 0, 2 * Megabyte);
    }

    [Fact]
    public void A_long_body_that_never_comes_takes_no_room()
    {
        // The reply claims to be encrypted and 64 MB long. Encrypted bodies are read as a whole, but memory must only
        // be allocated for bytes that arrive.
        using var client = Answered([0xD1, 0x07, 1, 0, 0, 0, 0x04, 1, 2, 3], out var allocated);
        client.Until(() => client.Socket.GetFromServerToClientPacketCount() > 0);
        world.Switch("refuse-resyn", 2000);
        world.Switch("cut");
        Assert.Equal([Offer, ResyncRefused], [client.NextPrompt(), client.NextPrompt()]);
        client.Until(() => client.Errors.Any(error => error.StartsWith("CryptographicException", StringComparison.Ordinal)));
        Assert.InRange(allocated(), 0, 2 * Megabyte);
    }

    [Fact]
    public void A_packet_that_breaks_off_ends_the_link_and_comes_again()
    {
        using var client = new NetClient(world.Certificate).SignIn(world);
        client.Until(client.Socket.isSetCookie);
        world.Switch("cut-after-sent", 9);
        string? answer = null;
        client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (text, _) => answer = text);
        Assert.Equal(Offer, client.NextPrompt());
        Assert.Contains("oops #3", client.Errors);
        client.Until(() => answer == "{}");
    }

    [Fact]
    public void Random_bytes_on_the_socket_end_the_link()
    {
        using var client = new NetClient(world.Certificate).Connect(world);
        client.Until(client.Socket.isSetCookie);
        world.Switch("raw", Noise(Megabyte));
        var allocated = GC.GetTotalAllocatedBytes();
        // Shorten the time after which a silent server counts as lost. The client never sees the reply to its ping,
        // because it takes the random bytes for the start of a long packet.
        (SocketManager.DEFAULT_PING_MIN_WAIT_SEC, SocketManager.PONG_TIMEOUT_MILLISEC) = (0, 300);
        Assert.Equal(Offer, client.NextPrompt());
        Assert.Contains("VirtualTCPSender: The server has fallen silent.", client.Errors);
        Assert.InRange(GC.GetTotalAllocatedBytes() - allocated, 0, 2 * Megabyte);
    }

    // Returns a client whose first call gets `frame` as its reply. `allocated` returns how many bytes have been
    // allocated since that call began.
    NetClient Answered(byte[] frame, out Func<long> allocated)
    {
        world.Switch("next", new { frame });
        var client = new NetClient(world.Certificate).Connect(world);
        var before = GC.GetTotalAllocatedBytes();
        allocated = () => GC.GetTotalAllocatedBytes() - before;
        client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (_, _) => { });
        return client;
    }

    static byte[] Noise(int count)
    {
        var bytes = new byte[count];
        new Random(5).NextBytes(bytes);
        return bytes;
    }
}
