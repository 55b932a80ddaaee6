namespace Larkfield;

/// <summary>Limits reading to the first `size` bytes of a stream. All other operations are passed on.</summary>
public sealed class LimitSizeStream(Stream stream, int size) : PassThroughStream(stream)
{
    int read;

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override int Read(Span<byte> buffer)
    {
        if (read >= size)
            return 0;
        var n = Inner.Read(buffer[..Math.Min(buffer.Length, size - read)]);
        read += n;
        return n;
    }
}

/// <summary>A stream over the next `size` bytes of a reader. Closing it skips the unread rest, so that the reader is
/// always positioned after these bytes.</summary>
public sealed class LimitSizeReadFromBinaryReader(BinaryReader r, int size) : OneWayStream
{
    int remainSize = size;

    public override bool CanRead => true;

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override int Read(Span<byte> buffer)
    {
        if (remainSize <= 0)
            return 0;
        var n = r.Read(buffer[..Math.Min(buffer.Length, remainSize)]);
        remainSize -= n;
        return n;
    }

    public override void Close()
    {
        Span<byte> dropped = stackalloc byte[512];
        while (Read(dropped) > 0) { }
        remainSize = 0;
        base.Close();
    }
}
