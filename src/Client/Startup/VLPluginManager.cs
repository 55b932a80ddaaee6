using System.Buffers;
using System.IO.Compression;
using System.Net;
using System.Security.Cryptography;

namespace Larkfield;

/// <summary>Downloads into files and memory. The calls block: each has a worker thread of its own.</summary>
public static class VLPluginManager
{
    /// <summary>Results of a transfer. A refusal by the server is 10000 and its HTTP status.</summary>
    public const int OK = 0, HTTP = 10000, NOT_OFFERED = HTTP + 403, NOT_FOUND = HTTP + 404, NO_ANSWER = 20001,
        TIMED_OUT = 20002, DAMAGED = 20003, NOT_WRITTEN = 20004, TOO_LARGE = 20005;

    const int MAX_BYTES_IN_MEMORY = 64 << 20, BufferSize = 1 << 18;

    /// <summary>How long to wait for the next bytes; a whole file may take longer.</summary>
    internal static TimeSpan Patience = TimeSpan.FromSeconds(30);

    static readonly Lazy<HttpClient> client =
        new(() => new(new SocketsHttpHandler { ConnectTimeout = TimeSpan.FromSeconds(10) })
        {
            Timeout = Timeout.InfiniteTimeSpan
        });

    /// <summary>Prepares the first download, which would otherwise take longer. Any thread may call it.</summary>
    public static void Init() => _ = client.Value;

    /// <summary>Fetches `url` into `file`. `progress` tells meanwhile how many bytes have come; `hash` gets the SHA-256
    /// of what was written. The file appears when it is complete: at the next start its size alone decides whether it
    /// is fetched again. The transfer fails as soon as it would write more than `limit` bytes.</summary>
    public static int download(string url, string file, Span<byte> hash, ref long progress, long limit = long.MaxValue)
        => Fetch(url, file, hash, ref progress, isPacked: false, limit);

    /// <summary>Fetches a Brotli copy as `download` does, and unpacks it meanwhile.</summary>
    public static int download_brotli(string url, string file, Span<byte> hash, ref long progress, long limit = long.MaxValue)
        => Fetch(url, file, hash, ref progress, isPacked: true, limit);

    static int Fetch(string url, string file, Span<byte> hash, ref long progress, bool isPacked, long limit)
    {
        var partial = file + ".part";
        try
        {
            using (var target = new FileStream(partial, FileMode.Create, FileAccess.Write))
            {
                var result = Transfer(url, target, hash, ref progress, isPacked, limit);
                if (result != OK)
                    return result;
            }
            File.Move(partial, file, overwrite: true);
            return OK;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Exception(e);
            return NOT_WRITTEN;
        }
        finally
        {
            if (File.Exists(partial))
                Guard.Run(() => File.Delete(partial));
        }
    }

    static int Transfer(string url, Stream target, Span<byte> hash, ref long progress, bool isPacked, long limit)
    {
        try
        {
            using var response = Ask(HttpMethod.Get, url);
            if (response.StatusCode != HttpStatusCode.OK)
                return HTTP + (int)response.StatusCode;
            using var body = new Body(response.Content.ReadAsStream(), isPacked);
            using var sha = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
            byte[] buffer = new byte[BufferSize], other = new byte[BufferSize];
            var hashing = Task.CompletedTask;   // beside the next read, for it takes as long
            try
            {
                while (body.Read(buffer) is > 0 and var count)
                {
                    if ((limit -= count) < 0)
                        return TOO_LARGE;
                    hashing.Wait();
                    var full = buffer;
                    hashing = Task.Run(() => sha.AppendData(full, 0, count));
                    target.Write(buffer, 0, count);
                    (buffer, other) = (other, buffer);
                    Volatile.Write(ref progress, Volatile.Read(ref progress) + count);
                }
            }
            finally
            {
                hashing.Wait();
            }
            sha.GetHashAndReset(hash);
            return OK;
        }
        catch (OperationCanceledException)
        {
            return TIMED_OUT;
        }
        catch (InvalidDataException e)
        {
            Log.Warning($"{WithoutForm(url)} is damaged: {e.Message}");
            return DAMAGED;
        }
        catch (Exception e) when (IsUnreachable(e))
        {
            Log.Warning($"{WithoutForm(url)} can't be fetched: {e.Message}");
            return NO_ANSWER;
        }
    }

    // Removes the query from an address for the log, because it contains the player's account.
    static string WithoutForm(string url) => url.Split('?')[0];

    /// <summary>Downloads a whole answer; null when there is none, or it is empty or too large.</summary>
    public static byte[]? downloadToMemory(string url, out int errorCode)
    {
        var target = new MemoryStream();
        long progress = 0;
        errorCode = Transfer(url, target, new byte[32], ref progress, isPacked: false, MAX_BYTES_IN_MEMORY);
        return errorCode == OK && target.Length > 0 ? target.ToArray() : null;
    }

    /// <summary>Whether the server has this file. Requests only the headers.</summary>
    internal static bool IsOffered(string url)
    {
        try
        {
            using var response = Ask(HttpMethod.Head, url);
            return response.StatusCode == HttpStatusCode.OK;
        }
        catch (Exception e) when (e is OperationCanceledException || IsUnreachable(e))
        {
            return false;
        }
    }

    // Sends a request, and returns as soon as the headers have arrived.
    static HttpResponseMessage Ask(HttpMethod method, string url)
    {
        using var limit = new CancellationTokenSource(Patience);
        return client.Value.Send(new(method, url), HttpCompletionOption.ResponseHeadersRead, limit.Token);
    }

    // Whether the server can't be reached. A malformed address causes one of the last three.
    static bool IsUnreachable(Exception e)
        => e is HttpRequestException or UriFormatException or InvalidOperationException or NotSupportedException;

    // Reads the unpacked bytes of a reply, with a time-out. It unpacks them itself, because the framework's stream
    // doesn't notice a truncated file.
    sealed class Body(Stream inner, bool isPacked) : IDisposable
    {
        readonly byte[] packed = new byte[isPacked ? 1 << 16 : 0];
        Memory<byte> unread;
        BrotliDecoder decoder;
        OperationStatus status = OperationStatus.NeedMoreData;

        // Returns the number of bytes read; 0 at the end.
        public int Read(byte[] buffer) => isPacked ? Unpack(buffer) : Receive(buffer);

        int Unpack(byte[] buffer)
        {
            while (status != OperationStatus.Done)
            {
                var isStarved = status == OperationStatus.NeedMoreData && (unread = packed.AsMemory(0, Receive(packed))).IsEmpty;
                status = decoder.Decompress(unread.Span, buffer, out var consumed, out var written);
                unread = unread[consumed..];
                if (status == OperationStatus.InvalidData)
                    throw new InvalidDataException("it can't be unpacked");
                if (written > 0)
                    return written;
                if (isStarved)
                    throw new InvalidDataException("it breaks off");
            }
            return 0;
        }

        int Receive(byte[] buffer)
        {
            using var limit = new CancellationTokenSource(Patience);
            try
            {
                return inner.ReadAsync(buffer, limit.Token).AsTask().GetAwaiter().GetResult();
            }
            catch (IOException e)   // a time-out or a broken link would otherwise pass for a fault of the disk
            {
                throw new HttpRequestException(e.Message, e);
            }
        }

        public void Dispose()
        {
            decoder.Dispose();
            inner.Dispose();
        }
    }
}
