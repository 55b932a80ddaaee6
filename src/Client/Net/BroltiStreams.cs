/*
 * Both classes wrap another stream and move data through a 4096-byte buffer of their own. Reading
 * pulls compressed bytes from the source into that buffer and decodes them straight into the
 * caller's span. Writing encodes into the buffer and passes the result on to the destination. The
 * compressor must be flushed or closed after the last write, because only the final block
 * completes its data.
 */
using System.Buffers;
using System.IO.Compression;

namespace Larkfield;

/// <summary>Decompresses a Brotli stream while it is read. Invalid data ends the stream without an error, so the caller
/// must detect missing data. The source stream stays open.</summary>
public sealed class BroltiDecompressStream(Stream s) : OneWayStream
{
    readonly byte[] next_in = new byte[4096];
    /// <summary>
    /// Not readonly, because the decoder is a mutable struct: calls on a readonly field would
    /// change a copy and lose its state.
    /// </summary>
    BrotliDecoder brotli;
    int p_next_in, avail_in;
    bool eof, isOpen = true;

    public override bool CanRead => true;

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override int Read(Span<byte> buffer)
    {
        if (buffer.IsEmpty)
            return 0;
        while (isOpen)
        {
            if (!eof && avail_in == 0)
            {
                p_next_in = 0;
                avail_in = s.Read(next_in, 0, next_in.Length);
                eof = avail_in == 0;
            }
            // This also runs without input once the source has ended, since the decoder may still
            // hold output that didn't fit into an earlier buffer.
            brotli.Decompress(next_in.AsSpan(p_next_in, avail_in), buffer, out var consumed, out var written);
            p_next_in += consumed;
            avail_in -= consumed;
            if (written > 0)
                return written;
            // Input that is left untouched without giving output is invalid or lies behind the end
            // of the Brotli data.
            if (eof || consumed == 0 && avail_in > 0)
                return 0;
        }
        return 0;
    }

    public override void Close()
    {
        if (!isOpen)
            return;
        isOpen = false;
        brotli.Dispose();
        base.Close();
    }
}

/// <summary>Compresses everything written to it into one Brotli stream, which `Flush` completes. The destination stays
/// open. `lgblock` is ignored.</summary>
[UnusedHere]
public sealed class BroltiCompressStream(Stream s, int quality, int lgwin, int lgblock) : OneWayStream
{
    readonly byte[] next_out = new byte[4096];
    readonly int lgblock = lgblock;
    BrotliEncoder brotli = new(quality, lgwin);
    bool isOpen = true, isFinished;

    public override bool CanWrite => isOpen;

    public override void Write(byte[] buffer, int offset, int count) => Write(buffer.AsSpan(offset, count));

    public override void Write(ReadOnlySpan<byte> bytes)
    {
        while (bytes.Length > 0)
            bytes = bytes[Encode(bytes, isFinalBlock: false, out _)..];
    }

    public override void Flush()
    {
        // With 10000 bytes pending, the rounds write 4096, 4096 and 1808 bytes. `isFinished` then
        // turns later calls, such as the one in `Close`, into no-ops.
        while (!isFinished)
        {
            Encode(default, isFinalBlock: true, out var status);
            isFinished = status != OperationStatus.DestinationTooSmall;
        }
    }

    int Encode(ReadOnlySpan<byte> bytes, bool isFinalBlock, out OperationStatus status)
    {
        status = brotli.Compress(bytes, next_out, out var consumed, out var written, isFinalBlock);
        if (status == OperationStatus.InvalidData)
            throw new IOException("This Brotli stream is finished: nothing more can be written to it.");
        s.Write(next_out, 0, written);
        return consumed;
    }

    public override void Close()
    {
        if (!isOpen)
            return;
        Log.Info("CLOSED");
        Flush();
        isOpen = false;
        brotli.Dispose();
        base.Close();
    }
}
