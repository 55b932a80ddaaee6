using System.Buffers.Text;
using System.Net;
using System.Net.Sockets;
using System.Reflection;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using Larkfield.LocalWorld;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Server;

/// <summary>Tests that a malicious client can't harm the server or other players.</summary>
[Takes(seconds: 35)]
public sealed class StrangerTests : WorldTest
{
    static readonly string[] StartUpCalls =
    [
        "resource.get_resource_info2", "user.cancel_ready", "user.cipher_login", "user.get_lastlogin_user",
        "user.get_ready_user_count", "user.quit", "user.ready_user",
    ];

    static readonly string LongText = $"\"{new string('가', 2000)}\"";

    // Invalid arguments: wrong types, negative numbers and huge numbers.
    static readonly string[] Nonsense =
    [
        "null", "true", "\"text\"", "\"\\ud800\"", LongText, "0.5", "{}", "[null]", "[[]]",
        "-1", $"{int.MinValue}", $"{long.MinValue}", "[-1]", """{"1":-1}""", """{"":{"1":-1}}""",
        $"{int.MaxValue}", "4294967297", $"{long.MaxValue}", "1e400", $"[{int.MaxValue}]", $$"""{"1":{{int.MaxValue}}}""",
    ];

    // Returns argument lists for the call that contain invalid values or are too short.
    static IEnumerable<string> HostileArguments(ClientCall call, Func<ParameterInfo, string?>? ownValue = null)
    {
        var usual = call.Parameters.Select(p => ownValue?.Invoke(p)
            ?? (p.ParameterType == typeof(bool) ? "false" : p.ParameterType.IsPrimitive ? "1" : "null")).ToArray();
        IEnumerable<IEnumerable<string>> lists =
        [
            [],
            usual.SkipLast(1),
            .. Nonsense.Select(value => usual.Select(_ => value)),
            .. Nonsense.SelectMany(value => usual.Select((_, place) => usual.Select((other, i) => i == place ? value : other))),
        ];
        return lists.Select(list => $"[{string.Join(',', list)}]").Concat(["", "{}", "7", "[1,"]).Distinct();
    }

    [Fact]
    public void No_call_with_any_arguments_breaks_a_handler_or_makes_money()
    {
        Local.AllowsUnansweredCalls = true;
        var otherSeq = Local.CreatePlayer("other", "갈대");
        using var other = new BareClient(Server).Open().SignIn(otherSeq, "other");
        // Some calls may take the attachments of mails. Remove all mails, so that this isn't mistaken for a fault.
        Change(player => player.Mailbox().Mails.ForEach(player.Tx.Remove));
        rk.UserResource[] Balances(long userSeq) => Server.Call<RC.user.user_resource_list_res>(userSeq).list!;
        string Others() => JsonSerializer.Serialize(Balances(otherSeq), Json.Wire);
        var (before, othersBefore) = (Balances(UserSeq), Others());

        using var stranger = new BareClient(Server).Open();
        using var member = SignedInClient();
        foreach (var call in ClientCall.All.Values.OrderBy(call => call.Name, StringComparer.Ordinal))
        {
            foreach (var arguments in HostileArguments(call))
            {
                var what = $"{call.Name} {arguments[..Math.Min(100, arguments.Length)]}";
                var (early, late) = (stranger.Ask(call.Name, arguments), member.Ask(call.Name, arguments));
                Assert.True(BareClient.ErrorOf(early) != 0 || StartUpCalls.Contains(call.Name),
                    $"{what} is answered before the login");
                foreach (var reply in (JsonElement[])[early, late])
                {
                    var error = BareClient.ErrorOf(reply);
                    Assert.True(error != ERR_CODE_COMMON_SERVER_ERROR, $"{what} breaks its handler");
                    Assert.True(error == 0 || ErrString.ContainsKey(error), $"{what} gets an unknown error");
                    reply.GetProperty("Value").Deserialize(call.Reply, Json.Wire);
                }
            }
            Assert.All(Balances(UserSeq).Zip(before), pair => Assert.True(
                pair.First.ALL_AMT >= 0 && pair.First.ALL_AMT <= pair.Second.ALL_AMT,
                $"{call.Name} has changed {pair.First.RESOURCE_TYPE} to {pair.First.ALL_AMT}"));
            Assert.Equal(0, other.Try("user.get_user_info"));
            member.Acknowledge();
            stranger.Acknowledge();
        }
        Assert.Equal(othersBefore, Others());
        Assert.Equal(0, member.Try("user.get_user_info"));   // None of the calls may have signed this player out.
    }

