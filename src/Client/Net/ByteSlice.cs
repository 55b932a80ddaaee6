namespace Larkfield;

/// <summary>A view of part of an array. It doesn't copy the bytes.</summary>
public struct ByteSlice(byte[]? buf, int offset, int count)
{
    public static readonly ByteSlice nullBytesSlice = new(null, 0, 0);

    public byte[]? buf = buf;
    public int offset = offset;
    public int count = count;

    public ByteSlice(byte[] whole) : this(whole, 0, whole.Length) { }

    public readonly ReadOnlySpan<byte> Span => new(buf, offset, count);

    /// <summary>Returns a copy of the bytes, or null if the view is empty.</summary>
    public readonly byte[]? ToArray() => count == 0 ? null : Span.ToArray();

    public readonly void WriteTo(Stream stream) => stream.Write(Span);

    public readonly ByteSlice Clone() => ToArray() is { } copy ? new(copy) : nullBytesSlice;
}
