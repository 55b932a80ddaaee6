using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using Larkfield.LocalWorld;
using static Larkfield.Tests.Server.BareClient;

namespace Larkfield.Tests.Server;

public sealed class ProxyTests : IDisposable
{
    readonly TestWorld world = new();
    readonly BareClient client;

    public ProxyTests() => client = new(world.Server);

    public void Dispose()
    {
        client.Dispose();
        world.Dispose();
    }

    TestSwitches Switches => world.Server.Switches;

    [Fact]
    public void Signs_a_player_in_and_answers_in_every_packet_type()
    {
        var userSeq = world.CreatePlayer();
        client.Open();

        client.Call(2001, "user.cipher_login", $"""[{userSeq},"",1,"tester","",""]""", type: 1);
        var (id, type, login) = client.ReadReply();
        Assert.Equal((2001, 1), (id, type));
        Assert.Equal(JsonValueKind.Null, login.GetProperty("Err").ValueKind);
        Assert.Equal("종달새", login.GetProperty("Value").GetProperty("_0").GetProperty("USER_NAME").GetString());

        foreach (var wanted in Enum.GetValues<BodyType>())
        {
            Switches.Next(new() { Type = wanted });
            client.Call(2002, "user.user_resource_list");
            (id, type, var reply) = client.ReadReply();
            Assert.Equal((2002, (int)wanted), (id, type));
            var codes = reply.GetProperty("Value").GetProperty("_0").EnumerateArray()
                .Select(r => r.GetProperty("RESOURCE_TYPE").GetString());
            Assert.Equal(["GEM", "GLD"], codes);
        }
    }

    [Theory]
    [InlineData("nobody.knows_this", "[]", "{}")]
    [InlineData("open_chest__lua__", """{"any":"text"}""", """{"_0":"{}"}""")]
    [InlineData("lua.call_server", """[{"CallUrl":"shop","Data":"{}"}]""", """{"_0":{"CallUrl":"shop","Data":"{}"}}""")]
    public void Unknown_calls_and_scripts_are_answered(string method, string arguments, string value)
    {
        client.Open().SignIn(world.CreatePlayer());
        client.Call(2001, method, arguments);
        Assert.Equal($$"""{"Err":null,"Value":{{value}}}""", client.ReadReplyText().Text);
        Assert.Equal(method == "lua.call_server" ? [] : [method], world.Server.UnansweredCalls);
        world.AllowsUnansweredCalls = true;
    }

    [Fact]
    public void A_call_that_fails_carries_its_error()
    {
        client.Open();
        client.Call(2001, "user.get_user_info");   // Fails, because nobody has signed in.
        // Fails, because this player doesn't exist.
        client.Call(2002, "user.cipher_login", """[5,"",1,"tester","",""]""", 1);
        client.Call(2003, "user.cipher_login", "oops", 0);
        Assert.Equal([7002, 7001, 1018], Enumerable.Range(0, 3)
            .Select(_ => client.ReadReply().Body.GetProperty("Err").GetProperty("ErrorCode").GetInt32()));
    }

    [Fact]
    public void Nothing_is_lost_or_doubled_over_two_cuts()
    {
        var echo = new Echo();
        world.Server.Proxy.Serve(5, echo);
        var userSeq = world.CreatePlayer();
        var arrived = (ulong)client.Open().Call(1, "user.cipher_login", $"""[{userSeq},"",1,"tester","",""]""");
        client.ReadReply();
        client.SendSyn(9, 5, []);
        client.ReadUntil(SynAck);

        arrived += (ulong)client.SendData(9, [1, 2, 3]);
        client.ReadUntil(Data);
        Switches.Received.CutAfter(5);   // Cut the connection while the server is receiving the next packet.
        client.SendData(9, [4, 5, 6]);
        client.ReadToEnd();
        echo.Connection!.Send([7]);

        client.Connect().SendResyn();
        Assert.Equal([.. U64(client.Cookie), .. U64(arrived)], client.ReadUntil(ResynAck));
        arrived += (ulong)client.SendData(9, [4, 5, 6]);
        client.ReadUntil(Data);
        client.ReadUntil(Data);

        // The ping tells how many bytes the client has received since it reconnected. The pong does the same for the
        // server.
        client.Send(Ping, U32(5 + 7));
        Assert.Equal([.. U32(5 + 7), .. U32(7)], client.ReadUntil(Pong));

        Switches.Sent.CutAfter(2);   // Cut the connection while the server is sending the next packet.
        arrived += (ulong)client.SendData(9, [8]);
        client.ReadToEnd();
        client.Connect().SendResyn();
        Assert.Equal([.. U64(client.Cookie), .. U64(arrived)], client.ReadUntil(ResynAck));
        client.ReadUntil(Data);
        client.Send(Ping, U32(5));
        // The second number acknowledges bytes from the client. It is 0, because `ResynAck` has already acknowledged
        // all of them.
        Assert.Equal([.. U32(5), .. U32(0)], client.ReadUntil(Pong));
        Assert.Equal([1, 2, 3, 7, 4, 5, 6, 8], client.Stream(9));
    }

