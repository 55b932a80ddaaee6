using System.IO.Compression;
using System.Net;
using System.Net.Http.Json;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace Larkfield.Tests.Server;

public sealed class InfoAndContentTests : IDisposable
{
    readonly TestWorld world = new(options => options with { ControlPort = 0, ServerInfo = info => info.NOTIFY_YN = "Y" });

    public void Dispose() => world.Dispose();

    JsonElement Ask(string request, params (string, string)[] fields)
        => JsonDocument.Parse(world.Info(request, fields)).RootElement;
    string Get(string path) => world.Http.GetStringAsync(world.Server.ContentAddress + path).Result;
    HttpResponseMessage Fetch(string path) => world.Http.GetAsync(world.Server.ContentAddress + path).Result;

    string AddContent(string kind, string name, byte[] content)
    {
        Directory.CreateDirectory(Path.Combine(world.Content, kind));
        File.WriteAllBytes(Path.Combine(world.Content, kind, name), content);
        return name;
    }

    [Fact]
    public void Server_information_names_the_other_addresses()
    {
        AddContent("manifest", "android-abc123.txt", "{}"u8.ToArray());
        AddContent("", "version", "1.3.0"u8.ToArray());
        world.Server.Switches.Next(new() { OnlyCalls = true, ErrorCode = 6044 });   // which is no valid HTTP status
        world.Server.Switches.Next(new() { Method = "/info/prelogin", ErrorCode = 1010 });
        var info = JsonSerializer.Deserialize<Dictionary<string, string>>(
            Get("/conf/android/release/1.2.3/server_info.conf?1700000000"))!;
        Assert.Equal(("1.2.3", "1.3.0", "Y"), (info["MIN_VERSION"], info["MAX_VERSION"], info["NOTIFY_YN"]));
        Assert.Equal("1010", world.Http.GetStringAsync($"http://{info["SERVER_ADDR"]}/info/prelogin?id=a&where=HV").Result);
        Assert.Equal("{}", world.Http.GetStringAsync(info["MANIFEST_URL"]).Result);
    }

    [Fact]
    public void Files_come_plain_or_packed_and_from_nowhere_else()
    {
        var database = Encoding.UTF8.GetBytes(string.Join(',', Enumerable.Range(0, 5000)));
        var hash = Convert.ToHexStringLower(SHA256.HashData(database));
        AddContent("resource", hash, database);
        AddContent("ab", hash, database);
        AddContent("ab", hash + ".db", database);
        AddContent("ab", hash + ".db.pack", [1, 2, 3]);
        File.WriteAllText(Path.Combine(world.Folder, "secret"), "secret");

        using var packed = new BrotliStream(Fetch($"/resource/{hash}").Content.ReadAsStream(), CompressionMode.Decompress);
        Assert.Equal(hash, Convert.ToHexStringLower(SHA256.HashData(packed)));
        Assert.Equal(database, Fetch($"/ab/android/1.0.0/{hash}").Content.ReadAsByteArrayAsync().Result);
        Assert.Equal([1, 2, 3], Fetch($"/ab/android/1.0.0/{hash}.db.pack").Content.ReadAsByteArrayAsync().Result);
        Assert.Equal(HttpStatusCode.NotFound, Fetch($"/ab/android/1.0.0/{hash}.pack").StatusCode);
        Assert.Equal(HttpStatusCode.OK,
            world.Http.Send(new(HttpMethod.Head, $"{world.Server.ContentAddress}/ab/android/1.0.0/{hash}")).StatusCode);
        foreach (var path in new[]
        {
            "/resource/..%2F..%2Fsecret", "/manifest/..%2F..%2Fsecret", "/ab/android/1.0.0/..%2F..%2Fsecret"
        })
            Assert.Equal(HttpStatusCode.NotFound, Fetch(path).StatusCode);

        using var client = new BareClient(world.Server);
        client.Open().Call(2001, "resource.get_resource_info2", """["ko"]""");
        Assert.Equal(hash, client.ReadReply().Body.GetProperty("Value").GetProperty("_0").GetString());
    }

