using System.Buffers.Binary;
using System.Net.Sockets;
using System.Text;

namespace Larkfield;

/// <summary>Buffers a byte stream that arrives in parts, and reads little-endian values from its front. If there are
/// too few bytes, a read consumes nothing and throws the same exception as a non-blocking socket. Retry when more bytes
/// have arrived.</summary>
[UnusedHere]
public class SessionBuffer
{
    protected byte[] buf = new byte[256];
    protected int start, end;   // The unread bytes are buf[start..end).

    public int availableBytes => end - start;

    // --- Writing: adds bytes at the end of the buffer

    public void Write(byte[] s) => Write(s.AsSpan());

    public void WriteSlice(ByteSlice s) => Write(s.Span);

    public void WriteByte(byte b) => Write([b]);

    void Write(ReadOnlySpan<byte> bytes)
    {
        More(bytes.Length);
        bytes.CopyTo(buf.AsSpan(end));
        end += bytes.Length;
    }

    // --- Peeking: reads without consuming. `index` counts from the first unread byte

    public byte PeekByte(int index) => Peek(index, 1)[0];

    public short PeekShort(int index) => BinaryPrimitives.ReadInt16LittleEndian(Peek(index, 2));

    public int PeekInt(int index) => BinaryPrimitives.ReadInt32LittleEndian(Peek(index, 4));

    public Stream PeekStream(int count)
    {
        Peek(0, count);
        return new MemoryStream(buf, start, count, writable: false);
    }

    ReadOnlySpan<byte> Peek(int index, int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        if (availableBytes - index < count)
            throw new SocketException((int)SocketError.WouldBlock);
        return buf.AsSpan(start + index, count);
    }

    // --- Reading: consumes the bytes

    public byte ReadByte() => Taken(PeekByte(0), 1);

    public short ReadShort() => Taken(PeekShort(0), 2);

    public int ReadInt() => Taken(PeekInt(0), 4);

    public byte[] Read(int n) => Taken(Peek(0, n).ToArray(), n);

    public string ReadString(int l) => Taken(Encoding.UTF8.GetString(Peek(0, l)), l);

    public void Consume(int bytes)
    {
        Peek(0, bytes);
        start += bytes;
    }

    T Taken<T>(T value, int bytes)
    {
        start += bytes;
        return value;
    }

    /// <summary>Reads one JSON value from the next `l` bytes. Consumes the bytes even if parsing fails.</summary>
    public T ToObject<T>(int l) => (T)ToObject(typeof(T), l);

    public object ToObject(Type t, int l)
    {
        Peek(0, l);
        start += l;
        using var reader = new StreamReader(new LimitedReader(buf, start - l, start), Encoding.UTF8);
        return VLJson.ToObject(t, reader)!;
    }

    // --- Clearing the buffer, and making room in it

    public void Clear() => start = end = 0;

    /// <summary>Moves the unread bytes to the start of the buffer. Returns false if they are already there.</summary>
    public bool Compact()
    {
        if (start == 0)
            return false;
        MoveTo(buf);
        return true;
    }

    /// <summary>Ensures that `n` more bytes fit into the buffer.</summary>
    public void More(int n)
    {
        if (start == end)
            Clear();
        if (buf.Length - end >= n)
            return;
        MoveTo(buf.Length - availableBytes >= n ? buf : new byte[buf.Length + n]);
    }

    void MoveTo(byte[] target)
    {
        Buffer.BlockCopy(buf, start, target, 0, availableBytes);
        (buf, start, end) = (target, 0, availableBytes);
    }

    /// <summary>A read-only stream over a part of an array.</summary>
    public sealed class LimitedReader(byte[] buf, int start, int end) : OneWayStream
    {
        public override bool CanRead => true;
        public override long Length => end - start;
        public override long Position { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
        public override long Seek(long offset, SeekOrigin origin) => throw new NotImplementedException();
        public override void SetLength(long value) => throw new NotImplementedException();

        public override int Read(byte[] buffer, int offset, int count)
        {
            var n = Math.Min(count, end - start);
            Buffer.BlockCopy(buf, start, buffer, offset, n);
            start += n;
            return n;
        }
    }
}
