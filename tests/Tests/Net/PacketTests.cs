/*
 * Checks the packet encoders, decoders and AES helpers of TCPPacket, and then exchanges such
 * packets with a running world. On the wire, a packet starts with a two-byte little-endian length
 * that doesn't count itself, followed by the control code. The decoders take a packet without that
 * length, so their samples start at the control code. TCPPacket keeps the scramble key between
 * calls, so a test that depends on it must first call Init or OpenSession.
 */
using System.Security.Cryptography;
using System.Text;

namespace Larkfield.Tests.Net;

/// <summary>Compares packets with bytes written by hand. A test that only encodes and decodes would miss an error that
/// both sides share.</summary>
[Collection(NetCollection.Name)]
public class PacketTests(WorldProcess world)
{
    // The sum of the session's cookie and its connection id. Its decimal digits scramble the data packets.
    const string Key = "12345678901234567897";

    /// <summary>
    /// The spaces in the hex strings only separate the fields. In the first row, 0C00 is 12: one
    /// byte of control code, 4 + 4 for two numbers, 1 for the connection id and 2 for the length of
    /// the absent key block. The last row shows that only the low byte of an id is sent: 0x1FE
    /// becomes FE.
    /// </summary>
    public static TheoryData<string, Func<byte[]>, string> ClientPackets => new()
    {
        { "SYN of a battle", () => TCPPacket.EncodeSYN(7, 0x01020304, null), "0C00 00 00000000 04030201 07 0000" },
        { "SYN with a key block", () => TCPPacket.EncodeSYN(254, 0, [0, 0xAA, 0xBB]),
            "0F00 00 00000000 00000000 FE 0300 00AABB" },
        { "RESYN", () => TCPPacket.EncodeRESYN(0x1122334455667788, 0x0000000100000002),
            "1100 03 8877665544332211 0200000001000000" },
        { "PING", () => TCPPacket.EncodePING(0xFFFFFFFE), "0500 09 FEFFFFFF" },
        { "FIN", () => TCPPacket.EncodeFIN(0x1122334455667788, 3), "0A00 06 8877665544332211 03" },
        { "connection id of more than a byte", () => TCPPacket.EncodeFIN(0, 0x1FE), "0A00 06 0000000000000000 FE" },
    };

    /// <summary>
    /// The packet's name stands on both sides of the comparison only so that a failure shows which
    /// row it was.
    /// </summary>
    [Theory, MemberData(nameof(ClientPackets))]
    public void Packets_to_the_server(string packet, Func<byte[]> encode, string bytes)
        => Assert.Equal((packet, bytes.Replace(" ", "")), (packet, Convert.ToHexString(encode())));

    [Fact]
    public void Packets_from_the_server()
    {
        TCPPacket.Init();
        Assert.Equal(new(0x1122334455667788, 0x01020304, 254, 1),
            Decode(TCPPacket.DecodeSYNACK, "02 8877665544332211 04030201 FE 01"));
        // The second field is signed: FEFFFFFF is 0xFFFFFFFE, which reads as -2.
        Assert.Equal(new(5, -2), Decode(TCPPacket.DecodeSYNFAILED, "01 05 FEFFFFFF"));
        Assert.Equal(new(1, 0x0000000100000002), Decode(TCPPacket.DecodeRESYNACK, "05 0100000000000000 0200000001000000"));
        Assert.Equal(new(2000), Decode(TCPPacket.DecodeRESYNFAILED, "04 D0070000"));
        Assert.Equal(new(1, 9), Decode(TCPPacket.DecodeFIN, "06 0100000000000000 09"));
        Assert.Equal(new(0x01020304, 0xFFFFFFFF), Decode(TCPPacket.DecodePONG, "0A 04030201 FFFFFFFF"));
    }

