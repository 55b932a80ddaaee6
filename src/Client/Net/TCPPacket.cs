using System.Buffers.Binary;
using System.Globalization;
using System.Numerics;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield;

/// <summary>Encodes and decodes the packets of the game socket. A packet has a 16-bit length that excludes itself, a
/// control code and the fields. All numbers are little-endian. The decoders receive the buffer from the control code
/// on, and the packet's length.</summary>
public static class TCPPacket
{
    public record struct TCP_SYNACK(ulong cookie, uint serverId, uint connectionId, byte useXlsResource);
    public record struct TCP_SYNFAILED(uint connectionId, int code);
    public record struct TCP_RESYNACK(ulong cookie, ulong totalSentPacketCount);
    public record struct TCP_RESYNFAILED(int code);
    public record struct TCP_FIN(ulong cookie, uint connectId);
    public record struct TCP_DATA(uint connectId, ByteSlice data);
    public record struct TCP_PONG(uint fromServerToClientPacketCount, uint fromClientToServerPacketCount);

    const int AesBlock = 16;

    // The key that scrambles DATA payloads, repeated to a multiple of the SIMD vector size.
    static volatile byte[]? xor;
    static volatile bool isNeedNewXor = true;

    /// <summary>Discards the scramble key. The next SYNACK packet sets a new one.</summary>
    public static void Init()
    {
        xor = null;
        isNeedNewXor = true;
    }

    // --- Packets to the server

    public static byte[] EncodeSYN(uint connectId, uint serverId, byte[]? encKey)
    {
        Log.Info($"connectId:{connectId}, serverId:{serverId}");
        var keyLength = encKey?.Length ?? 0;
        var ms = Begin(TCPControl.CTRL_SYN, 12 + keyLength);
        WriteUint(ms, 0);
        WriteUint(ms, serverId);
        ms.WriteByte((byte)connectId);
        WriteUShort(ms, (ushort)keyLength);
        ms.Write(encKey);
        return ms.ToArray();
    }

    public static byte[] EncodeRESYN(ulong cookie, ulong totalReceivedPacketCount)
    {
        var ms = Begin(TCPControl.CTRL_RESYN, 17);
        Writelong(ms, cookie);
        Writelong(ms, totalReceivedPacketCount);
        return ms.ToArray();
    }

    public static byte[] EncodePING(uint fromServerToClientPacketCount)
    {
        var ms = Begin(TCPControl.CTRL_PING, 5);
        WriteUint(ms, fromServerToClientPacketCount);
        return ms.ToArray();
    }

    public static byte[] EncodeFIN(ulong cookie, uint connectId)
    {
        var ms = Begin(TCPControl.CTRL_FIN, 10);
        Writelong(ms, cookie);
        ms.WriteByte((byte)connectId);
        return ms.ToArray();
    }

    /// <summary>Encodes a DATA packet. Scrambles `data` in place, so the caller can't reuse its contents.</summary>
    public static byte[] EncodeData(uint connectId, byte[] data, int size)
    {
        var length = checked((ushort)(size + 2));
        xorCipher(data, 0, size);
        var packet = GC.AllocateUninitializedArray<byte>(size + 4);
        BinaryPrimitives.WriteUInt16LittleEndian(packet, length);
        packet[2] = (byte)TCPControl.CTRL_DATA;
        packet[3] = (byte)connectId;
        data.AsSpan(0, size).CopyTo(packet.AsSpan(4));
        return packet;
    }

    static MemoryStream Begin(TCPControl control, int length)
    {
        var ms = new MemoryStream(length + 2);
        WriteUShort(ms, (ushort)length);
        ms.WriteByte((byte)control);
        return ms;
    }

    public static void WriteUShort(Stream ms, ushort value)
    {
        Span<byte> bytes = stackalloc byte[2];
        BinaryPrimitives.WriteUInt16LittleEndian(bytes, value);
        ms.Write(bytes);
    }