    [Fact]
    public void A_player_is_made_once_and_outlives_a_restart()
    {
        var userSeq = world.CreatePlayer("me", "종달새");
        using (var client = new BareClient(world.Server))
        {
            client.Open().Call(2001, "user.cipher_login", $"""[{userSeq},"",1,"me","",""]""", 1);
            client.Call(2002, "user.set_game_option", """["REJECT_PARTY"]""");
            client.ReadReply();
            client.ReadReply();
        }
        world.Restart();

        var worlds = Ask("prelogin", ("id", "me"), ("where", "HV"));
        var player = Assert.Single(worlds.GetProperty("UserWorldList").EnumerateArray());
        Assert.Equal((userSeq, 1, "종달새"),
            (player.GetProperty("USER_SEQ").GetInt64(), player.GetProperty("WORLD_ID")
                .GetInt32(), player.GetProperty("USER_NAME").GetString()));
        Assert.Equal("종달새", Ask("getlastloginuser", ("pid", "me")).GetProperty("USER_NAME").GetString());
        Assert.Equal("1025", world.Info("getuserseq", ("userId", "me"), ("worldId", "1"), ("name", "다른새")));

        using var again = new BareClient(world.Server);
        again.Open().Call(2001, "user.cipher_login", $"""[{userSeq},"",1,"me","",""]""", 1);
        Assert.Equal("Y", again.ReadReply().Body.GetProperty("Value").GetProperty("_0").GetProperty("REJECT_PARTY").GetString());
    }

    [Theory]
    [InlineData("새", "1014")]
    [InlineData("아홉글자가넘는이름", "1014")]
    [InlineData("새 들판", "1013")]
    [InlineData("\u0410nna", "1013")]   // The first letter is the Cyrillic А, which looks like the Latin A.
    [InlineData("Ａnna", "1013")]
    [InlineData("gm새벽", "1013")]
    [InlineData("운영자", "1013")]
    [InlineData("종달새", "1009")]
    public void Names_that_are_refused(string name, string code)
    {
        world.CreatePlayer();
        Assert.Equal(code, world.Info("checkusername", ("worldId", "1"), ("name", name)));
    }

    [Fact]
    public void Each_of_the_four_worlds_lets_players_in_its_own_way()
    {
        var list = Ask("prelogin", ("id", "x"), ("where", "VL")).GetProperty("AllWorldList").EnumerateArray().ToArray();
        Assert.Equal(["RECOMMEND", "NORMAL", "CHECK", "NORMAL"], list.Select(w => w.GetProperty("WORLD_STATUS").GetString()));
        Assert.Equal("포화", list[3].GetProperty("STR_WORLD_STATUS").GetString());

        var entries = list.Select(
            w => Ask("getproxyserver", ("pid", "x"), ("worldId", w.GetProperty("WORLD_ID").ToString()))).ToArray();
        Assert.Equal([world.Server.ProxyAddress, world.Server.ProxyAddress, "CHECK", world.Server.ProxyAddress],
            entries.Select(e => e.GetProperty("RESULT").GetString()));
        Assert.Equal(["", "", list[2].GetProperty("CHECK_MESSAGE").GetString(), "MAX"],
            entries.Select(e => e.GetProperty("DATA").GetString()));
    }

    [Fact]
    public void The_queue_of_a_full_world_falls_to_nothing()
    {
        using var shortQueue =
            new TestWorld(options => options with { QueueLength = 3, QueueStep = TimeSpan.FromMilliseconds(50) });
        using var client = new BareClient(shortQueue.Server);
        client.Open().Call(2001, "user.ready_user", "[0,4]");
        var counts = new List<int> { First(client.ReadReply().Body) };
        while (counts[^1] > 0)
        {
            client.Call(2002, "user.get_ready_user_count");
            counts.Add(First(client.ReadReply().Body));
        }
        Assert.Equal(3, counts[0]);
        Assert.Equal(counts.OrderDescending(), counts);

        static int First(JsonElement reply) => reply.GetProperty("Value").GetProperty("_0").GetInt32();
    }

    [Fact]
    public void Switches_work_from_another_process()
    {
        using var client = new BareClient(world.Server);
        client.Open();
        void Set(string name, object value)
            => Assert.Equal(HttpStatusCode.OK,
                world.Http.PostAsJsonAsync($"{world.Server.ControlAddress}/{name}", value).Result.StatusCode);

        Set("next", new { method = "user.quit", errorCode = 5, type = 2 });
        Set("push", new { type = "M", msg = "안녕" });
        client.Call(2001, "user.quit");
        Assert.Equal("안녕", client.ReadReply().Body.GetProperty("Msg").GetString());
        Assert.Equal((2001, 2), client.ReadReply() is var reply ? (reply.Id, reply.Type) : default);

        Set("silent", true);
        client.Call(2002, "user.quit");
        Set("raw", new byte[] { 1, 0, 11 });
        Set("silent", false);
        Assert.Equal(11, client.Read().Code);
        Assert.Equal(2002, client.ReadReply().Id);
        Set("cut", new { });
        client.ReadToEnd();
    }
}