    [Fact]
    public void The_world_reads_and_writes_the_same_bytes()
    {
        using var client = new BareClient($"{world.Host}:{world.Port}", world.Certificate).Connect();
        void Send(string hex) => client.Write(Convert.FromHexString(hex.Replace(" ", "")));
        // Takes exactly as many bytes as the text describes, so an extra or missing byte also
        // upsets the next expectation.
        void Expect(string hex)
            => Assert.Equal(hex.Replace(" ", ""), Convert.ToHexString(client.Take(hex.Replace(" ", "").Length / 2)));

        // Ask for a battle connection without having a session. The server must refuse this.
        Send("0C00 00 00000000 04030201 07 0000");
        Expect("0600 01 07 02000000");
        // No session has this cookie, so the answer is a refusal with code 2000, which is D0070000
        // on the wire.
        Send("1100 03 8877665544332211 0000000000000000");
        Expect("0500 04 D0070000");

        // 0D02 is 525: the 12 bytes of a plain SYN and a key block of 513, written as 0102.
        Send($"0D02 00 00000000 00000000 FE 0102 {Convert.ToHexString(client.WrapKey())}");
        Expect("0F00 02");
        // The server chooses the cookie, so it is read rather than compared. The key for the data
        // depends on it.
        var number = BitConverter.ToUInt64(client.Take(8));
        Expect("00000000 FE 00");
        var (cookie, key) = (BareServer.Hex(number), unchecked(number + 0xFE).ToString());
        string Scrambled(params byte[] bytes)
            => Convert.ToHexString([.. bytes.Select((b, at) => (byte)(b ^ key[at % key.Length]))]);

        // Nobody has signed in, so the server would refuse the next call. This sets another reply for it.
        world.Switch("next", new { body = """{"Err":null,"Value":{}}""" });
        // 2000 is 32: control code and connection id, a header of 7 bytes and a body of 23.
        var reply = "2000 08 FE" + Scrambled([0xD1, 0x07, 0, 23, 0, 0, 0, .. """{"Err":null,"Value":{}}"""u8]);
        Send("0E00 08 FE" + Scrambled([0xD1, 0x07, 1, 0, .. "f"u8, 0, 2, 0, 0, 0, .. "[]"u8]));
        Expect(reply);
        Send("0500 09 00000000");
        // The pong repeats the number from the ping and adds the bytes of data received. 10000000
        // is 16: the call's 14 bytes and its length field. The SYN and the ping don't count.
        Expect("0900 0A 00000000 10000000");

        client.Connect();
        // Claims to have received nothing, so the server must send its whole reply again after
        // confirming the 16 bytes it has.
        Send($"1100 03 {cookie} 0000000000000000");
        Expect($"1100 05 {cookie} 1000000000000000");
        Expect(reply);
        // 22000000 is 34, the whole reply with its length field. The pong's second number is now
        // 0, because no data has come from the client since the reconnect.
        Send("0500 09 22000000");
        Expect("0900 0A 22000000 00000000");
        Send($"0A00 06 {cookie} FE");
        Expect($"0A00 06 {cookie} FE");
    }

    [Fact]
    public void A_packet_too_short_for_its_fields_is_none_even_in_a_longer_buffer()
    {
        // Removes any key left by an earlier test, which would make the last check fail.
        TCPPacket.Init();
        var buffer = new byte[256];
        // Each length is one byte less than the packet needs, for example 14 where a SYNACK has
        // 15. The buffer itself is long enough, so only the length argument can cause the refusal.
        Assert.Null(TCPPacket.DecodeSYNACK(buffer, 14));
        Assert.Null(TCPPacket.DecodeSYNFAILED(buffer, 5));
        Assert.Null(TCPPacket.DecodeRESYNACK(buffer, 16));
        Assert.Null(TCPPacket.DecodeRESYNFAILED(buffer, 4));
        Assert.Null(TCPPacket.DecodeFIN(buffer, 9));
        Assert.Null(TCPPacket.DecodePONG(buffer, 8));
        Assert.Null(TCPPacket.DecodeData(buffer, 1));
        // None of these packets was valid, so none has provided the key that scrambles outgoing data.
        Assert.Throws<InvalidOperationException>(() => TCPPacket.EncodeData(1, [1], 1));
    }

