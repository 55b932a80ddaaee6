using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using static Larkfield.Tests.Net.Prompt;

namespace Larkfield.Tests.Net;

/// <summary>Tests the bytes that the client sends, and how it handles those it receives. The test itself plays the
/// server.</summary>
[Collection(NetCollection.Name)]
public class LinkTests(WorldProcess world)
{
    [Fact]
    public void A_session_from_its_first_byte_to_its_last()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        string? answer = null;
        // The session isn't open yet, so the client must hold back this call.
        client.Session.CallLua("greet", Session.PacketType.NORMAL, "{\"a\":1}", (text, _) => answer = text);

        // The SYN packet: 525 bytes after the length field. It contains the session key, which only the server can
        // decrypt.
        server.Accept();
        Assert.Equal([0x0D, 0x02, 0, 0, 0, 0, 0, 0, 0, 0, 0], server.Take(11));
        var id = server.Take(1)[0];
        Assert.Equal([0x01, 0x02, 0], server.Take(3));
        using var rsa = RSA.Create();
        rsa.ImportFromPem(world.PrivateKey);
        Assert.Equal(SocketManager.GetKey(), rsa.Decrypt(server.Take(512), RSAEncryptionPadding.Pkcs1));

        // The client sends its call only after the server has opened the session, and in one packet.
        server.Send($"0F00 02 {BareServer.Hex(BareServer.Cookie)} 00000000 {id:X2} 00");
        var packet = server.Read(8);
        Assert.Equal(id, packet[0]);
        byte[] request = [0xD1, 0x07, 12, 0, .. "greet__lua__"u8, 0, 7, 0, 0, 0, .. "{\"a\":1}"u8];
        Assert.Equal(request, BareServer.Scramble(packet[1..], id));

        var body = "{\"Err\":null,\"Value\":{\"_0\":\"안녕\"}}"u8.ToArray();
        server.SendData(id, id, [0xD1, 0x07, 0, (byte)body.Length, 0, 0]);   // Send the reply in two parts.
        server.SendData(id, id, [0, .. body]);
        client.Until(() => answer == "안녕");

