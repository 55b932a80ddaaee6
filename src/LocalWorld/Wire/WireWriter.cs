using System.Numerics;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>Writes data in the formats that the client reads. Fixed-width numbers are little-endian. The client itself
/// writes counts in another format, so `WireReader` can't read this data.</summary>
public sealed partial class WireWriter
{
    byte[] buffer = new byte[64];

    public int Length { get; private set; }
    public ReadOnlySpan<byte> Written => buffer.AsSpan(0, Length);

    public byte[] ToArray() => Written.ToArray();
    public void Clear() => Length = 0;

    public WireWriter Bool(bool value) => Byte(value ? (byte)1 : (byte)0);
    public WireWriter Short(short value) => Fixed(value);
    public WireWriter UShort(ushort value) => Fixed(value);
    public WireWriter Int(int value) => Fixed(value);
    public WireWriter UInt(uint value) => Fixed(value);
    public WireWriter Long(long value) => Fixed(value);
    public WireWriter ULong(ulong value) => Fixed(value);
    public WireWriter Float(float value) => Fixed(BitConverter.SingleToInt32Bits(value));
    public WireWriter Double(double value) => Fixed(BitConverter.DoubleToInt64Bits(value));

    public WireWriter Byte(byte value)
    {
        Room(1)[0] = value;
        return this;
    }

    public WireWriter Raw(ReadOnlySpan<byte> bytes)
    {
        bytes.CopyTo(Room(bytes.Length));
        return this;
    }

    /// <summary>Writes an unsigned number as LEB128: groups of seven bits, lowest first. The top bit is set in every
    /// byte except the last.</summary>
    public WireWriter Leb(ulong value)
    {
        for (; value > 0x7F; value >>= 7)
            Byte((byte)(value | 0x80));
        return Byte((byte)value);
    }

    /// <summary>Writes a signed number in groups of seven bits, lowest first. Bit 6 of the last byte is the
    /// sign.</summary>
    public WireWriter SignedLeb(long value)
    {
        for (; value is < -64 or > 63; value >>= 7)
            Byte((byte)(value | 0x80));
        return Byte((byte)(value & 0x7F));
    }

    /// <summary>Writes a text. Null is written like an empty text.</summary>
    public WireWriter Text(string? text)
    {
        var count = Encoding.UTF8.GetByteCount(text ?? "");
        Leb((ulong)count);
        Encoding.UTF8.GetBytes(text ?? "", Room(count));
        return this;
    }

    public WireWriter Bytes(ReadOnlySpan<byte> bytes) => Leb((ulong)bytes.Length).Raw(bytes);

    public WireWriter Array<T>(IReadOnlyCollection<T>? items, Action<WireWriter, T> element)
    {
        Leb((ulong)(items?.Count ?? 0));
        foreach (var item in items ?? [])
            element(this, item);
        return this;
    }

    public WireWriter Map<K, V>(IReadOnlyDictionary<K, V>? map, Action<WireWriter, K> key, Action<WireWriter, V> value)
        => Array(map, (writer, pair) =>
        {
            key(writer, pair.Key);
            value(writer, pair.Value);
        });

    WireWriter Fixed<T>(T value) where T : unmanaged, IBinaryInteger<T>
    {
        // Unlike `WriteLittleEndian`, this allocates no memory.
        value.TryWriteLittleEndian(Room(value.GetByteCount()), out _);
        return this;
    }

    Span<byte> Room(int count)
    {
        if (Length + count > buffer.Length)
            System.Array.Resize(ref buffer, Math.Max(Length + count, buffer.Length * 2));
        Length += count;
        return buffer.AsSpan(Length - count, count);
    }
}
