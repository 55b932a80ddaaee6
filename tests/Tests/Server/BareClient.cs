using System.Buffers.Binary;
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.Json;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

/// <summary>A minimal client for the game socket. It builds all bytes itself, so that it shares no code with the real
/// client or the server.</summary>
sealed class BareClient(string address, byte[] worldCertificate) : IDisposable
{
    public const byte Syn = 0, SynFailed = 1, SynAck = 2, Resyn = 3, ResynFailed = 4, ResynAck = 5, Fin = 6, Data = 8,
        Ping = 9, Pong = 10;
    public const byte Api = 7;   // The connection id that the tests use for API calls.
    const int LongestPayload = 60_000;

    readonly byte[] sessionKey = RandomNumberGenerator.GetBytes(16);
    readonly Dictionary<byte, List<byte>> streams = [];
    TcpClient socket = new();
    byte[]? scramble;
    ulong acknowledged;

    public BareClient(LocalWorldServer world) : this(world.ProxyAddress, File.ReadAllBytes(world.CertificateFile)) { }

    /// <summary>The local address from which the client connects, such as 127.0.0.2. Null for the default
    /// one.</summary>
    public string? From { get; init; }

    /// <summary>How many bytes the system may receive before the test reads them. 0 for the default.</summary>
    public int ReceiveBuffer { get; init; }

    public ulong Cookie { get; private set; }
    public List<JsonElement> Pushes { get; } = [];

    /// <summary>The total number of bytes received in complete DATA frames.</summary>
    public ulong Received { get; private set; }

    public BareClient Connect()
    {
        socket.Dispose();
        socket = new() { NoDelay = true, ReceiveTimeout = (int)Patience.Limit.TotalMilliseconds };
        if (ReceiveBuffer > 0)
            socket.ReceiveBufferSize = ReceiveBuffer;
        if (From != null)
            socket.Client.Bind(new IPEndPoint(IPAddress.Parse(From), 0));
        socket.Connect(IPEndPoint.Parse(address));
        return this;
    }

    public BareClient Open()
    {
        Connect().SendSyn(Api, 0, WrapKey());
        Assert.Equal(SynAck, Read().Code);
        return this;
    }

    public byte[] WrapKey()
    {
        using var certificate = X509CertificateLoader.LoadCertificate(worldCertificate);
        using var rsa = certificate.GetRSAPublicKey()!;
        return [0, .. rsa.Encrypt(sessionKey, RSAEncryptionPadding.Pkcs1)];
    }

    public void SendSyn(byte connection, uint serverId, byte[] keyBlock)
        => Send(Syn, [.. U32(0), .. U32(serverId), connection, .. U16(keyBlock.Length), .. keyBlock]);

    public void SendResyn() => Send(Resyn, [.. U64(Cookie), .. U64(Received)]);

    /// <summary>Sends a payload in a DATA frame, and returns the size of the frame in bytes.</summary>
    public int SendData(byte connection, byte[] payload)
    {
        Send(Data, [connection, .. Scrambled(payload)]);
        return payload.Length + 4;
    }

    public void Send(byte code, byte[] body) => Write([.. U16(body.Length + 1), code, .. body]);

    public void Write(byte[] bytes) => socket.GetStream().Write(bytes);

    /// <summary>Reads the next bytes from the socket without decoding them.</summary>
    public byte[] Take(int count)
    {
        var bytes = new byte[count];
        socket.GetStream().ReadExactly(bytes);
        return bytes;
    }

    public int Call(ushort id, string method, string arguments = "[]", byte type = 0)
        => Request(id, method, arguments, type).Chunk(LongestPayload).Sum(piece => SendData(Api, piece));

    public byte[] Request(ushort id, string method, string arguments = "[]", byte type = 0)
    {
        var (name, body) = (Encoding.UTF8.GetBytes(method), Encoding.UTF8.GetBytes(arguments));
        if (type != 0)
            body = Encrypt(body);
        return [.. U16(id), .. U16(name.Length), .. name, type, .. U32((uint)body.Length), .. body];
    }

    /// <summary>Tells the server which data has arrived, so that the server can discard it. Real clients do this
    /// regularly.</summary>
    public void Acknowledge()
    {
        Send(Ping, U32((uint)(Received - acknowledged)));
        acknowledged = Received;
    }

