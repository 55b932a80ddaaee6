using System.Buffers;
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

namespace Larkfield;

/// <summary>Downloads to files and to memory. All calls block, so callers run them on worker threads.</summary>
public static class VLPluginManager
{
    /// <summary>Result codes of a transfer. If the server returns an error, the code is `HTTP` plus the HTTP
    /// status.</summary>
    public const int OK = 0, HTTP = 10000, NOT_OFFERED = HTTP + 403, NOT_FOUND = HTTP + 404, NO_ANSWER = 20001,
        TIMED_OUT = 20002, DAMAGED = 20003, NOT_WRITTEN = 20004, TOO_LARGE = 20005;

    const int MAX_BYTES_IN_MEMORY = 64 << 20, BufferSize = 1 << 18;

    /// <summary>The longest wait for more data. Doesn't limit the duration of the whole download.</summary>
    internal static TimeSpan Patience = TimeSpan.FromSeconds(30);

    static readonly Lazy<HttpClient> client =
        new(() => new(new SocketsHttpHandler
        {
            ConnectTimeout = TimeSpan.FromSeconds(10), ConnectCallback = ServerConnection.OpenForHttp
        })
        {
            Timeout = Timeout.InfiniteTimeSpan
        });

    /// <summary>Creates the HTTP client in advance, so that the first download starts faster. Thread-safe.</summary>
    public static void Init() => _ = client.Value;

    /// <summary>Downloads `url` to `file`. `progress` is updated with the number of bytes received; `hash` receives the
    /// SHA-256 of the file. The file gets its final name only when complete, because the next start checks only its
    /// size. Fails if more than `limit` bytes would be written.</summary>
    public static int download(string url, string file, Span<byte> hash, ref long progress, long limit = long.MaxValue)
        => Fetch(url, file, hash, ref progress, isPacked: false, limit);

    /// <summary>Downloads a Brotli-compressed file and saves it decompressed.</summary>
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
            // Hash each block while the next one is being read, because both take about as long.
            var hashing = Task.CompletedTask;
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

    // Removes the query string from a URL before it is logged, because it contains the player's account.
    static string WithoutForm(string url) => url.Split('?')[0];

    /// <summary>Downloads a reply to memory. Returns null if the request fails, or the reply is empty or too
    /// large.</summary>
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

    // Whether the request failed because the server can't be reached, or because the URL is malformed. The framework passes on
    // the socket's own error when a server ends just after it has accepted the connection.
    static bool IsUnreachable(Exception e)
        => e is HttpRequestException or SocketException or UriFormatException or InvalidOperationException or NotSupportedException;

    // Reads a reply with a timeout, and decompresses it if needed. Doesn't use the framework's Brotli stream, because
    // that doesn't detect truncated files.
    sealed class Body(Stream inner, bool isPacked) : IDisposable
    {
        readonly byte[] packed = new byte[isPacked ? 1 << 16 : 0];
        Memory<byte> unread;
        BrotliDecoder decoder;
        OperationStatus status = OperationStatus.NeedMoreData;

        // Returns the number of bytes read, or 0 at the end.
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
            // A timeout or broken connection. Rethrow it as a network error, or it would be reported as a disk error.
            catch (IOException e)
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