    [Fact]
    public void A_client_that_asks_for_much_at_once_gets_all_of_it_as_it_acknowledges()
    {
        // Together, the answers contain many times as much data as the server sends without an acknowledgement.
        const int questions = 500, answer = 64 * 1024;
        var echo = new Echo { Times = answer };
        world.Server.Proxy.Serve(5, echo);
        client.Open().SendSyn(9, 5, []);
        client.ReadUntil(SynAck);
        for (var i = 0; i < questions; i++)
            client.SendData(9, [1]);
        Patience.Until(() => echo.Answers > 0);
        Thread.Sleep(300);
        Assert.InRange(echo.Answers, 1, 150);   // The server keeps a copy of each answer until then.
        for (var received = 0L; received < (long)questions * answer; client.Stream(9).Clear())
        {
            client.ReadUntil(Data);
            received += client.Stream(9).Count;
            if (received % (16 * answer) == 0)
                client.Acknowledge();
        }
    }

    // At 10 KB/s, a client receives three of these answers between two checks. The reply to its ping comes behind all of
    // them, and until then it sends nothing.
    [Fact]
    public void A_client_on_a_slow_line_is_not_taken_for_a_vanished_one()
    {
        const int answers = 27;
        using var slow = new BareClient(world.Server) { ReceiveBuffer = 8192 };
        var echo = new Echo { Times = 16_000 };
        world.Server.Proxy.Serve(5, echo);
        slow.Open().SendSyn(9, 5, []);
        slow.ReadUntil(SynAck);
        for (var i = 0; i < answers; i++)
            slow.SendData(9, [1]);
        Patience.Until(() => echo.Answers == answers);
        slow.Send(Ping, U32(0));
        for (var i = 1; i <= answers; i++)
        {
            slow.ReadUntil(Data);
            if (i % 3 == 0)
                world.Server.Proxy.CheckSilence();
        }
        slow.ReadUntil(Pong);
        slow.Send(Ping, U32(0));
        slow.ReadUntil(Pong);
    }

    // Such a client's acknowledgements come behind everything that it has queued before.
    [Fact]
    public void A_client_that_sends_much_at_once_is_read_to_the_end()
    {
        const int blocks = 340, size = 50_000;
        world.Server.Proxy.Serve(5, new Echo());
        client.Open().SendSyn(9, 5, []);
        client.ReadUntil(SynAck);
        var sending = Task.Run(() =>
        {
            for (var i = 0; i < blocks; i++)
                client.SendData(9, new byte[size]);
            client.Acknowledge();
        }, TestContext.Current.CancellationToken);
        for (var block = 0; block < blocks; block++)
        {
            client.ReadUntil(Data);
            if (sending.IsCompleted)
                client.Acknowledge();
        }
    }

    [Fact]
    public void Connections_open_and_close_on_their_own()
    {
        var echo = new Echo();
        world.Server.Proxy.Serve(5, echo);
        client.Open();
        client.SendSyn(9, 6, []);
        Assert.Equal([9, .. U32(1)], client.ReadUntil(SynFailed));   // There is no server with this id.
        client.SendSyn(9, 5, []);
        Assert.Equal([.. U64(client.Cookie), .. U32(5), 9, 0], client.ReadUntil(SynAck));

        // The server ignores this request to close the connection, because the cookie is wrong.
        client.Send(Fin, [.. U64(client.Cookie + 1), 9]);
        client.Send(Fin, [.. U64(client.Cookie), 9]);
        Assert.Equal([.. U64(client.Cookie), 9], client.ReadUntil(Fin));
        Patience.Until(() => echo.IsClosed);

        client.Call(2001, "user.quit");
        Assert.Equal(2001, client.ReadReply().Id);
    }