    /// <summary>Makes a call and waits for its reply. Pushes that arrive before the reply are added to
    /// `Pushes`.</summary>
    public JsonElement Ask(string method, string arguments = "[]")
    {
        Call(1, method, arguments);
        while (true)
        {
            var (id, _, body) = ReadReply();
            if (id == 1)
                return body;
            Pushes.Add(body);
        }
    }

    /// <summary>Makes a call and returns its error code, or 0 if it succeeds.</summary>
    public int Try(string method, string arguments = "[]") => ErrorOf(Ask(method, arguments));

    public static int ErrorOf(JsonElement reply)
        => reply.GetProperty("Err") is { ValueKind: JsonValueKind.Object } error
            ? error.GetProperty("ErrorCode").GetInt32()
            : 0;

    public BareClient SignIn(long userSeq, string pid = "tester", string token = "")
    {
        Assert.Equal(0, Try("user.cipher_login", $"""[{userSeq},"",1,"{pid}","","{token}"]"""));
        return this;
    }

    /// <summary>Returns the next reply or push, and skips all other data.</summary>
    public (int Id, int Type, JsonElement Body) ReadReply()
    {
        var (id, type, text) = ReadReplyText();
        return (id, type, JsonDocument.Parse(text).RootElement);
    }

    public (int Id, int Type, string Text) ReadReplyText()
    {
        var stream = Stream(Api);
        while (stream.Count < 7 || stream.Count < 7 + BitConverter.ToInt32([.. stream[3..7]]))
            Read();
        var header = stream[..7].ToArray();
        var body = stream.Slice(7, BitConverter.ToInt32(header, 3)).ToArray();
        stream.RemoveRange(0, 7 + body.Length);
        var plain = header[2] switch { 1 => Decrypt(body), 2 => Unpack(body), _ => body };
        return (BitConverter.ToUInt16(header), header[2], Encoding.UTF8.GetString(plain));
    }

    public List<byte> Stream(byte connection)
        => streams.TryGetValue(connection, out var known) ? known : streams[connection] = [];

    /// <summary>Reads the next frame. Throws an `EndOfStreamException` or another `IOException` if the connection is
    /// lost.</summary>
    public (byte Code, byte[] Body) Read()
    {
        var frame = Take(BinaryPrimitives.ReadUInt16LittleEndian(Take(2)));
        var body = frame[1..];
        if (frame[0] == SynAck)
        {
            Cookie = BitConverter.ToUInt64(body);
            scramble ??= Encoding.ASCII.GetBytes(unchecked(Cookie + body[12]).ToString());
        }
        if (frame[0] == Data)
        {
            Received += (ulong)frame.Length + 2;
            Stream(body[0]).AddRange(Scrambled(body[1..]));
        }
        return (frame[0], body);
    }

    public byte[] ReadUntil(byte code)
    {
        while (true)
            if (Read() is var frame && frame.Code == code)
                return frame.Body;
    }

    /// <summary>Reads all remaining data until the connection ends.</summary>
    public void ReadToEnd()
    {
        void ReadOn()
        {
            while (true)
                Read();
        }
        Assert.ThrowsAny<IOException>(ReadOn);
    }

    public void Dispose() => socket.Dispose();

    public static byte[] U16(int value) => BitConverter.GetBytes((ushort)value);
    public static byte[] U32(uint value) => BitConverter.GetBytes(value);
    public static byte[] U64(ulong value) => BitConverter.GetBytes(value);

    byte[] Scrambled(byte[] bytes)
    {
        var scrambled = new byte[bytes.Length];
        for (var i = 0; i < bytes.Length; i++)
            scrambled[i] = (byte)(bytes[i] ^ scramble![i % scramble.Length]);
        return scrambled;
    }

    byte[] Encrypt(byte[] body)
    {
        using var aes = Aes.Create();
        aes.Key = sessionKey;
        return [.. aes.IV, .. aes.EncryptCbc(body, aes.IV)];
    }

    byte[] Decrypt(byte[] body)
    {
        using var aes = Aes.Create();
        aes.Key = sessionKey;
        return aes.DecryptCbc(body[16..], body[..16]);
    }

    static byte[] Unpack(byte[] body)
    {
        var plain = new MemoryStream();
        using var brotli = new BrotliStream(new MemoryStream(body), CompressionMode.Decompress);
        brotli.CopyTo(plain);
        return plain.ToArray();
    }
}
