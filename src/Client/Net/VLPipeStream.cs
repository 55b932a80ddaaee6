using System.Text;

namespace Larkfield;

/// <summary>Passes the bytes of one virtual connection from the thread that reads the socket to the thread that handles
/// them. Supports one writer and one reader. If the pipe is full, the writer waits, and with it all connections of the
/// socket.</summary>
public sealed class VLPipeStream : Stream
{
    public const int BUF_SIZE = 4096;
    const int BUF_MASK = BUF_SIZE - 1;
    const int NoLimit = int.MaxValue;

    readonly byte[] buf = new byte[BUF_SIZE];
    readonly SpinEvent evtWrite = new(), evtRead = new();
    StreamReader? streamReader;
    // The total number of bytes read and written. They may overflow, but their difference stays correct.
    uint start, end;
    volatile bool closed;
    int limit = NoLimit;

    public override void Write(byte[] buffer, int offset, int count) => Write(buffer.AsSpan(offset, count));

    public override void Write(ReadOnlySpan<byte> bytes)
    {
        while (bytes.Length > 0)
        {
            if (closed)
                throw new IOException("The pipe is closed.");
            var free = BUF_SIZE - (int)(end - Volatile.Read(ref start));
            if (free == 0)
            {
                evtWrite.Wait();
                continue;
            }
            var at = (int)(end & BUF_MASK);
            var n = Math.Min(Math.Min(free, BUF_SIZE - at), bytes.Length);
            bytes[..n].CopyTo(buf.AsSpan(at));
            Volatile.Write(ref end, end + (uint)n);
            evtRead.Set();
            bytes = bytes[n..];
        }
    }

    /// <summary>Reads bytes. If `buffer` is null, skips them.</summary>
    public override int Read(byte[]? buffer, int offset, int count)
        => buffer == null ? Take(default, count) : Take(buffer.AsSpan(offset, count), count);

    public override int Read(Span<byte> buffer) => Take(buffer, buffer.Length);

    /// <summary>Reads one byte. The inherited method would allocate an array for it.</summary>
    public override int ReadByte()
    {
        byte one = 0;
        return Take(new(ref one), 1) == 1 ? one : -1;
    }

    int Take(Span<byte> buffer, int count)
    {
        count = Math.Min(count, limit);
        if (count < 1)
            return 0;
        int stored;
        while ((stored = (int)(Volatile.Read(ref end) - start)) == 0)
        {
            // Check `end` again: bytes written just before the pipe was closed must still be read.
            if (closed && Volatile.Read(ref end) == start)
                return 0;
            evtRead.Wait();
        }
        var at = (int)(start & BUF_MASK);
        var n = Math.Min(Math.Min(stored, BUF_SIZE - at), count);
        if (!buffer.IsEmpty)
            buf.AsSpan(at, n).CopyTo(buffer);
        Volatile.Write(ref start, start + (uint)n);
        evtWrite.Set();
        if (limit != NoLimit)
            limit -= n;
        return n;
    }

    /// <summary>Closes the pipe, and wakes the threads that wait to read or write. The reader still receives the stored
    /// bytes before the end of the stream.</summary>
    public override void Close()
    {
        closed = true;
        evtRead.Set();
        evtWrite.Set();
    }

    /// <summary>Limits reading to the next `l` bytes and returns a text reader for them. `Discard` removes the
    /// limit.</summary>
    public TextReader SetLimit(int l)
    {
        limit = l;
        return streamReader ??= new(this, Encoding.UTF8);
    }

    /// <summary>Skips the unread bytes up to the limit that `SetLimit` has set, and removes the limit.</summary>
    public void Discard()
    {
        if (limit == NoLimit)
            return;
        streamReader?.DiscardBufferedData();
        while (limit > 0)
            if (Read(null, 0, limit) == 0)
                return;
        limit = NoLimit;
    }

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => true;
    public override long Length => 0;
    public override long Position { get => 0; set { } }
    public override void Flush() { }
    public override long Seek(long offset, SeekOrigin origin) => 0;
    public override void SetLength(long value) { }
}