    // Makes calls with invalid values, such as huge counts, for items that the player owns. Some calls are normal
    // sales, so the player may earn a little.
    [Fact]
    public void No_call_about_the_players_own_things_breaks_a_handler_or_makes_a_fortune()
    {
        const long Fortune = 10_000_000;
        Local.AllowsUnansweredCalls = true;
        var heroSeq = Read(player => player.MainHero!.Seq);
        var kinds = Server.Tables.All<rk.Item>().DistinctBy(row => row.TAB_TYPE).Select(row => row.ITEM_IDX).ToList();
        Assert.True(kinds.Count > 1);
        using var client = SignedInClient();
        var calls = ClientCall.All.Values.Where(call => Server.Features.Handlers.ContainsKey(call.Name)
            && !StartUpCalls.Contains(call.Name) && call.Parameters.Any(p => p.ParameterType == typeof(long)));
        foreach (var call in calls.OrderBy(call => call.Name, StringComparer.Ordinal))
            foreach (var itemIdx in kinds)
            {
                var itemSeq = Read(player => StockBag(player, itemIdx));
                string? OwnValue(ParameterInfo parameter) => parameter.ParameterType != typeof(long) ? null
                    : Regex.IsMatch(parameter.Name!, "unit|hero", RegexOptions.IgnoreCase) ? $"{heroSeq}" : $"{itemSeq}";
                foreach (var arguments in HostileArguments(call, OwnValue))
                    Assert.True(client.Try(call.Name, arguments) != ERR_CODE_COMMON_SERVER_ERROR,
                        $"{call.Name} {arguments[..Math.Min(100, arguments.Length)]} with item {itemIdx} breaks its handler");
                Assert.All(Server.Call<RC.user.user_resource_list_res>(UserSeq).list!, resource => Assert.True(
                    resource.ALL_AMT is >= 0 and < Fortune, $"{call.Name} has made {resource.ALL_AMT} {resource.RESOURCE_TYPE}"));
                Assert.All(Read(player => player.Get<Bag>().Items.Select(item => (long)item.Count).ToList()),
                    count => Assert.InRange(count, 1, Fortune));
                client.Acknowledge();
            }
    }

    // Returns the `Seq` of an item of this kind in the player's bag. Adds the item first if there is none.
    static long StockBag(Player player, int itemIdx)
    {
        var bag = player.Get<Bag>();
        if (bag.Items.All(item => item.ItemIdx != itemIdx))
            player.Grant(Goods.Item(itemIdx), new("START"), WhenFull.Exceed);
        return bag.Items.First(item => item.ItemIdx == itemIdx).Seq;
    }

