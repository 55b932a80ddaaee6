using System.Collections.Concurrent;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Larkfield.Tests.Net;

[Collection(NetCollection.Name)]
public class SessionTests(WorldProcess world)
{
    const int Plain = 0, Cipher = 1, Packed = 2;

    [Fact]
    public void Fifty_cuts_at_random_places_lose_nothing_of_ten_megabytes_each_way()
    {
        const int Calls = 200, Size = 50_000, Cuts = 50;
        using var client = new NetClient(world.Certificate).SignIn(world);
        world.Switch("next", new { times = Calls, type = Plain });
        var sent = Enumerable.Range(0, Calls)
            .Select(i => i + ":" + Convert.ToBase64String(RandomNumberGenerator.GetBytes(Size * 3 / 4))).ToArray();
        var got = new List<string?>();

        // Cuts the connection after a random number of bytes, small enough that all cuts happen before the data ends.
        var random = new Random(1);
        void CutSomewhere()
            => world.Switch(random.Next(2) == 0 ? "cut-after-sent" : "cut-after-received",
                random.Next(1, Calls * Size / Cuts));
        CutSomewhere();
        for (var calls = 0; got.Count < Calls;)
        {
            for (; calls - got.Count < 8 && calls < Calls; calls++)
                RC.lua.call_server(client.Session, new() { CallUrl = sent[calls] },
                    (reply, error) => got.Add(error == null ? reply.ret?.CallUrl : "failed"));
            var (count, reconnects) = (got.Count, client.Reconnects);
            client.Until(() => got.Count > count || client.Reconnects > reconnects);
            if (client.Reconnects > reconnects && client.Reconnects < Cuts)
                CutSomewhere();
        }
        Assert.Equal(sent, got);
        Assert.Equal(Cuts, client.Reconnects);
    }

    [Fact]
    public void A_player_with_another_worlds_certificate_is_told_so()
    {
        using var client = new NetClient(Server.StrangerTests.OtherWorldsCertificate()).Connect(world);
        Assert.StartsWith(Prompt.Refused + "\n인증서가 이 월드의 것이 아닙니다.", client.NextPrompt());
    }

    [Fact]
    public void Each_of_a_thousand_calls_from_two_threads_hears_back_once_in_the_order_of_the_replies()
    {
        const int Each = 500;
        using var client = new NetClient(world.Certificate).SignIn(world);
        for (var i = 0; i < 2 * Each; i += 10)
            world.Switch("next", new { times = 10, type = i / 10 % 3 });
        world.Switch("shuffle-replies", 2 * Each);

        var got = new ConcurrentQueue<(string Asked, string? Answered, bool OnMainThread)>();
        var callers = "ab".Select(thread => Task.Run(() =>
        {
            for (var i = 0; i < Each; i++)
            {
                var text = $"{thread}{i}";
                RC.lua.call_server(client.Session, new() { CallUrl = text },
                    (reply, _) => got.Enqueue((text, reply.ret?.CallUrl, client.IsOnMainThread)));
            }
        })).ToArray();
        client.Until(() => got.Count >= 2 * Each);
        Task.WaitAll(callers);
        client.Frame(MainDataManager.RunMainActions);

        Assert.Equal(2 * Each, got.Count);
        Assert.All(got, call => Assert.Equal((call.Asked, call.Asked, true), call));
        Assert.Equal(world.Shuffled.Select(reply => (string?)JsonNode.Parse(reply)!["Value"]!["_0"]!["CallUrl"]),
            got.Select(call => call.Asked));
    }

    [Fact]
    public void Replies_and_pushes_of_every_type_keep_their_order_and_the_unreadable_ones_are_told_as_errors()
    {
        SocketManager.SetKey();
        using var client = new NetClient([]);
        var session = new Session(new Wire());
        var heard = new List<string>();
        for (var i = 1; i <= 8; i++)
        {
            var id = i;
            session.CallLua("f", Session.PacketType.NORMAL, "",
                (text, error) => heard.Add($"{id} {text ?? "none"} {error?.ErrorType} {error?.ErrorCode}".TrimEnd()));
        }
        var pipe = new VLPipeStream();
        var reading = Task.Run(() => session.OnRead2(pipe));
        void Send(int id, int type, string text) => SendBytes(id, type, Pack(type, text));
        void SendBytes(int id, int type, byte[] body)
            => pipe.Write([(byte)id, (byte)(id >> 8), (byte)type, .. BitConverter.GetBytes(body.Length), .. body]);

        Send(2002, Packed, """{"Value":{"_0":"둘"},"Err":null}""");
        Send(1000, Cipher, """{"Type":"CHECK_NEW_EVENT","LongValue":9007199254740993,"NoSuchField":[1]}""");
        Send(2001, Cipher, """{"Err":{"ErrorType":1,"ErrorCode":1002,"ErrorMsg":null},"Value":{"_0":null}}""");
        Send(2001, Plain, """{"Value":{"_0":"a second answer"}}""");
        Send(999, Cipher, "{}");
        Send(1000, Plain, "{broken");
        Send(1000, Plain, "null");
        Send(2003, 3, """{"Value":{"_0":"three"}}            """);
        Send(1000, Packed, """{"Type":"NO_SUCH_KIND"}""");
        Send(2004, Plain, """{"Value":{"_0":""");
        SendBytes(2005, Cipher, new byte[33]);
        SendBytes(2006, Packed, [0xFF, 1, 2]);
        Send(2007, Plain, "{}");
        SendBytes(2008, Plain, []);
        pipe.Close();
        Assert.True(reading.Wait(Patience.Limit));
        EventManager.VoidDelegate push = () => heard.Add("push");
        MainDataManager.AddEvent("CHECK_NEW_EVENT", push);
        client.Frame(MainDataManager.RunMainActions);
        MainDataManager.RemoveEvent("CHECK_NEW_EVENT", push);
        Assert.Equal(["2 둘", "push", "1 none 1 1002", "3 three",
            "4 none 100 1015", "5 none 100 1015", "6 none 100 1015", "7 none", "8 none 100 1015"], heard);
        Assert.Equal(2, client.Errors.Count(error => error.StartsWith("Not Contains CID Key: ", StringComparison.Ordinal)));
    }

