using System.Text;

namespace Larkfield.Engine;

/// <summary>A request to a web server, which runs on other threads; ask `IsDone` or wait for it in a routine. Disposing
/// it cancels it.</summary>
public sealed class WebRequest : IWait, IDisposable
{
    const int LargestAnswer = 64 << 20;

    static readonly HttpClient client = new(new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(2) })
    {
        // Ends requests that were forgotten; callers have shorter limits of their own.
        Timeout = TimeSpan.FromMinutes(5),
        MaxResponseContentBufferSize = LargestAnswer,
    };

    readonly CancellationTokenSource end = new();
    readonly Task<(byte[] Bytes, string? Text, string? Error)> answer;

    WebRequest(string url, WebForm? form) => answer = Task.Run(() => Fetch(url, form, end.Token));

    /// <summary>Starts a GET, or a POST of the form.</summary>
    public static WebRequest Send(string url, WebForm? form = null) => new(url, form);

    public bool IsDone => answer.IsCompleted;
    bool IWait.IsOver => IsDone;

    /// <summary>The answer's body, once it is there; empty after an error.</summary>
    public byte[] Bytes => answer.Result.Bytes;
    public string? Text => answer.Result.Text;

    /// <summary>What went wrong; null when all went well.</summary>
    public string? Error => answer.Result.Error;

    static async Task<(byte[], string?, string?)> Fetch(string url, WebForm? form, CancellationToken end)
    {
        try
        {
            using var request = new HttpRequestMessage(form == null ? HttpMethod.Get : HttpMethod.Post, url);
            if (form != null)
                request.Content = new StringContent(form.ToString(), Encoding.UTF8, "application/x-www-form-urlencoded");
            using var response = await client.SendAsync(request, end).ConfigureAwait(false);
            if (!response.IsSuccessStatusCode)
                return ([], null, $"{(int)response.StatusCode} {response.ReasonPhrase}");
            return (await response.Content.ReadAsByteArrayAsync(end)
                .ConfigureAwait(false), await response.Content.ReadAsStringAsync(end).ConfigureAwait(false), null);
        }
        catch (OperationCanceledException)
        {
            return ([], null, "The server took too long");
        }
        catch (Exception e) when (e is HttpRequestException or IOException or InvalidOperationException
            or UriFormatException or NotSupportedException)
        {
            return ([], null, e.Message);
        }
    }

    public void Dispose() => end.Cancel();
}