    public static void WriteUint(Stream ms, uint value)
    {
        Span<byte> bytes = stackalloc byte[4];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, value);
        ms.Write(bytes);
    }

    public static void Writelong(Stream ms, ulong value)
    {
        Span<byte> bytes = stackalloc byte[8];
        BinaryPrimitives.WriteUInt64LittleEndian(bytes, value);
        ms.Write(bytes);
    }

    // --- Packets from the server. Each method returns null if the packet is too short

    public static TCP_SYNACK? DecodeSYNACK(byte[] b, uint l)
    {
        if (!Holds(b, l, 15))
            return null;
        var ack = new TCP_SYNACK(ULong(b, 1), UInt(b, 9), b[13], b[14]);
        if (isNeedNewXor)
        {
            xor = MakeKey(unchecked(ack.cookie + ack.connectionId));
            isNeedNewXor = false;
        }
        return ack;
    }

    public static TCP_SYNFAILED? DecodeSYNFAILED(byte[] b, uint l)
    {
        if (!Holds(b, l, 6))
            return null;
        var failed = new TCP_SYNFAILED(b[1], (int)UInt(b, 2));
        Log.Error($"[DecodeSYNFAILED] {b[0]} {failed.connectionId} {failed.code} l:{l}");
        return failed;
    }

    public static TCP_RESYNACK? DecodeRESYNACK(byte[] b, uint l) => Holds(b, l, 17) ? new(ULong(b, 1), ULong(b, 9)) : null;

    public static TCP_RESYNFAILED? DecodeRESYNFAILED(byte[] b, uint l) => Holds(b, l, 5) ? new((int)UInt(b, 1)) : null;

    public static TCP_FIN? DecodeFIN(byte[] b, uint l) => Holds(b, l, 10) ? new(ULong(b, 1), b[9]) : null;

    public static TCP_PONG? DecodePONG(byte[] b, uint l) => Holds(b, l, 9) ? new(UInt(b, 1), UInt(b, 5)) : null;

    /// <summary>Decodes a DATA packet. Unscrambles it in place and returns a view of `b`, which is only valid until the
    /// buffer is reused.</summary>
    public static TCP_DATA? DecodeData(byte[] b, uint l)
    {
        try
        {
            if (!Holds(b, l, 2))
                throw new InvalidDataException("A DATA packet without a connection.");
            xorCipher(b, 2, (int)l);
            return new(b[1], new(b, 2, (int)l - 2));
        }
        catch (Exception e)
        {
            Log.Error("!" + e.Message);
            return null;
        }
    }

    static bool Holds(byte[] b, uint l, int fields) => l >= fields && b.Length >= l;

    static uint UInt(byte[] b, int at) => BinaryPrimitives.ReadUInt32LittleEndian(b.AsSpan(at));

    static ulong ULong(byte[] b, int at) => BinaryPrimitives.ReadUInt64LittleEndian(b.AsSpan(at));

    // --- Scrambling of DATA packets, and encryption of call bodies

    static byte[] MakeKey(ulong number)
    {
        var digits = Encoding.UTF8.GetBytes(number.ToString(CultureInfo.InvariantCulture));
        var key = new byte[digits.Length * Vector<byte>.Count];
        for (var i = 0; i < key.Length; i++)
            key[i] = digits[i % digits.Length];
        return key;
    }

    /// <summary>XORs bs[start..end) with the scramble key, beginning with the key's first byte. Applying it twice
    /// restores the bytes.</summary>
    public static void xorCipher(byte[] bs, int start, int end)
    {
        var key = xor ?? throw new InvalidOperationException("The server hasn't opened the session: there is no scramble key.");
        var bytes = bs.AsSpan(start, end - start);
        var at = 0;
        while (bytes.Length >= Vector<byte>.Count)
        {
            (new Vector<byte>(bytes) ^ new Vector<byte>(key, at)).CopyTo(bytes);
            bytes = bytes[Vector<byte>.Count..];
            at += Vector<byte>.Count;
            if (at == key.Length)
                at = 0;
        }
        for (var i = 0; i < bytes.Length; i++)
            bytes[i] ^= key[at + i];
    }

    /// <summary>Encrypts the body of a call. The result is the random 16-byte IV, followed by the cipher
    /// text.</summary>
    public static byte[] EncryptAES128CBC(byte[] key, byte[] source)
    {
        using var aes = MakeAes(key);
        var iv = RandomNumberGenerator.GetBytes(AesBlock);
        return [.. iv, .. aes.EncryptCbc(source, iv)];
    }

    public static byte[] DecryptAES128CBC(byte[] key, byte[] encrypted)
    {
        using var aes = MakeAes(key);
        if (encrypted.Length < AesBlock)
            throw new CryptographicException("An encrypted body starts with 16 bytes that this one lacks.");
        return aes.DecryptCbc(encrypted.AsSpan(AesBlock), encrypted.AsSpan(0, AesBlock));
    }

    static Aes MakeAes(byte[] key)
    {
        if (key.Length != AesBlock)
            throw new CryptographicException($"The session key has 16 bytes, not {key.Length}.");
        var aes = Aes.Create();
        aes.Key = key;
        return aes;
    }
}
