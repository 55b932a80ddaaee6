using System.Buffers.Binary;
using System.Globalization;
using System.Numerics;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>The type of a frame, which is stored in the first byte after the length.</summary>
enum Control : byte { Syn, SynFailed, SynAck, Resyn, ResynFailed, ResynAck, Fin, BadData, Data, Ping, Pong }

/// <summary>Creates the frames that the proxy sends. A frame consists of the length of the rest (16 bits), the control
/// byte and the fields.</summary>
static class Frames
{
    public const int DataHeader = 4, MaxPayload = 16 * 1024;

    public static byte[] SynAck(ulong cookie, uint serverId, byte connection)
        => Make(Control.SynAck, new WireWriter().ULong(cookie).UInt(serverId).Byte(connection).Byte(0));

    public static byte[] SynFailed(byte connection, int code)
        => Make(Control.SynFailed, new WireWriter().Byte(connection).Int(code));
    public static byte[] ResynAck(ulong cookie, ulong received)
        => Make(Control.ResynAck, new WireWriter().ULong(cookie).ULong(received));
    public static byte[] ResynFailed(int code) => Make(Control.ResynFailed, new WireWriter().Int(code));
    public static byte[] Fin(ulong cookie, byte connection) => Make(Control.Fin, new WireWriter().ULong(cookie).Byte(connection));
    public static byte[] Pong(uint acknowledged, uint received)
        => Make(Control.Pong, new WireWriter().UInt(acknowledged).UInt(received));

    public static byte[] Data(byte connection, ReadOnlySpan<byte> payload, ReadOnlySpan<byte> scramble)
    {
        var frame = new byte[DataHeader + payload.Length];
        BinaryPrimitives.WriteUInt16LittleEndian(frame, (ushort)(payload.Length + 2));
        frame[2] = (byte)Control.Data;
        frame[3] = connection;
        payload.CopyTo(frame.AsSpan(DataHeader));
        Scramble(frame.AsSpan(DataHeader), scramble);
        return frame;
    }

    /// <summary>Returns the key for scrambling frames: the digits of a number, repeated until they fill a whole number
    /// of vectors, so that `Scramble` can process them quickly.</summary>
    public static byte[] ScrambleKey(ulong number)
    {
        var digits = Encoding.ASCII.GetBytes(number.ToString(CultureInfo.InvariantCulture));
        var key = new byte[digits.Length * Vector<byte>.Count * 8];
        for (var i = 0; i < key.Length; i++)
            key[i] = digits[i % digits.Length];
        return key;
    }

    /// <summary>Scrambles a frame's payload in place, starting at the beginning of the key. Calling it again restores
    /// the original.</summary>
    public static void Scramble(Span<byte> payload, ReadOnlySpan<byte> key)
    {
        for (; payload.Length > key.Length; payload = payload[key.Length..])
            ScramblePiece(payload[..key.Length], key);
        ScramblePiece(payload, key);
    }

    static void ScramblePiece(Span<byte> piece, ReadOnlySpan<byte> key)
    {
        var i = 0;
        for (; i + Vector<byte>.Count <= piece.Length; i += Vector<byte>.Count)
            (new Vector<byte>(piece[i..]) ^ new Vector<byte>(key[i..])).CopyTo(piece[i..]);
        for (; i < piece.Length; i++)
            piece[i] ^= key[i];
    }

    static byte[] Make(Control control, WireWriter fields)
        => new WireWriter().UShort((ushort)(fields.Length + 1)).Byte((byte)control).Raw(fields.Written).ToArray();
}