    [Fact]
    public void A_stranger_gets_no_session()
    {
        client.Connect().SendSyn(Api, 0, [1, .. new byte[512]]);
        client.SendSyn(Api, 0, []);
        client.SendSyn(Api, 5, []);
        Assert.Equal([SynFailed, SynFailed, SynFailed], Enumerable.Range(0, 3).Select(_ => client.Read().Code));
        client.SendResyn();
        Assert.Equal(U32(2000), client.ReadUntil(ResynFailed));

        // The length of the body is -1, so the server can't find the next request and must close the connection.
        client.Open().SendData(Api, [.. U16(2001), .. U16(1), 65, 0, .. U32(uint.MaxValue)]);
        Assert.Equal(Api, client.ReadUntil(Fin)[8]);
    }

    // A player may give this port to `--server` instead of the one for the content.
    [Fact]
    public void A_web_request_is_not_kept_waiting()
    {
        using var web = new TcpClient { ReceiveTimeout = 20_000 };   // A silent link ends in any case, after half a minute.
        web.Connect(IPEndPoint.Parse(world.Server.ProxyAddress));
        web.GetStream().Write("GET /content HTTP/1.1\r\n\r\n"u8);
        Assert.Equal(-1, web.GetStream().ReadByte());
    }

    [Fact]
    public void A_world_at_all_addresses_can_be_entered_by_IPv4_and_IPv6()
    {
        Assert.SkipUnless(Socket.OSSupportsIPv6, "This system has no IPv6.");
        using var open = new TestWorld(options => options with { Address = IPAddress.IPv6Any });
        Assert.Contains("AllWorldList", open.Info("prelogin"));   // at the address that the world names
        foreach (var address in (IPAddress[])[IPAddress.Parse(open.Server.ProxyAddress.Split(':')[0]), IPAddress.IPv6Loopback])
        {
            using var socket = new TcpClient(address.AddressFamily);
            socket.Connect(address, open.Server.Proxy.Port);
        }
    }

    [Fact]
    public void Pushes_reach_the_player_they_are_for()
    {
        var (mine, other) = (world.CreatePlayer(), world.CreatePlayer("other", "갈대"));
        client.Open().Call(2001, "user.cipher_login", $"""[{mine},"",1,"tester","",""]""", 1);
        client.ReadReply();
        world.Server.Push(new("M"), other);
        world.Server.Push(new("USER_RESOURCE_CHANGE", "GLD") { LongValue = 1L << 40 }, mine);
        var (id, _, push) = client.ReadReply();
        Assert.Equal((1000, "USER_RESOURCE_CHANGE", 1L << 40),
            (id, push.GetProperty("Type").GetString(), push.GetProperty("LongValue").GetInt64()));

        using var second = new BareClient(world.Server);
        second.Open().Call(2001, "user.cipher_login", $"""[{mine},"",1,"tester","",""]""", 1);
        Assert.Equal("DUPLICATE_LOGIN", client.ReadReply().Body.GetProperty("Type").GetString());
        Assert.Equal(2001, second.ReadReply().Id);
    }

    [Fact]
    public void Guests_hear_that_the_owner_closes_the_world()
    {
        using var shared = new TestWorld(options => options with { IsShared = true });
        using var guest = new BareClient(shared.Server).Open().SignIn(shared.CreatePlayer());
        shared.Restart();
        while (guest.ReadReply().Body.GetProperty("Type").GetString() != "OP_KICKED")
        {
        }
    }

    [Fact]
    public void Pushes_reach_a_client_that_has_closed_its_connection_and_opened_it_again()
    {
        client.Open();
        // The server can't reply during this transaction. Meanwhile, the client closes its connection and opens it
        // again.
        world.Server.Store.Use(_ =>
        {
            client.Call(1, "user.nothing");
            client.Send(Fin, [.. U64(client.Cookie), Api]);
            client.SendSyn(Api, 0, client.WrapKey());
            client.ReadUntil(SynAck);
        });
        client.Call(2, "user.nothing");
        Assert.Equal(2, client.ReadReply().Id);
        world.Server.Push(new("HELLO"));
        Assert.Equal(1000, client.ReadReply().Id);
    }

