using System.Numerics;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>Reads data from the client. It isn't the inverse of `WireWriter`: the client writes counts as runs of 255,
/// but reads them as LEB128. Incomplete input throws an `EndOfStreamException`.</summary>
public sealed class WireReader(ReadOnlyMemory<byte> bytes)
{
    int position;

    public int Remaining => bytes.Length - position;

    public byte Byte() => Take(1)[0];
    public bool Bool() => Byte() != 0;
    public short Short() => Fixed<short>(2);
    public ushort UShort() => Fixed<ushort>(2);
    public int Int() => Fixed<int>(4);
    public uint UInt() => Fixed<uint>(4);
    public long Long() => Fixed<long>(8);
    public ulong ULong() => Fixed<ulong>(8);
    public float Float() => BitConverter.Int32BitsToSingle(Int());
    public double Double() => BitConverter.Int64BitsToDouble(Long());

    /// <summary>Returns the next `count` bytes. They are a view of the input, not a copy.</summary>
    public ReadOnlySpan<byte> Take(int count)
    {
        if (count < 0)
            throw new InvalidDataException("A negative length.");
        if (count > Remaining)
            throw new EndOfStreamException();
        position += count;
        return bytes.Span.Slice(position - count, count);
    }

    public ulong Leb()
    {
        ulong value = 0;
        for (var shift = 0; ; shift += 7)
        {
            var group = Byte();
            value |= (ulong)(group & 0x7F) << shift;
            if (group < 0x80)
                return value;
        }
    }

    public long SignedLeb()
    {
        long value = 0;
        for (var shift = 0; ;)
        {
            var group = Byte();
            value |= (long)(group & 0x7F) << shift;
            shift += 7;
            if (group < 0x80)
                return shift < 64 && (group & 0x40) != 0 ? value | -1L << shift : value;
        }
    }

    /// <summary>Reads a count: the sum of all bytes up to and including the first one below 255.</summary>
    public int Count()
    {
        var count = 0;
        byte part;
        do
            count += part = Byte();
        while (part == 255);
        return count;
    }

    public string Text() => Encoding.UTF8.GetString(Take(Count()));

    /// <summary>Reads a byte array. Its length is encoded as LEB128, unlike other counts.</summary>
    public byte[] Bytes() => Take((int)Leb()).ToArray();

    public T[] Array<T>(Func<WireReader, T> element)
    {
        var count = Count();
        var items = count <= Remaining ? new T[count] : throw new EndOfStreamException();
        for (var i = 0; i < items.Length; i++)
            items[i] = element(this);
        return items;
    }

    public Dictionary<K, V> Map<K, V>(Func<WireReader, K> key, Func<WireReader, V> value) where K : notnull
    {
        var map = new Dictionary<K, V>();
        for (var left = Count(); left > 0; left--)
        {
            var k = key(this);
            map[k] = value(this);
        }
        return map;
    }

    T Fixed<T>(int size) where T : unmanaged, IBinaryInteger<T>, IMinMaxValue<T>
        => T.ReadLittleEndian(Take(size), T.IsZero(T.MinValue));
}
