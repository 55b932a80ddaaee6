using System.Collections;
using System.Globalization;
using System.Text;

namespace Larkfield;

/// <summary>HTTP requests to the game's web servers, such as the info server and the content list.</summary>
public static partial class VLUtil
{
    /// <summary>The total time in milliseconds after which a request is no longer repeated.</summary>
    public const int MAX_TIMEOUT_HTTP_CONNECT_MILLISEC = 30000;

    const int StepMilliseconds = 10;
    const string Unreachable = "서버 연결이 원할하지 않아\n타이틀 화면으로 돌아갑니다.";
    static readonly string TEXT_REQUEST = L.T("Requesting...")!;

    public class ResponseWWW
    {
        public string? result, error;
    }

    /// <summary>An HTTPS download on its own thread. `response` is complete once `isDone` is set.</summary>
    public class RequestTLS
    {
        public readonly ResponseWWW response = new();
        public volatile bool isDone;

        public ResponseWWW getResponse => response;

        public RequestTLS(string url) => StartThread(() =>
        {
            Download(url, response);
            isDone = true;
        });

        internal static void Download(string url, ResponseWWW response)
        {
            try
            {
                if (VLPluginManager.downloadToMemory(url, out _) is { } bytes)
                {
                    response.result = Encoding.UTF8.GetString(bytes);
                    return;
                }
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
            response.error = L.T(Unreachable);
        }
    }

    /// <summary>Starts a background thread, which doesn't keep the process alive after the window has closed.</summary>
    public static Thread StartThread(Action action) => NetCommon.StartThread("Worker", action);

    /// <summary>Sends a request as a coroutine and shows the wait indicator meanwhile. Retries twice after a timeout.
    /// `callback` gets the response text or an error message to display; it isn't called if the coroutine is stopped
    /// early.</summary>
    public static IEnumerator RequestWWW2IE(string url, WebForm? form, Action<string?, string?> callback)
    {
        Log.Info("RequestWWW2IE: " + url);
        if (LoadingIndicatorController.s_instance.Alive())
            LoadingIndicatorController.s_instance.Show(TEXT_REQUEST);
        var step = new WaitSeconds(StepMilliseconds / 1000f);
        ResponseWWW? response = null;
        for (var accWaitMS = 0; response == null
            && accWaitMS < MAX_TIMEOUT_HTTP_CONNECT_MILLISEC; accWaitMS += SocketManager.CONNECT_TIMEOUT_MILLISEC)
        {
            using var attempt = new Attempt(url, form);
            // Adds up the lengths of the waits instead of reading the clock, so that the request doesn't time out while
            // the game is suspended.
            for (var waitMS = StepMilliseconds; !attempt.IsDone
                && waitMS < SocketManager.CONNECT_TIMEOUT_MILLISEC; waitMS += StepMilliseconds)
                yield return step;
            if (attempt.IsDone)
                response = attempt.Response;
        }
        if (LoadingIndicatorController.s_instance.Alive())
            LoadingIndicatorController.s_instance.Hidden();
        callback(response?.result, response == null ? L.T("서버 응답 대기 시간을 초과하였습니다.") : response.error);
    }

    // One HTTP or HTTPS request. A response that arrives after `Dispose` is ignored.
    sealed class Attempt : IDisposable
    {
        readonly RequestTLS? secure;
        readonly WebRequest? plain;

        public Attempt(string url, WebForm? form)
        {
            if (IsTLS(url))
                secure = new(WithQuery(url, form?.ToString()));
            else
                plain = WebRequest.Send(url, form);
        }

        public bool IsDone => secure?.isDone ?? plain!.IsDone;
        public ResponseWWW Response => secure?.getResponse ?? Read(plain!);

        // Converts the finished request to a response. Logs the technical error and gives the player a readable
        // message.
        static ResponseWWW Read(WebRequest request)
        {
            if (request.Error == null)
                return new() { result = request.Text };
            Log.Error("The request failed: " + request.Error);
            return new() { error = L.T(Unreachable) };
        }

        public void Dispose() => plain?.Dispose();
    }

    static bool IsTLS(string url) => url.StartsWith("https", StringComparison.Ordinal);
    static string WithQuery(string url, string? param) => string.IsNullOrEmpty(param) ? url : $"{url}?{param}";

    /// <summary>Returns the error message if the response is a bare number, which is an error code; otherwise an empty
    /// string.</summary>
    public static string IsWWWError(string? str)
        => !int.TryParse(str, NumberStyles.Integer, CultureInfo.InvariantCulture, out var code) ? ""
            : RkErrors.ErrString.GetValueOrDefault(code) ?? string.Format(L.T("오류가 발생했습니다. [ {0} ]")!, code);

    /// <summary>Sends a request and blocks until the response arrives. Don't call it on the main thread.</summary>
    public static ResponseWWW RequestWWW(string url, WebForm? form)
        => form == null ? getWWW(url) : IsTLS(url) ? getTLS(url, form.ToString()) : postWWW(url, form);

    public static ResponseWWW getWWW(string url)
    {
        var response = new ResponseWWW();
        // Each attempt counts as at least 100 ms, so that the loop ends even if all fail immediately.
        for (var slept = 0; slept < MAX_TIMEOUT_HTTP_CONNECT_MILLISEC; slept += 100)
        {
            response = Await(url, null, ref slept);
            if (string.IsNullOrEmpty(response.error))
                break;
        }
        return response;
    }

    public static ResponseWWW postWWW(string url, WebForm form)
    {
        var slept = 0;
        return Await(url, form, ref slept);
    }

    public static ResponseWWW getTLS(string url, string param)
    {
        var response = new ResponseWWW();
        RequestTLS.Download(WithQuery(url, param), response);
        return response;
    }

    static ResponseWWW Await(string url, WebForm? form, ref int slept)
    {
        using var request = WebRequest.Send(url, form);
        for (var waited = 0; !request.IsDone; waited += 100, slept += 100)
        {
            if (waited >= SocketManager.CONNECT_TIMEOUT_MILLISEC)
                return new() { error = "timeout" };
            Thread.Sleep(100);
        }
        return new() { result = request.Text, error = request.Error };
    }
}
