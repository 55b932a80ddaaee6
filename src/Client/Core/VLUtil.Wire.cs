using System.Buffers;
using System.Numerics;
using System.Text;

namespace Larkfield;

/// <summary>
/// Binary encoding of battle messages and of the battle records in the static database.
///
/// Counts are encoded differently in each direction, as the server expects: the client writes them as runs of 255 but
/// reads them as LEB128. So `ReadArray` can't read what `Write` wrote when a count is 128 or more.
/// </summary>
public static partial class VLUtil
{
    // Maximum number of elements to allocate before their data is read, so that a corrupt count can't exhaust the
    // memory.
    const int UnprovenCount = 4096;

    // Strings of up to this many bytes are encoded and decoded on the stack.
    const int ShortText = 256;

    public static readonly byte[] emptybyte = [];

    public static ulong ReadULEB128(BinaryReader reader)
    {
        ulong value = 0;
        for (var shift = 0; ; shift += 7)
        {
            var group = reader.ReadByte();
            value |= (ulong)(group & 0x7F) << (shift & 63);
            if (group < 0x80) return value;
        }
    }

    public static void WriteULEB128(BinaryWriter writer, ulong value)
    {
        for (; value >= 0x80; value >>= 7)
            writer.Write((byte)(value | 0x80));
        writer.Write((byte)value);
    }

    public static long ReadSLEB128(BinaryReader reader)
    {
        long value = 0;
        var shift = 0;
        byte group;
        do
        {
            group = reader.ReadByte();
            value |= (long)(group & 0x7F) << (shift & 63);
            shift += 7;
        }
        while (group >= 0x80);
        var negative = (group & 0x40) != 0;
        return negative && shift < 64 ? value | -1L << shift : value;
    }

    public static void WriteSLEB128(BinaryWriter writer, long value)
    {
        for (; value is < -64 or > 63; value >>= 7)
            writer.Write((byte)(value | 0x80));
        writer.Write((byte)(value & 0x7F));
    }

    public static int ReadLength(BinaryReader reader)
    {
        var length = 0;
        byte part;
        do
            length = checked(length + (part = reader.ReadByte()));
        while (part == 255);
        return length;
    }

    public static void WriteLength(BinaryWriter writer, int l)
    {
        for (; l >= 255; l -= 255)
            writer.Write((byte)255);
        writer.Write((byte)l);
    }

    public static void WriteString(BinaryWriter writer, string? s)
    {
        var length = Encoding.UTF8.GetByteCount(s ?? "");
        WriteLength(writer, length);
        var rented = length > ShortText ? ArrayPool<byte>.Shared.Rent(length) : null;
        var bytes = rented == null ? stackalloc byte[length] : rented.AsSpan(0, length);
        Encoding.UTF8.GetBytes(s, bytes);
        writer.Write(bytes);
        if (rented != null) ArrayPool<byte>.Shared.Return(rented);
    }

    /// <summary>Reads an interned string. A short string that is already interned causes no allocation.</summary>
    public static string ReadStringI(BinaryReader reader)
    {
        var length = ReadStringLength(reader);
        if (length > ShortText)
            return SoftStringIntern.Intern(Encoding.UTF8.GetString(ReadBytes(reader, length)))!;
        Span<byte> bytes = stackalloc byte[length];
        Span<char> text = stackalloc char[length];
        reader.ReadExactly(bytes);
        return SoftStringIntern.Intern(text[..Encoding.UTF8.GetChars(bytes, text)]);
    }

    static int ReadStringLength(BinaryReader reader)
    {
        var length = 0;
        for (var shift = 0; shift < 35; shift += 7)
        {
            var group = reader.ReadByte();
            length |= (group & 0x7F) << shift;
            if (group < 0x80) return CheckCount(length);
        }
        throw new FormatException("The length of a text has more than five groups.");
    }

    public static void WriteByteArray(BinaryWriter writer, byte[] d)
    {
        WriteULEB128(writer, (ulong)d.Length);
        writer.Write(d);
    }

    public static byte[] ReadByteArray(BinaryReader reader)
    {
        var length = ReadCount(reader);
        return length == 0 ? emptybyte : ReadBytes(reader, CheckCount(length));
    }

    public static void Write<T>(BinaryWriter w, T[]? d, Action<T> t)
    {
        d ??= [];
        WriteLength(w, d.Length);
        foreach (var item in d)
            t(item);
    }

    public static T[] ReadArray<T>(BinaryReader r, Func<T> t)
    {
        var count = CheckCount(ReadCount(r));
        var items = new T[Math.Min(count, UnprovenCount)];
        for (var i = 0; i < count; i++)
        {
            if (i == items.Length) Array.Resize(ref items, Grown(i, count));
            items[i] = t();
        }
        return items;
    }

    public static void Write<K, V>(BinaryWriter w, Dictionary<K, V>? d, Action<K> k, Action<V> v) where K : notnull
    {
        WriteLength(w, d?.Count ?? 0);
        if (d == null) return;
        foreach (var (key, value) in d)
        {
            k(key);
            v(value);
        }
    }

    public static Dictionary<K, V> ReadDic<K, V>(BinaryReader r, Func<K> k, Func<V> v) where K : notnull
    {
        var items = new Dictionary<K, V>();
        for (var left = CheckCount(ReadCount(r)); left > 0; left--)
        {
            var key = k();
            items[key] = v();
        }
        return items;
    }

    /// <summary>Converts a direction from the server, in tenths of a degree, to a rotation about the vertical
    /// axis.</summary>
    public static Quaternion FromDAngle(short DAngle)
        => Angles.ToRotation(new(0, DAngle / -10f + 90f, 0));

    public static bool memcmp(byte[]? a, byte[]? b)
        => a == null || b == null ? a == b : a.AsSpan().SequenceEqual(b);

    static int ReadCount(BinaryReader reader) => unchecked((int)ReadULEB128(reader));

    static int CheckCount(int count)
        => count >= 0 ? count : throw new InvalidDataException($"A count of {count} is not possible.");

    static int Grown(int size, int limit) => (int)Math.Min(size * 2L, limit);

    static byte[] ReadBytes(BinaryReader reader, int length)
    {
        var bytes = new byte[Math.Min(length, UnprovenCount)];
        for (var read = 0; ;)
        {
            reader.ReadExactly(bytes.AsSpan(read));
            read = bytes.Length;
            if (read == length) return bytes;
            Array.Resize(ref bytes, Grown(read, length));
        }
    }
}
