using System.Net.Sockets;
using System.Text;

namespace Larkfield.Engine;

/// <summary>An HTTP request that runs in the background. Poll `IsDone`, or wait for the request in a coroutine (`yield
/// return`). Disposing cancels it.</summary>
public sealed class WebRequest : IWait, IDisposable
{
    const int LargestAnswer = 64 << 20;

    static readonly HttpClient client = new(new SocketsHttpHandler
    {
        PooledConnectionLifetime = TimeSpan.FromMinutes(2), ConnectCallback = ServerConnection.OpenForHttp
    })
    {
        // A last resort against requests that never end. Callers stop waiting much earlier.
        Timeout = TimeSpan.FromMinutes(5),
        MaxResponseContentBufferSize = LargestAnswer,
    };

    readonly CancellationTokenSource end = new();
    readonly Task<(byte[] Bytes, string? Text, string? Error)> answer;

    WebRequest(string url, WebForm? form) => answer = Task.Run(() => Fetch(url, form, end.Token));

    /// <summary>Starts a GET request, or a POST request if there is a form.</summary>
    public static WebRequest Send(string url, WebForm? form = null) => new(url, form);

    public bool IsDone => answer.IsCompleted;
    bool IWait.IsOver => IsDone;

    /// <summary>The response body; empty after an error. Blocks until the request is done.</summary>
    public byte[] Bytes => answer.Result.Bytes;
    public string? Text => answer.Result.Text;

    /// <summary>The error message; null if the request succeeded.</summary>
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
        catch (Exception e) when (e is HttpRequestException or SocketException or IOException or InvalidOperationException
            or UriFormatException or NotSupportedException)
        {
            return ([], null, e.Message);
        }
    }

    public void Dispose() => end.Cancel();
}
