using System.IO.Compression;
using System.Net;
using System.Security.Cryptography;

namespace Larkfield;

/// Downloads into files and memory. The calls block: each has a worker thread of its own.
public static class VLPluginManager
{
    /// Results of a transfer. A refusal by the server is 10000 and its HTTP status.
    public const int OK = 0, HTTP = 10000, NOT_OFFERED = HTTP + 403, NOT_FOUND = HTTP + 404, NO_ANSWER = 20001, TIMED_OUT = 20002, DAMAGED = 20003, NOT_WRITTEN = 20004;

    const int MAX_BYTES_IN_MEMORY = 64 << 20, BufferSize = 1 << 18;
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);   // for the next bytes, not for the whole file

    static HttpClient client = null!;
    static bool isInit;

    /// Before the first download.
    public static void Init()
    {
        if (isInit)
            return;
        isInit = true;
        client = new(new SocketsHttpHandler { ConnectTimeout = TimeSpan.FromSeconds(10) }) { Timeout = Timeout.InfiniteTimeSpan };
    }

    /// Fetches `url` into `file`. `progress` tells meanwhile how many bytes have come; `hash` gets the SHA-256 of what was written.
    /// The file appears when it is complete: at the next start its size alone decides whether it is fetched again.
    public static int download(string url, string file, Span<byte> hash, ref long progress) => Fetch(url, file, hash, ref progress, isPacked: false);

    /// The same for a Brotli copy, which is unpacked on the way.
    public static int download_brotli(string url, string file, Span<byte> hash, ref long progress) => Fetch(url, file, hash, ref progress, isPacked: true);

    static int Fetch(string url, string file, Span<byte> hash, ref long progress, bool isPacked)
    {
        var partial = file + ".part";
        try
        {
            using (var target = new FileStream(partial, FileMode.Create, FileAccess.Write))
            {
                var result = Transfer(url, target, hash, ref progress, isPacked, long.MaxValue);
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
            using var response = client.Send(new(HttpMethod.Get, url), HttpCompletionOption.ResponseHeadersRead, new CancellationTokenSource(Patience).Token);
            if (response.StatusCode != HttpStatusCode.OK)
                return HTTP + (int)response.StatusCode;
            using var body = new PatientStream(response.Content.ReadAsStream());
            using Stream source = isPacked ? new BrotliStream(body, CompressionMode.Decompress) : body;
            using var sha = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
            byte[] buffer = new byte[BufferSize], other = new byte[BufferSize];
            var hashing = Task.CompletedTask;   // beside the next read, for it takes as long
            try
            {
                while (source.Read(buffer, 0, buffer.Length) is > 0 and var count)
                {
                    if ((limit -= count) < 0)
                        return DAMAGED;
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
        catch (Exception e) when (e is InvalidDataException or InvalidOperationException)   // so the unpacking ends on broken bytes
        {
            Log.Warning($"{WithoutForm(url)} is damaged: {e.Message}");
            return DAMAGED;
        }
        catch (Exception e) when (e is HttpRequestException or UriFormatException or NotSupportedException)
        {
            Log.Warning($"{WithoutForm(url)} can't be fetched: {e.Message}");
            return NO_ANSWER;
        }
    }

    /// For the log: a form travels in the address, and names the player's account.
    static string WithoutForm(string url) => url.Split('?')[0];

    /// The whole answer; null when there is none, it is empty or too large.
    public static byte[]? downloadToMemory(string url, out int errorCode)
    {
        Init();
        var target = new MemoryStream();
        long progress = 0;
        errorCode = Transfer(url, target, new byte[32], ref progress, isPacked: false, MAX_BYTES_IN_MEMORY);
        return errorCode == OK && target.Length > 0 ? target.ToArray() : null;
    }

    /// Asks for the headers alone.
    internal static bool IsOffered(string url)
    {
        Init();
        try
        {
            using var limit = new CancellationTokenSource(Patience);
            using var response = client.Send(new(HttpMethod.Head, url), limit.Token);
            return response.StatusCode == HttpStatusCode.OK;
        }
        catch (Exception e) when (e is HttpRequestException or OperationCanceledException or UriFormatException or InvalidOperationException or NotSupportedException)
        {
            return false;
        }
    }

    /// Gives up when nothing comes for a while.
    sealed class PatientStream(Stream inner) : Stream
    {
        public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsMemory(offset, count));
        public override int Read(Span<byte> buffer)
        {
            var bytes = new byte[buffer.Length];
            var count = Read(bytes.AsMemory());
            bytes.AsSpan(0, count).CopyTo(buffer);
            return count;
        }

        int Read(Memory<byte> buffer)
        {
            using var limit = new CancellationTokenSource(Patience);
            try
            {
                return inner.ReadAsync(buffer, limit.Token).AsTask().GetAwaiter().GetResult();
            }
            catch (IOException e)   // else it would pass for a fault of the disk
            {
                throw new HttpRequestException(e.Message, e);
            }
        }

        public override bool CanRead => true;
        public override bool CanSeek => false;
        public override bool CanWrite => false;
        public override long Length => throw new NotSupportedException();
        public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }
        public override void Flush() { }
        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
        public override void SetLength(long value) => throw new NotSupportedException();
        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    }
}