        client.Session.Disconnect();
        Assert.Equal([.. BitConverter.GetBytes(BareServer.Cookie), id], server.Read(6));
        // The cookie belongs to another session, so the client must ignore this packet.
        server.Send($"0A00 06 {BareServer.Hex(BareServer.Cookie + 1)} {id:X2}");
        server.Send($"0A00 06 {BareServer.Hex(BareServer.Cookie)} {id:X2}");
        client.Until(() => !client.Prompts.IsEmpty);
        Assert.Equal([Lost], client.Prompts);
    }

    [Fact]
    public void A_link_is_taken_up_again_with_exactly_what_the_other_side_lacks()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        var id = server.Open();
        var answers = new List<string?>();
        void Call(string json) => client.Session.CallLua("f", Session.PacketType.NORMAL, json, (text, _) => answers.Add(text));
        byte[] Request() => BareServer.Scramble(server.Read(8)[1..], id);

        Call("1");
        var length = Request().Length + 4;
        server.SendData(id, id, Reply(2001, "one"));
        var received = 4 + Reply(2001, "one").Length;
        client.Until(() => answers.Count == 1);
        Call("2");
        Request();
        server.Hang();
        client.Until(() => client.Reconnects == 1);
        Call("3");   // The connection is down, so the client must send this call later.

        server.Accept();
        Assert.Equal([.. BitConverter.GetBytes(BareServer.Cookie), .. BitConverter.GetBytes((ulong)received)], server.Read(3));
        // The server reports that it has received the first call and five bytes of the second. The client must send the
        // rest.
        server.Send($"1100 05 {BareServer.Hex(BareServer.Cookie)} {BareServer.Hex((ulong)length + 5)}");
        var rest = server.Take(length - 5 + length);
        Assert.Equal((byte)'2', BareServer.Scramble([.. new byte[1], .. rest[..(length - 5)]], id)[^1]);
        Assert.Equal([8, id], rest[(length - 5 + 2)..(length - 5 + 4)]);
        Assert.Equal((byte)'3', BareServer.Scramble(rest[(length - 5 + 4)..], id)[^1]);
        server.SendData(id, id, [.. Reply(2002, "two"), .. Reply(2003, "three")]);
        client.Until(() => answers.Count == 3);
        Assert.Equal(["one", "two", "three"], answers);
    }

    static byte[] Reply(int id, string text)
    {
        var body = Encoding.UTF8.GetBytes($"{{\"Value\":{{\"_0\":\"{text}\"}}}}");
        return [(byte)id, (byte)(id >> 8), 0, .. BitConverter.GetBytes(body.Length), .. body];
    }

    [Fact]
    public void A_server_that_falls_silent_is_asked_again_until_it_has_nothing_to_say()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        server.Accept();
        var request = server.Read(0);
        // The link is lost before the session has been opened, so the client must send its request again.
        server.Hang();
        client.Until(() => client.Reconnects == 1);
        var id = server.Open();
        client.Until(client.Socket.isSetCookie);
        Assert.Equal(request[8], id);

        client.Socket.ChangeNetwork();
        client.Until(() => client.Reconnects == 2);
        server.Accept();
        // Read the client's RESYN packet without answering it, so that the client must reconnect again.
        server.Read(3);
        client.GiveUp();
        client.Until(() => client.Reconnects == 3);
        server.Accept();
        server.Read(3);
        server.Send($"1100 05 {BareServer.Hex(BareServer.Cookie)} {BareServer.Hex(0)}");
        client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (_, _) => { });
        server.Read(8);

        // Open another connection. The server confirms it and then sends nothing more, which the client must notice.
        NetCommon.VirtualTCP("", 0).ConnectAsync2(3, false, (_, _, _) => { });
        server.Send($"0F00 02 {BareServer.Hex(BareServer.Cookie)} 03000000 {server.Read(0)[8]:X2} 00");
        // Wait until the client has read the confirmation. A ping before that would count it as data from the server.
        client.Until(() => client.Openings == 2);
        client.Prompts.Clear();
        SocketManager.DEFAULT_PING_MIN_WAIT_SEC = 0;
        Assert.Equal(NoAnswer, client.NextPrompt());
    }

    [Fact]
    public void A_line_that_stalls_after_a_reconnect_does_not_end_the_session()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        var id = server.Open();
        client.Until(client.Socket.isSetCookie);
        server.Hang();
        client.Until(() => client.Reconnects == 1);
        server.Accept().Read(3);
        server.Send($"1100 05 {BareServer.Hex(BareServer.Cookie)} {BareServer.Hex(0)}");
        NetCommon.VirtualTCP("", 0).ConnectAsync2(3, false, (_, _, _) => { });
        server.Send($"0F00 02 {BareServer.Hex(BareServer.Cookie)} 03000000 {server.Read(0)[8]:X2} 00");
        server.SendData(id, id, Reply(2001, "a word"));
        client.Until(() => client.Socket.GetFromServerToClientPacketCount() > 0);

        SocketManager.DEFAULT_PING_MIN_WAIT_SEC = 0;
        var received = server.Read(9);
        server.Send([9, 0, 10, .. received, .. new byte[4]]);
        Assert.Equal(new byte[4], server.Read(9));   // It has received nothing since, and goes on asking.
    }

    [Fact]
    public void A_large_packet_may_take_long_to_arrive_after_a_reconnect()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        server.Open();
        client.Until(client.Socket.isSetCookie);
        NetCommon.VirtualTCP("", 0).ConnectAsync2(3, false, (_, _, _) => { });
        server.Send($"0F00 02 {BareServer.Hex(BareServer.Cookie)} 03000000 {server.Read(0)[8]:X2} 00");
        server.Hang();
        client.Until(() => client.Reconnects == 1);
        server.Accept().Read(3);
        // Only the first bytes of a data packet follow the reply.
        server.Send($"1100 05 {BareServer.Hex(BareServer.Cookie)} {BareServer.Hex(0)} 0040 08");
        client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (_, _) => { });
        server.Read(8);

        SocketManager.DEFAULT_PING_MIN_WAIT_SEC = 0;
        Assert.Equal(new byte[4], server.Read(9));
        Assert.DoesNotContain(NoAnswer, client.Prompts);
    }

    [Fact]
    public void A_request_to_open_that_was_lost_with_the_link_is_sent_again_however_long_the_player_took()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        server.Open();
        client.Until(client.Socket.isSetCookie);
        NetCommon.VirtualTCP("", 0).ConnectAsync2(3, false, (_, _, _) => { });
        var request = server.Read(0);
        var sinceRequest = Stopwatch.StartNew();
        server.Hang();
        // The player takes a second to agree to reconnect, so the old request is that much older than the new one.
        Thread.Sleep(1000);
        Assert.Equal(Offer, client.NextPrompt());

        server.Accept().Read(3);
        // Only the old request has waited too long. The new one hasn't, so the client must not report an error yet.
        SocketManager.CONNECT_TIMEOUT_MILLISEC = (int)sinceRequest.ElapsedMilliseconds - 50;
        client.Socket.CheckAnswers();
        SocketManager.CONNECT_TIMEOUT_MILLISEC = (int)Patience.Limit.TotalMilliseconds;
        client.Frame(MainDataManager.RunMainActions);
        Assert.DoesNotContain(NoAnswer, client.Prompts);
        server.Send($"1100 05 {BareServer.Hex(BareServer.Cookie)} {BareServer.Hex(0)}");
        Assert.Equal(request, server.Read(0));
    }

    [Fact]
    public void A_server_that_takes_no_more_bytes_counts_as_a_lost_link()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        SocketManager.PONG_TIMEOUT_MILLISEC = 200;
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        // This is more data than the socket buffers can hold.
        client.Session.CallLua("f", Session.PacketType.NORMAL, new string('x', 30_000_000), (_, _) => { });
        server.Open();
        Assert.Equal(Offer, client.NextPrompt());
    }

    [Fact]
    public void Packets_of_no_meaning_are_passed_over_and_a_broken_one_ends_the_link()
    {
        using var server = new BareServer();
        using var client = new NetClient(world.Certificate);
        Assert.Null(client.TryConnect("127.0.0.1", server.Port));
        var id = server.Open();
        client.Until(client.Socket.isSetCookie);
        foreach (var packet in new[]
        {
            "0000", "0100 02", "0100 05", "0200 0A 00", "0100 06", "0100 08", "0100 00", "0300 07 0000", "0100 0B",
            "0100 FF", "0400 08 77 0000"
        })
            server.Send(packet);
        server.Send([0xFF, 0xFF, 200, .. new byte[65534]]);
        var answered = false;
        client.Session.CallLua("f", Session.PacketType.NORMAL, "1", (_, _) => answered = true);
        server.Read(8);
        server.SendData(id, id, Reply(2001, "still there"));
        client.Until(() => answered);

        server.Send("FFFF 08 01 0203");
        server.Hang();
        Assert.Equal(Offer, client.NextPrompt());
        Assert.Contains("oops #3", client.Errors);
    }
}
