/*
 * Checks the web request helpers of `VLUtil` against a real HTTP listener on the local machine. A
 * background thread runs `Serve`, which records each request in `seen` and pairs it with the next
 * entry of `answers`, so a test queues its answers before the requests that need them. `Request`
 * starts a routine on `host`, and the callback's arguments end up in `heard`. The routine advances
 * as the test calls `Step` or `StepUntil`, while the server works on its own threads, which is why
 * tests wait for `seen` or `heard` to change before they assert.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Text;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Scripts;

/// <summary>Tests requests to a small web server, with the loading indicator on the screen.</summary>
public sealed class WebRequestTests : EngineTest
{
    sealed class Host : Component;

    readonly HttpListener server = new();
    readonly string address;
    /// <summary>
    /// Filled by the server's thread and read by the test's, so it has to be a concurrent queue.
    /// The same goes for `answers`, in the other direction.
    /// </summary>
    readonly ConcurrentQueue<string> seen = new();
    readonly ConcurrentQueue<Action<HttpListenerResponse>> answers = new();
    /// <summary>
    /// The asserted pairs hold either a text or an error, with null for the other.
    /// </summary>
    readonly List<(string? Text, string? Error)> heard = [];
    readonly Host host;
    readonly LoadingIndicatorController indicator;

    public WebRequestTests()
    {
        // Each test's server needs its own port. Otherwise, a client could send its request over a connection to the
        // previous test's server.
        server.Prefixes.Add(address = $"http://127.0.0.1:{TestPorts.Next()}/");
        server.Start();
        new Thread(Serve) { IsBackground = true }.Start();
        host = new SceneObject("Host").AddComponent<Host>();
        indicator = new SceneObject("Indicator").AddComponent<LoadingIndicatorController>();
        indicator.label = indicator.Object.AddComponent<Label>();
        // Starts hidden, so that an active indicator later proves that a request has shown it.
        indicator.Object.SetActive(false);
        // This static field outlives the test, so `Dispose` clears it.
        LoadingIndicatorController.s_instance = indicator;
    }

    public override void Dispose()
    {
        server.Close();
        LoadingIndicatorController.s_instance = null;
        base.Dispose();
    }

    void Serve()
    {
        try
        {
            while (true)
            {
                var call = server.GetContext();
                // The body is read before the request is recorded, so an entry in `seen` is
                // complete as soon as a test can find it.
                var body = new StreamReader(call.Request.InputStream).ReadToEnd();
                // Without a body the text would end in a space, so "GET / " is trimmed to "GET /".
                seen.Enqueue($"{call.Request.HttpMethod} {call.Request.RawUrl} {body}".TrimEnd());
                // Answers are matched to requests in the order of arrival. With nothing queued,
                // the client gets "late".
                var answer = answers.TryDequeue(out var next) ? next : Say("late");
                // Answering on a pool thread leaves this loop free to accept the next request.
                ThreadPool.QueueUserWorkItem(_ => Guard.Run(() => answer(call.Response)));
            }
        }
        catch (Exception e) when (e is HttpListenerException or ObjectDisposedException or InvalidOperationException)
        {
            // The server was closed at the end of the test, which ends this loop.
        }
    }

    static Action<HttpListenerResponse> Say(string text, int status = 200) => response =>
    {
        response.StatusCode = status;
        response.Close(Encoding.UTF8.GetBytes(text), false);
    };

    // Leaves a web request without an answer.
    static void Never(HttpListenerResponse response) { }

    void Request(string path = "", WebForm? form = null)
        => host.StartRoutine(VLUtil.RequestWWW2IE(address + path, form, (text, error) => heard.Add((text, error))));

    [Fact]
    public void A_slow_answer_covers_the_screen_and_the_second_attempt_succeeds()
    {
        answers.Enqueue(Never);
        // The expected body below shows the encoding: the space becomes %20 and the ampersand %26,
        // so the value can't be taken for a second field.
        Request("info", new WebForm().Add("a", "1").Add("b", "둘 &"));
        StepUntil(() => !seen.IsEmpty);
        Assert.True(indicator.IsActive());
        Assert.Equal("Requesting...", indicator.label!.text);
        // Queued for the second attempt. `Never` was at the head of the queue, so the first
        // request can't take this answer.
        answers.Enqueue(Say("""{"x":"값"}"""));
        Step(1000);
        StepUntil(() => heard.Count > 0);
        // More steps would expose a second callback or a third request.
        Step(2000);
        Assert.Equal([("""{"x":"값"}""", null)], heard);
        Assert.False(indicator.IsActive());
        Assert.Equal(["POST /info a=1&b=%EB%91%98%20%26", "POST /info a=1&b=%EB%91%98%20%26"], seen);
    }

    [Fact]
    public void After_three_time_outs_the_caller_hears_so_even_when_another_request_has_hidden_the_indicator()
    {
        // One for each attempt. A fourth attempt would be answered with "late" and break the
        // assertion.
        for (var i = 0; i < 3; i++)
            answers.Enqueue(Never);
        Request();
        Step(500);
        indicator.Hidden();
        Step(3000);
        Assert.Equal([(null, "서버 응답 대기 시간을 초과하였습니다.")], heard);
    }

    [Fact]
    public void An_error_is_told_at_once()
    {
        answers.Enqueue(Say("", 404));
        Request();
        StepUntil(() => heard.Count == 1);
        Assert.Equal((null, "서버 연결이 원할하지 않아\n타이틀 화면으로 돌아갑니다."), heard[0]);
        Assert.Contains(LogLines, l => l.Text.Contains("404"));
        // One recorded request means that an error status isn't tried again, unlike a time-out.
        Assert.Single(seen);
        // Nothing listens from here on, so the next request fails without any status and must
        // still give the same message.
        server.Stop();
        Request();
        StepUntil(() => heard.Count == 2);
        Assert.Equal(heard[0], heard[1]);

        // This failing request has the player's id in its URL. The log must not contain the id, because it is enough to
        // sign in.
        host.StartRoutine(VLUtil.RequestWWW2IE(address.Replace("http:", "https:"), new WebForm().Add("pid", "5ECRE7"),
            (text, error) => heard.Add((text, error))));
        StepUntil(() => heard.Count == 3);
        Assert.Equal((null, "서버 연결이 원할하지 않아\n타이틀 화면으로 돌아갑니다."), heard[2]);
        Assert.Contains(LogLines, l => l.Text.Contains("can't be fetched"));
        Assert.DoesNotContain(LogLines, l => l.Text.Contains("5ECRE7"));
    }

    [Fact]
    public void Requests_end_with_their_caller()
    {
        answers.Enqueue(Say("here"));
        Request();
        host.Destroy();
        heard.Clear();   // Ignore a reply that arrived while `host` still existed.
        // Waits until the request has reached the server, so that a reply is really on its way to
        // the destroyed caller.
        StepUntil(() => !seen.IsEmpty);
        Step(100);
        Assert.Empty(heard);
    }

    /// <summary>
    /// Only a whole number counts as an error code, with spaces around it allowed. An object, null
    /// and 1.5 give an empty text, 14001 has its own message, and -77 is put into the general one.
    /// </summary>
    [Theory]
    [InlineData("""{"USER_SEQ":1}""", "")]
    [InlineData(null, "")]
    [InlineData("1.5", "")]
    [InlineData(" 14001 ", "파티가 매칭을 진행 중입니다.")]
    [InlineData("-77", "오류가 발생했습니다. [ -77 ]")]
    public void A_bare_number_is_an_error(string? answer, string text) => Assert.Equal(text, VLUtil.IsWWWError(answer));

    [Fact]
    public void Workers_can_wait_for_an_answer()
    {
        // The first attempt uses up this 500 and `RequestWWW` tries again, hence the two "GET /"
        // entries below.
        answers.Enqueue(Say("", 500));
        answers.Enqueue(Say("here"));
        answers.Enqueue(Say("posted"));
        VLUtil.ResponseWWW? got = null, posted = null;
        VLUtil.StartThread(() =>
        {
            got = VLUtil.RequestWWW(address, null);
            posted = VLUtil.RequestWWW(address, new WebForm().Add("a", "1"));
            // `getTLS` must also work with a server that speaks plain HTTP, like this one.
            VLUtil.getTLS(address, "a=1&b=2");
        }).Join();
        Assert.Equal(("here", null, "posted"), (got!.result, got.error, posted!.result));
        // The last entry comes from `getTLS`, which sends its data as the query string.
        Assert.Equal(["GET /", "GET /", "POST / a=1", "GET /?a=1&b=2"], seen);
    }
}