    [Fact]
    public void Call_ids_go_round_past_those_that_still_wait()
    {
        var wire = new Wire();
        var session = new Session(wire);
        var told = 0;
        void Call() => session.CallLua("f", Session.PacketType.NORMAL, "", (_, _) => told++);
        for (var i = 0; i < 63_535; i++)
            Call();
        Assert.Equal(65_535, wire.LastCallId);
        Call();
        Assert.Equal(2000, wire.LastCallId);

        using var client = new NetClient([]);
        var pipe = new VLPipeStream();
        pipe.Write([0xD5, 0x07, 0, 2, 0, 0, 0, .. "{}"u8]);
        pipe.Close();
        session.OnRead2(pipe);
        Call();
        // The reply above has freed the call id 2005, so the new call must use it.
        Assert.Equal(2005, wire.LastCallId);
        client.Frame(MainDataManager.RunMainActions);
        Assert.Equal(1, told);
        Call();
        client.Frame(MainDataManager.RunMainActions);
        // All call ids were in use, so the session must have ended its oldest call with an error.
        Assert.Equal(2, told);
    }

    [Fact]
    public void What_is_read_after_the_end_of_a_session_never_reaches_the_next_one()
    {
        using var client = new NetClient([]);
        var session = new Session(new Wire());
        var heard = 0;
        session.CallLua("f", Session.PacketType.NORMAL, "", (_, _) => heard++);
        session.Disconnect();
        var pipe = new VLPipeStream();
        pipe.Write([0xD1, 0x07, 0, 2, 0, 0, 0, .. "{}"u8]);
        pipe.Close();
        session.OnRead2(pipe);
        client.Frame(MainDataManager.RunMainActions);
        Assert.Equal(0, heard);
    }

    [Fact]
    public void A_body_that_cannot_be_made_leaves_the_stream_whole()
    {
        var wire = new Wire();
        var session = new Session(wire);
        var key = SocketManager.GetKey();
        var holdsItself = new List<object>();
        holdsItself.Add(holdsItself);
        Assert.ThrowsAny<Exception>(
            () => session.CallAsList<Session.LuaRet>("f", Session.PacketType.NORMAL, (_, _) => { }, holdsItself));
        Assert.Equal(0, wire.Sent.Length);
        session.CallLua("f", Session.PacketType.CIPHER, "", (_, _) => { });
        Assert.Equal([0xD2, 0x07, 8, 0, .. "f__lua__"u8, 1, 32, 0, 0, 0], wire.Sent.ToArray()[..17]);
        Assert.Empty(TCPPacket.DecryptAES128CBC(key, wire.Sent.ToArray()[17..]));
        session.Disconnect();
        session.CallLua("f", Session.PacketType.NORMAL, "", (_, _) => { });
        Assert.Equal(17 + 32, wire.Sent.Length);
    }

    static byte[] Pack(int type, string text)
    {
        var body = Encoding.UTF8.GetBytes(text);
        if (type == Cipher)
            return TCPPacket.EncryptAES128CBC(SocketManager.GetKey(), body);
        if (type != Packed)
            return body;
        var packed = new MemoryStream();
        using (var packer = new BrotliStream(packed, CompressionLevel.Fastest))
            packer.Write(body);
        return packed.ToArray();
    }

    // Records the bytes that a session writes.
    sealed class Wire : IVirtualTCP
    {
        public readonly MemoryStream Sent = new();
        int frameStart;

        public int LastCallId { get; private set; }

        public void ConnectAsync2(uint serverId, bool isSession, Action<int, string?, VLPipeStream?> onConnected) { }
        public void Disconnect() { }
        public void Write2(byte[] data, int offset, int count) => Sent.Write(data, offset, count);

        public void Flush()
        {
            LastCallId = BitConverter.ToUInt16(Sent.GetBuffer(), frameStart);
            frameStart = (int)Sent.Length;
        }
    }
}
