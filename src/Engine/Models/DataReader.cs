using System.Runtime.InteropServices;
using System.Text;

namespace Larkfield.Engine;

/// <summary>Reads binary values from a file in order. Throws at the end of the file.</summary>
sealed class DataReader(ReadOnlyMemory<byte> file)
{
    ReadOnlyMemory<byte> rest = file;

    /// <summary>Reads a file with the function `read`. Throws an InvalidDataException if the file is damaged or has
    /// another format; `what` names the expected format.</summary>
    public static T ReadFile<T>(ReadOnlyMemory<byte> file, string what, Func<DataReader, T> read)
    {
        try
        {
            return read(new(file));
        }
        catch (Exception e) when (e is ArgumentException or FormatException or OverflowException or IndexOutOfRangeException)
        {
            throw new InvalidDataException($"This is no {what}, or it is damaged", e);
        }
    }

    ReadOnlySpan<byte> Take(int length)
    {
        var taken = rest[..length];   // throws if there are too few bytes left
        rest = rest[length..];
        return taken.Span;
    }

    public void Expect(ReadOnlySpan<byte> mark)
    {
        if (!Take(mark.Length).SequenceEqual(mark))
            throw new FormatException();
    }

    public unsafe T Read<T>() where T : unmanaged => MemoryMarshal.Read<T>(Take(sizeof(T)));

    /// <summary>Reads the number of elements that follow. Each needs at least `leastSize` bytes. Throws if the file is
    /// too short for them, before the caller allocates memory.</summary>
    public int ReadCount(int leastSize)
    {
        var count = Read<int>();
        return count >= 0 && (long)count * leastSize <= rest.Length ? count : throw new FormatException();
    }

    public unsafe T[] ReadArray<T>() where T : unmanaged
    {
        var count = ReadCount(sizeof(T));
        return MemoryMarshal.Cast<byte, T>(Take(count * sizeof(T))).ToArray();
    }

    public string ReadText()
    {
        var length = 0;
        for (var shift = 0; ; shift += 7)
        {
            var b = Read<byte>();
            length |= (b & 127) << shift;
            if (b < 128)
                break;
            if (shift > 21)
                throw new FormatException();
        }
        return Encoding.UTF8.GetString(Take(length));
    }

    public string[] ReadNames()
    {
        var names = new string[ReadCount(1)];
        for (var i = 0; i < names.Length; i++)
            names[i] = ReadText();
        return names;
    }
}

/// <summary>Writes the formats that `DataReader` reads.</summary>
static class DataWriting
{
    public static void WriteNames(this BinaryWriter writer, string[] names)
    {
        writer.Write(names.Length);
        foreach (var name in names)
            writer.Write(name);
    }

    public static void WriteArray<T>(this BinaryWriter writer, ReadOnlySpan<T> array) where T : unmanaged
    {
        writer.Write(array.Length);
        writer.Write(MemoryMarshal.AsBytes(array));
    }
}
