using System.Buffers.Binary;

namespace Larkfield.Engine;

/// <summary>A file format that contains a font's regular and bold files: the length of the first, then both. The bold
/// file may be empty.</summary>
public static class FontFile
{
    public static byte[] Write(ReadOnlySpan<byte> regular, ReadOnlySpan<byte> bold)
    {
        var file = new byte[4 + regular.Length + bold.Length];
        BinaryPrimitives.WriteInt32LittleEndian(file, regular.Length);
        regular.CopyTo(file.AsSpan(4));
        bold.CopyTo(file.AsSpan(4 + regular.Length));
        return file;
    }

    public static DynamicFont Read(string name, ReadOnlyMemory<byte> file)
    {
        var length = file.Length < 4 ? -1 : BinaryPrimitives.ReadInt32LittleEndian(file.Span);
        if (length < 0 || length > file.Length - 4)
            throw new InvalidDataException("This font file is damaged");
        var bold = file[(4 + length)..];
        return new(name, file.Slice(4, length), bold);
    }
}