    [Theory]
    [InlineData("[4294967297,0]")]
    [InlineData("[-1,0]")]
    [InlineData("[\"1001\",0]")]
    [InlineData("[]")]
    public void A_field_that_is_no_number_of_a_field_is_not_entered(string arguments)
    {
        using var client = SignedInClient();
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, client.Try("user.enter_field", arguments));
        Assert.Equal(0, Read(player => player.Stage));
    }

    [Fact]
    public void Odd_names_of_methods_are_answered_and_their_neighbours_run_once()
    {
        Local.AllowsUnansweredCalls = true;
        using var client = new BareClient(Server).Open();
        string[] names = [$"user{string.Concat(Enumerable.Repeat("[]", 16_000))}.x", "user&&.x"];
        Assert.All(names, name => Assert.Equal(ERR_CODE_USER_NOT_LOGIN, client.Try(name)));

        client.SignIn(UserSeq).SendData(BareClient.Api,
            [.. client.Request(2, "user.set_game_option", """["REJECT_PARTY"]"""),
                .. client.Request(3, names[0]), .. client.Request(4, names[1])]);
        Assert.Equal([2, 3, 4], Enumerable.Range(0, 3).Select(_ => client.ReadReply().Id));
        Assert.Equal(0, client.Try("user.get_field"));
        Assert.Empty(client.Pushes);
        Assert.Single(Read(player => player.Options));
    }

    // Tests the login tokens that the client creates. They can be intercepted, because `verify_token` sends them
    // unencrypted.
    [Fact]
    public void A_token_opens_one_world_once_and_only_the_device_that_came_first_makes_them()
    {
        var (device, thief) = (new PublisherState { playerId = "tester" }, new PublisherState { playerId = "tester" });
        Cert.connectCert = OtherWorldsCertificate();
        var elsewhere = LoginToken.Next(device);
        Cert.connectCert = File.ReadAllBytes(Server.CertificateFile);
        var (skipped, spent) = (LoginToken.Next(device), LoginToken.Next(device));
        using (var first = new BareClient(Server).Open().SignIn(UserSeq, token: spent))
        {
            Assert.Equal(0, first.Try("user.verify_token", $"""["","tester","{spent}"]"""));
            Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, first.Try("user.verify_token", $"""["","tester","{skipped}"]"""));
        }
        Local.Restart();
        var (next, parts) = (LoginToken.Next(device), spent.Split('.'));
        parts[0] = next.Split('.')[0];
        using var client = new BareClient(Server).Open();
        foreach (var wrong in (string[])
            [spent, skipped, elsewhere, LoginToken.Next(thief), string.Join('.', parts), next[..^4], "...", "another", ""])
            Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN,
                client.Try("user.cipher_login", $"""[{UserSeq},"",1,"tester","","{wrong}"]"""));
        Assert.Equal(ERR_CODE_USER_NOT_LOGIN, client.Try("user.get_user_info"));
        client.SignIn(UserSeq, token: next);
    }

    [Fact]
    public void The_id_of_a_new_player_opens_a_world_to_nobody_else()
    {
        Cert.connectCert = File.ReadAllBytes(Server.CertificateFile);
        var device = new PublisherState();
        device.playerId = LoginToken.NewPlayerId(device);
        var seq = Local.CreatePlayer(device.playerId, "까치");
        using var client = new BareClient(Server).Open();
        int SignIn(string token) => client.Try("user.cipher_login", $"""[{seq},"",1,"{device.playerId}","","{token}"]""");
        Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, SignIn(LoginToken.Next(new() { playerId = device.playerId })));
        Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, SignIn(""));
        Assert.Equal(0, SignIn(LoginToken.Next(device)));
    }

    string ChooseName(string pid, string name) => Local.Info("getuserseq", ("userId", pid), ("worldId", "1"), ("name", name));

    [Fact]
    public void Choosing_a_name_for_somebody_elses_account_makes_no_player_there()
    {
        Cert.connectCert = File.ReadAllBytes(Server.CertificateFile);
        var victim = new PublisherState { playerId = "victim" };
        var replies = new[] { "바보", "달래", "멍청이" }.Select(name => ChooseName("victim", name)).ToList();
        Assert.Empty(JsonElement.Parse(Local.Info("prelogin", ("id", "victim"))).GetProperty("UserWorldList").EnumerateArray());
        using var client = new BareClient(Server).Open();
        int SignIn(string reply) => client.Try("user.cipher_login",
            $"""[{JsonElement.Parse(reply).GetProperty("USER_SEQ")},"",1,"victim","","{LoginToken.Next(victim)}"]""");
        Assert.Equal(0, SignIn(replies[1]));
        Assert.Equal(ERR_CODE_COMMON_WORLD_ACCOUNT_ALREADY_EXISTS, SignIn(replies[2]));
        Assert.Equal("달래", Server.Store.Use(tx => Player.OfAccount(tx, "victim").Single().Name));
        Assert.Equal($"{ERR_CODE_COMMON_WORLD_ACCOUNT_ALREADY_EXISTS}", ChooseName("victim", "솔이"));
    }

    [Fact]
    public void A_chosen_name_waits_ten_minutes_for_the_first_login()
    {
        var taken = $"{ERR_CODE_COMMON_NAME_ALREADY_EXISTS}";
        var late = ChooseName("a", "Dalle");
        Assert.Equal(taken, ChooseName("b", "DALLE"));
        Assert.NotEqual(taken, ChooseName("a", "Dalle"));   // for example after the connection was lost
        Time.Advance(TimeSpan.FromMinutes(11));
        var quick = ChooseName("b", "dalle");
        using var client = new BareClient(Server).Open();
        int SignIn(string pid, string reply)
            => client.Try("user.cipher_login", $"""[{JsonElement.Parse(reply).GetProperty("USER_SEQ")},"",1,"{pid}","",""]""");
        Assert.Equal(0, SignIn("b", quick));
        Assert.Equal(ERR_CODE_COMMON_NAME_ALREADY_EXISTS, SignIn("a", late));
        Assert.Equal(0, SignIn("a", ChooseName("a", "솔이")));
    }

    [Fact]
    public void Nobody_tries_all_ids()
    {
        using var client = new BareClient(Server).Open();
        // A wrong id is refused like a wrong token, so this call doesn't tell whose id it is.
        int SignIn(string pid, string token) => client.Try("user.cipher_login", $"""[{UserSeq},"",1,"{pid}","","{token}"]""");
        Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, SignIn("8123450000", ""));
        Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, SignIn("tester", "1.2.3.4"));
        Assert.Contains(Enumerable.Range(0, 400), id => Local.Info("prelogin", ("id", $"{8123450000 + id}"))
            == $"{ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR}");
        // The socket has no lookups of its own. The household gets a new one every 200 ms, so on a busy machine a few succeed.
        Assert.Contains(Enumerable.Range(0, 100), id => client.Try("user.get_lastlogin_user", $"[\"{8123450000 + id}\"]")
            == ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR);
    }

    // The server stores no secret for players who sign in without a token. So anybody could calculate a token for them,
    // and the server must reject it.
    [Fact]
    public void No_token_takes_the_account_of_a_player_who_signs_in_without_any()
    {
        using (SignedInClient())
        { }
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        byte[] Text(string token) => Encoding.UTF8.GetBytes($"tester\n{Server.Fingerprint}\n{token}");
        var token = $"1.{Base64Url.EncodeToString(key.ExportSubjectPublicKeyInfo())}";
        token += $".{Base64Url.EncodeToString(HMACSHA256.HashData(SHA256.HashData([]), Text(token)))}";
        token += $".{Base64Url.EncodeToString(key.SignData(Text(token), HashAlgorithmName.SHA256))}";
        using var client = new BareClient(Server).Open();
        Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN, client.Try("user.cipher_login", $"""[{UserSeq},"",1,"tester","","{token}"]"""));
        client.SignIn(UserSeq);
    }

    internal static byte[] OtherWorldsCertificate()
    {
        using var key = RSA.Create(2048);
        var request = new CertificateRequest("CN=other", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        using var certificate = request.CreateSelfSigned(DateTimeOffset.UnixEpoch, DateTimeOffset.MaxValue);
        return certificate.Export(X509ContentType.Cert);
    }

    // An earlier version sent the same token at every login, so others may have read it. It must no longer be accepted.
    [Fact]
    public void A_player_of_a_former_version_keeps_the_account_and_the_old_token_opens_nothing()
    {
        var device = new PublisherState { playerId = "tester", deviceKey = RandomNumberGenerator.GetBytes(32) };
        var lasting = Convert.ToHexStringLower(HMACSHA256.HashData(device.deviceKey, "tester"u8));
        var hash = Convert.ToBase64String(SHA256.HashData(Encoding.ASCII.GetBytes(lasting)));
        Server.Store.Use(tx => tx.World.Store.Database.Execute("INSERT INTO accounts (seq, data, Pid) VALUES (77, ?, 'tester')",
            $$"""{"Pid":"tester","TokenHash":"{{hash}}"}"""));
        Cert.connectCert = File.ReadAllBytes(Server.CertificateFile);
        var thief = new PublisherState { playerId = "tester", deviceKey = RandomNumberGenerator.GetBytes(32) };
        using var client = new BareClient(Server).Open();
        foreach (var wrong in (string[])[lasting, "", LoginToken.Next(thief), LoginToken.Next(new() { playerId = "tester" })])
            Assert.Equal(ERR_CODE_COMMON_INVALID_TOKEN,
                client.Try("user.cipher_login", $"""[{UserSeq},"",1,"tester","","{wrong}"]"""));
        client.SignIn(UserSeq, token: LoginToken.Next(device));
        // The server now knows the device's new `loginKey`, so the old `deviceKey` is no longer needed to sign in.
        device.deviceKey = null;
        client.SignIn(UserSeq, token: LoginToken.Next(device));
    }

    [Fact]
    public void Nobody_signs_in_as_a_lantern_doll_or_takes_its_account()
    {
        var doll = Server.Store.Use(tx => Doll.Find(tx, 29));
        using var client = new BareClient(Server).Open();
        Assert.Equal(ERR_CODE_USER_NO_INFO, client.Try("user.cipher_login", $"""[{doll},"",1,"doll:29","",""]"""));
        Assert.Equal($"{ERR_CODE_COMMON_INVALID_PARAMS}",
            Local.Info("getuserseq", ("userId", "doll:28"), ("worldId", "1"), ("name", "나그네")));
    }

    [Fact]
    public void A_connection_that_takes_the_id_of_the_calls_ends_the_players_stay()
    {
        using var client = SignedInClient();
        Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        client.SendSyn(BareClient.Api, Server.Battles.ServerOf(UserSeq), []);
        client.ReadUntil(BareClient.SynAck);
        Patience.Until(() => !Read(player => player.IsOnline));
        Assert.False(Server.Api.HasPeople);
    }

    // A player who has signed in can always resume a lost connection. Of clients that haven't signed in, only the
    // latest can.
    [Fact]
    public void Whose_line_breaks_comes_back_but_not_any_number_of_strangers()
    {
        using var player = SignedInClient();
        var visitors = Enumerable.Range(0, 60).Select(_ => new BareClient(Server).Open()).ToList();
        // Open the first client's connection a second time, without an encryption key, because the server already has
        // it.
        visitors[0].SendSyn(BareClient.Api, 0, []);
        visitors[0].ReadUntil(BareClient.SynAck);
        foreach (var client in visitors.Prepend(player))
        {
            // Wait for each step, so that the server sees the connections end in this order.
            client.Dispose();
            Patience.Until(() => Server.Proxy.LinkCount == 60);
            client.Connect();
            Patience.Until(() => Server.Proxy.LinkCount == 61);
        }
        visitors[^1].SendResyn();
        visitors[^1].ReadUntil(BareClient.ResynAck);
        Patience.Until(() => Server.Proxy.SessionCount <= 52);
        visitors[0].SendResyn();
        visitors[0].ReadUntil(BareClient.ResynFailed);
        player.SendResyn();
        player.ReadUntil(BareClient.ResynAck);
        Assert.Equal(0, player.Try("user.get_user_info"));
        visitors.ForEach(visitor => visitor.Dispose());
    }

    // Many players can share one internet connection, but they must not use up the server's places for everybody else.
    [Fact]
    public void One_household_fills_its_own_places_only()
    {
        var clients = new List<BareClient>();
        void Come(string from)
        {
            clients.Add(new BareClient(Server) { From = from });
            clients[^1].Open();
        }
        for (var i = 0; i < 2 * 60; i++)
            Come("127.0.0.2");
        Assert.ThrowsAny<IOException>(() =>
        {
            for (var i = 0; i < 60; i++)
                Come("127.0.0.2");
        });
        Come("127.0.0.3");
        clients.ForEach(client => client.Dispose());
    }

    [Fact]
    public void One_household_opens_a_limited_number_of_web_connections()
    {
        var idle = new List<Socket>();
        bool IsAnswered()
        {
            var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp) { ReceiveTimeout = 20_000 };
            idle.Add(socket);
            try
            {
                socket.Bind(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
                socket.Connect(IPAddress.Loopback, Server.Port);
                socket.Send("GET /info/prelogin HTTP/1.1\r\nHost: x\r\n\r\n"u8);
                return socket.Receive(new byte[1]) == 1;
            }
            catch (SocketException)
            {
                return false;
            }
        }
        for (var i = 0; i < 1000; i++)
            Assert.True(IsAnswered());
        Assert.False(IsAnswered());
        Assert.Contains("AllWorldList", Local.Info("prelogin", ("id", "x")));
        idle.ForEach(socket => socket.Dispose());
        Patience.Until(IsAnswered);
        idle.ForEach(socket => socket.Dispose());
    }

    [Fact]
    public void Sixty_of_one_school_can_begin_together_and_a_script_cant_fill_the_world()
    {
        var answers = Enumerable.Range(0, 160)
            .Select(i => Local.Info("getuserseq", ("userId", $"x{i}"), ("worldId", "1"), ("name", $"aa{i}"))).ToList();
        Assert.InRange(answers.Count(answer => answer != $"{ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR}"), 60, 110);
    }

    [Fact]
    public void A_second_login_on_one_session_signs_the_first_player_out()
    {
        var second = Local.CreatePlayer("other", "갈대");
        using var client = SignedInClient().SignIn(second, "other");
        Assert.Equal((false, true), Server.Store.Use(tx => (tx.GetPlayer(UserSeq).IsOnline, tx.GetPlayer(second).IsOnline)));
        Server.Push(new("M"), UserSeq);
        client.Try("user.get_field");
        Assert.Empty(client.Pushes);
    }

    [Handler(Script = "test.gold_cheat__lua__")]
    static string Cheat(Call call) => "{}";

    [Fact]
    public void Cheats_and_switches_are_off_unless_the_world_was_started_with_them()
    {
        using var client = SignedInClient();
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, client.Try("test.gold_cheat__lua__"));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, client.Try("vesper.level_up_Cheat"));
        Assert.Null(Server.ControlAddress);

        using var open = new TestWorld(options => options with { Cheats = true, ExtraFeatures = Features });
        using var developer = new BareClient(open.Server).Open().SignIn(open.CreatePlayer());
        Assert.Equal(0, developer.Try("test.gold_cheat__lua__"));
    }

    [Fact]
    public void A_huge_player_id_is_not_kept()
    {
        Assert.Equal($"{ERR_CODE_COMMON_INVALID_PARAMS}",
            Local.Info("getuserseq", ("userId", new('x', 65)), ("worldId", "1"), ("name", "갈대")));
        // It doesn't matter how the server refuses this call, but it must not create a player.
        Record.Exception(() => Local.CreatePlayer(new('x', 4 << 20), "갈대"));
        Assert.Equal(1, Server.Store.Use(tx => tx.All<Player>().Count()));
    }

    [Fact]
    public async Task A_client_that_floods_without_reading_is_held_up_or_cut_off()
    {
        // The server must stop reading before the client has sent this many bytes.
        const long Bound = 64 << 20;
        using var flooder = new BareClient(Server).Open();
        byte[] calls = [.. Enumerable.Repeat(flooder.Request(1, "user.get_user_info"), 2000).SelectMany(bytes => bytes)];
        long sent = 0;
        var flood = Task.Run(() => Record.Exception(() =>
        {
            while (sent < Bound)
                sent += flooder.SendData(BareClient.Api, calls);
        }));
        using var client = SignedInClient();
        Assert.Equal(0, client.Try("user.get_user_info"));
        await Task.WhenAny(flood, Task.Delay(TimeSpan.FromSeconds(3), TestContext.Current.CancellationToken));
        Assert.InRange(Volatile.Read(ref sent), 0, Bound - 1);
    }

    [Fact]
    public void A_session_that_never_acknowledges_ends()
    {
        using var client = SignedInClient();
        var news = new Push("M", Convert.ToBase64String(System.Security.Cryptography.RandomNumberGenerator.GetBytes(1 << 20)));
        for (var i = 0; i < 20; i++)
            Server.Push(news, UserSeq);
        Patience.Until(() => !Read(player => player.IsOnline));
    }

    [Theory]
    [InlineData("proxy.key")]
    [InlineData("proxy.cer")]
    public void A_damaged_key_or_certificate_locks_no_friends_out(string name)
    {
        var (file, known) = (Path.Combine(Local.Data, name), File.ReadAllBytes(Server.CertificateFile));
        File.WriteAllBytes(file, File.ReadAllBytes(file)[..200]);
        Local.Restart();
        using var friend = new BareClient(Server.ProxyAddress, known);
        friend.Open().SignIn(UserSeq);
    }
}
