namespace Larkfield;

/// <summary>The body of an HTTP response. Calls `reuse` once: with true when the body was read to its end and the
/// connection can be reused, otherwise with false.</summary>
[UnusedHere]
public sealed class HttpResponseStream(int statusCode, Dictionary<string, string> responseHeaders, Stream stream,
    Action<bool>? reuse, Func<int>? queryDownloadedBytes) : PassThroughStream(stream)
{
    Action<bool>? reuse = reuse;

    public int statusCode { get; } = statusCode;
    public Dictionary<string, string> responseHeaders { get; } = responseHeaders;
    public Func<int>? queryDownloadedBytes { get; } = queryDownloadedBytes;

    public override int Read(byte[] buffer, int offset, int count)
    {
        var n = Inner.Read(buffer, offset, count);
        if (n == 0 && count > 0)
            Tell(true);
        return n;
    }

    void Tell(bool canServeAgain)
    {
        var told = reuse;
        reuse = null;
        told?.Invoke(canServeAgain);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
            Tell(false);
        base.Dispose(disposing);
    }
}

/// <summary>Reads an HTTP body with chunked transfer encoding. Throws an exception if the body ends too
/// early.</summary>
[UnusedHere]
public sealed class ChunkedStream(Stream stream, bool ownerShip) : PassThroughStream(stream)
{
    bool eof;
    int remain;

    public override int Read(byte[] buffer, int offset, int count)
    {
        if (count == 0 || eof || remain == 0 && (remain = ReadSize()) == 0)
        {
            eof |= count > 0;
            return 0;
        }
        var n = Inner.Read(buffer, offset, Math.Min(count, remain));
        if (n == 0)
            throw BrokenOff();
        remain -= n;
        return n;
    }

    // Reads the size of the next chunk, after skipping the line break that ends the previous chunk.
    int ReadSize()
    {
        long size = 0;
        for (var digits = 0; ;)
        {
            var next = Inner.ReadByte();
            if (next < 0)
                throw BrokenOff();
            if (next == '\r' || next == '\n' && digits == 0)
                continue;
            if (next == '\n')
                return (int)size;
            if (!char.IsAsciiHexDigit((char)next))
                throw new FormatException("A chunk's size isn't a hexadecimal number.");
            size = size * 16 + Convert.ToInt32(((char)next).ToString(), 16);
            digits++;
            if (size > int.MaxValue)
                throw new FormatException("A chunk is too large.");
        }
    }

    static IOException BrokenOff() => new("The body breaks off.");

    public override void Close()
    {
        if (ownerShip)
            Inner.Close();
        base.Close();
    }
}