    [Fact]
    public void Data_is_scrambled_anew_in_each_packet_with_the_key_of_the_first_opening()
    {
        OpenSession();
        // This reply opens another connection of the same session, so it must not change the key that scrambles the
        // data.
        Decode(TCPPacket.DecodeSYNACK, "02 0900000000000000 00000000 01 00");
        var plain = RandomNumberGenerator.GetBytes(4096);
        // The second round would fail if the position in the key ran on from the first packet
        // instead of starting at 0.
        for (var i = 0; i < 2; i++)
        {
            // EncodeData scrambles the buffer it is given, but only the first 1000 bytes, so each
            // round needs its own copy.
            var buffer = plain.ToArray();
            var packet = TCPPacket.EncodeData(0x103, buffer, 1000);
            // EA03 is 1002: 1000 bytes of data, the control code and the id, of which 0x103 leaves
            // 3.
            Assert.Equal([0xEA, 0x03, 8, 3], packet[..4]);
            var scrambled = plain[..1000].Select((b, at) => (byte)(b ^ Key[at % Key.Length])).ToArray();
            Assert.Equal(scrambled, packet[4..]);
            Assert.Equal([.. scrambled, .. plain[1000..]], buffer);

            // The extra 77 lies beyond the stated length of 1002 and must not show up in the data.
            var received = TCPPacket.DecodeData([.. packet[2..], 77], 1002)!.Value;
            Assert.Equal(3u, received.connectId);
            Assert.Equal(plain[..1000], received.data.ToArray());
        }
        Assert.Equal([2, 0, 8, 1], TCPPacket.EncodeData(1, [], 0));
    }

    /// <summary>
    /// The output is a 16-byte IV and the padded body. Padding adds at least one byte, so 15 bytes
    /// fill one block (16 + 16 = 32), while 16 bytes need a second (16 + 32 = 48).
    /// </summary>
    [Theory, InlineData(0, 32), InlineData(15, 32), InlineData(16, 48), InlineData(30, 48)]
    public void Bodies_are_encrypted_under_a_fresh_start_each(int plain, int encrypted)
    {
        var key = Encoding.ASCII.GetBytes("0123456789abcdef");
        var body = RandomNumberGenerator.GetBytes(plain);
        var once = TCPPacket.EncryptAES128CBC(key, body);
        Assert.Equal(encrypted, once.Length);
        // The same key and body must give different output, because the IV is new each time.
        Assert.NotEqual(once, TCPPacket.EncryptAES128CBC(key, body));
        Assert.Equal(body, TCPPacket.DecryptAES128CBC(key, once));
        // The three failures are a last block that is cut short, input shorter than the IV, and a
        // key of 15 bytes.
        Assert.ThrowsAny<CryptographicException>(() => TCPPacket.DecryptAES128CBC(key, once[..^1]));
        Assert.ThrowsAny<CryptographicException>(() => TCPPacket.DecryptAES128CBC(key, once[..8]));
        Assert.ThrowsAny<CryptographicException>(() => TCPPacket.EncryptAES128CBC(key[..15], body));
    }

    [Fact]
    public void A_known_cipher_text_is_read()
    {
        // The AES-128-CBC example by NIST with its key and IV, followed by a full block of padding.
        var key = Convert.FromHexString("2B7E151628AED2A6ABF7158809CF4F3C");
        var sent = Convert.FromHexString("000102030405060708090A0B0C0D0E0F" + "7649ABAC8119B246CEE98E9B12E9197D"
            + "8964E0B149C10B7B682E6E39AAEB731C");
        Assert.Equal("6BC1BEE22E409F96E93D7E117393172A", Convert.ToHexString(TCPPacket.DecryptAES128CBC(key, sent)));
    }

    /// <summary>
    /// Feeds in a SYNACK whose cookie is Key - 4 and whose connection id is 4, so that their sum is
    /// Key again.
    /// </summary>
    static void OpenSession()
    {
        TCPPacket.Init();
        var first = new MemoryStream();
        first.WriteByte(2);
        TCPPacket.Writelong(first, ulong.Parse(Key) - 4);
        first.Write([0, 0, 0, 0, 4, 0]);
        Assert.NotNull(TCPPacket.DecodeSYNACK(first.ToArray(), 15));
    }

    static T Decode<T>(Func<byte[], uint, T> decode, string hex)
    {
        var bytes = Convert.FromHexString(hex.Replace(" ", ""));
        return decode(bytes, (uint)bytes.Length);
    }
}
