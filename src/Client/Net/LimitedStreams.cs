namespace Larkfield;

/// Lets at most `size` bytes of a stream be read; everything else passes through.
public sealed class LimitSizeStream(Stream stream, int size) : Stream
{
    int read;

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override int Read(Span<byte> buffer)
    {
        if (read >= size)
            return 0;
        var n = stream.Read(buffer[..Math.Min(buffer.Length, size - read)]);
        read += n;
        return n;
    }

    public override bool CanRead => stream.CanRead;
    public override bool CanSeek => stream.CanSeek;
    public override bool CanWrite => stream.CanWrite;
    public override long Length => stream.Length;
    public override long Position { get => stream.Position; set => stream.Position = value; }
    public override void Flush() => stream.Flush();
    public override long Seek(long offset, SeekOrigin origin) => stream.Seek(offset, origin);
    public override void SetLength(long value) => stream.SetLength(value);
    public override void Write(byte[] buffer, int offset, int count) => stream.Write(buffer, offset, count);
}

/// The next `size` bytes of a reader as a stream of their own. Closing it skips what was left unread,
/// so that the reader stands right behind them whatever was made of the bytes.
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