    [Fact]
    public void Switches_make_the_next_answers_differ()
    {
        client.Open();
        Switches.Next(new() { Method = "user.quit", ErrorCode = 1023, ErrorMsg = "나중에" });
        Switches.Next(new() { Method = "user.quit", Body = "{not json" });
        Switches.Next(new() { Method = "user.give_up", Never = true });
        var late = new TaskCompletionSource();
        Switches.Next(new() { Method = "user.do_dice", After = late.Task });
        foreach (var (method, id) in new[] { "user.quit", "user.quit", "user.give_up", "user.do_dice",
            "user.quit" }.Select((m, i) => (m, i)))
            client.Call((ushort)(2001 + id), method);
        Assert.Equal((2001, 0, """{"Err":{"ErrorType":1,"ErrorCode":1023,"ErrorMsg":"나중에"},"Value":{}}"""),
            client.ReadReplyText());
        Assert.Equal((2002, 0, "{not json"), client.ReadReplyText());
        Assert.Equal(2005, client.ReadReply().Id);
        late.SetResult();
        // No reply to call 2003 may arrive, because the server was told to drop it.
        Assert.Equal(2004, client.ReadReply().Id);

        Switches.ShuffleReplies(9);
        for (ushort id = 1; id <= 10; id++)
            client.Call(id, "user.quit");
        var ids = Enumerable.Range(0, 10).Select(_ => client.ReadReply().Id).ToArray();
        Assert.Equal(Enumerable.Range(1, 10), ids.Order());
        Assert.NotEqual(ids.Order(), ids);
        Assert.Equal(10, ids[^1]);

        Switches.ShuffleReplies(2);
        client.Call(11, "user.quit");
        Switches.Clear();
        Assert.Equal(11, client.ReadReply().Id);

        Switches.RefuseResyn(2000);
        world.Server.Proxy.CutLinks();
        client.ReadToEnd();
        client.Connect().SendResyn();
        Assert.Equal(U32(2000), client.ReadUntil(ResynFailed));
        Switches.RefuseSyn(77);
        client.Connect().SendSyn(1, 0, client.WrapKey());
        Assert.Equal([1, .. U32(77)], client.ReadUntil(SynFailed));
    }

    [Fact]
    public void Of_many_clients_in_one_household_those_that_acknowledge_least_lose_their_sessions()
    {
        const int own = 3 << 20;   // the bytes that each client is sent
        world.Server.Proxy.MostUnacknowledged = 3 * own;
        var echo = new Echo { Times = own };
        world.Server.Proxy.Serve(5, echo);
        var clients = Enumerable.Range(0, 6).Select(_ => new BareClient(world.Server).Open()).ToList();
        foreach (var one in clients)
        {
            one.SendSyn(9, 5, []);
            one.ReadUntil(SynAck);
            var answers = echo.Answers;
            one.SendData(9, [1]);
            Patience.Until(() => echo.Answers > answers);
        }
        client.Open();
        Patience.Until(() => world.Server.Proxy.SessionCount == 1 + 2);   // Three would exceed the limit with their overhead.
        client.Call(1, "user.get_user_info");
        Assert.Equal(1, client.ReadReply().Id);
        clients.ForEach(one => one.Dispose());
    }

    // Much data is on its way to the client. He can't ping before he has got the reply to his last ping, which comes after it.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_silent_client_loses_its_link_unless_it_takes_what_is_sent_to_it(bool takesIt)
    {
        var echo = new Echo { Times = 12 << 20 };
        world.Server.Proxy.Serve(5, echo);
        client.Open().SendSyn(9, 5, []);
        client.ReadUntil(SynAck);
        client.SendData(9, [1]);
        Patience.Until(() => echo.Answers > 0);
        if (!takesIt)
            client.Send(Ping, U32(0));   // The server stops reading after this, until the client has taken more.
        void Check()
        {
            Thread.Sleep(20);
            world.Server.Proxy.CheckSilence();
        }
        if (!takesIt)
            Patience.Until(() =>
            {
                Check();
                return world.Server.Proxy.LinkCount == 0;
            });
        else
            for (int received = 0, frames = 1; received < echo.Times; frames++)
            {
                client.ReadUntil(Data);
                received += client.Stream(9).Count;
                client.Stream(9).Clear();
                if (received < echo.Times / 3 && frames % 5 == 0)
                    Check();
            }
    }

    sealed class Echo : IConnectionServer, IConnectionEnd
    {
        public VirtualConnection? Connection;
        public volatile bool IsClosed;
        public int Times = 1;
        public volatile int Answers;

        public IConnectionEnd Accept(VirtualConnection connection)
        {
            Connection = connection;
            return this;
        }

        public Task Receive(ReadOnlyMemory<byte> bytes)
        {
            Connection!.Send(Times == 1 ? bytes.Span : new byte[Times]);
            Answers++;
            return Task.CompletedTask;
        }

        public void Closed() => IsClosed = true;
    }
}
