using System.Collections.Concurrent;
using System.Diagnostics;

namespace Larkfield.Tests.Net;

/// <summary>Runs the client's network code for a test. The test's thread acts as the main thread, and the simulated
/// player agrees to every reconnect.</summary>
sealed class NetClient : IDisposable
{
    readonly int mainThread = Environment.CurrentManagedThreadId;
    readonly (int, int, int, double) waits = (SocketManager.CONNECT_TIMEOUT_MILLISEC, SocketManager.NETWORK_THREAD_SLEEP_MILLISEC,
        SocketManager.PONG_TIMEOUT_MILLISEC, SocketManager.DEFAULT_PING_MIN_WAIT_SEC);

    public NetClient(byte[] certificate)
    {
        World.Reset();
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Cert.connectCert = certificate;
        SocketManager.CONNECT_TIMEOUT_MILLISEC = (int)Patience.Limit.TotalMilliseconds;
        SocketManager.NETWORK_THREAD_SLEEP_MILLISEC = 1;
        // On a slow machine, a ping could otherwise arrive among the bytes that a test reads.
        SocketManager.DEFAULT_PING_MIN_WAIT_SEC = Patience.Limit.TotalSeconds;
        Log.Written += Listen;
        Log.ToConsole = Environment.GetEnvironmentVariable("NETLOG") != null;
    }

    /// <summary>The messages that the client has shown to the player and that the test hasn't read yet, oldest
    /// first.</summary>
    public ConcurrentQueue<string> Prompts { get; } = new();
    public ConcurrentQueue<string> Errors { get; } = new();
    public int Reconnects { get; private set; }

    /// <summary>How many virtual connections the server has confirmed.</summary>
    public volatile int Openings;

    /// <summary>The longest time that the main thread has worked on a single frame.</summary>
    public TimeSpan LongestFrame { get; private set; }

    /// <summary>Whether the main thread has resolved an address or connected a socket. It must not, because both can
    /// block for a long time.</summary>
    public bool HasWaitedForNetwork { get; private set; }

    public Session Session => Session.vsession!;
    public SocketManager Socket => MainDataManager.socketManager!;
    public bool IsOnMainThread => Environment.CurrentManagedThreadId == mainThread;

    public NetClient Connect(WorldProcess world)
    {
        Assert.Null(TryConnect(world.Host, world.Port));
        return this;
    }

    /// <summary>Connects and signs in a new player. The server refuses most calls before that.</summary>
    public NetClient SignIn(WorldProcess world)
    {
        Connect(world);
        var (userSeq, pid) = world.CreatePlayer();
        var errors = new List<APIError?>();
        RC.user.cipher_login(Session, userSeq, "", 1, pid, "", "", (_, error) => errors.Add(error));
        Until(() => errors.Count > 0);
        Assert.Null(errors[0]);
        return this;
    }

    /// <summary>Tries to connect. Returns the error message, or null on success.</summary>
    public string? TryConnect(string host, int port)
    {
        (bool Success, string? Text)? outcome = null;
        Frame(() => MainDataManager.instance!.Connect(host, port, (success, text) => outcome = (success, text)));
        Until(() => outcome != null);
        return outcome!.Value.Success ? null : outcome.Value.Text;
    }

    /// <summary>Runs frames until the condition is true.</summary>
    public void Until(Func<bool> done)
    {
        var since = Stopwatch.StartNew();
        while (!done())
        {
            if (since.Elapsed > Patience.Limit)
                throw new TimeoutException("Nothing happened. Read so far: " + string.Join(" | ", Prompts) + "\nErrors: "
                    + string.Join("\n", Errors.TakeLast(10)));
            Frame(MainDataManager.RunMainActions);
            Thread.Sleep(1);
        }
    }

    public void Frame(Action actions)
    {
        var start = Stopwatch.GetTimestamp();
        actions();
        if (Stopwatch.GetElapsedTime(start) is var time && time > LongestFrame)
            LongestFrame = time;
    }

    /// <summary>Runs frames until a message is shown to the player, and returns it.</summary>
    public string NextPrompt()
    {
        string? prompt = null;
        Until(() => Prompts.TryDequeue(out prompt));
        return prompt!;
    }

    /// <summary>Shortens the client's time-out for answers from the server to 0.1 s, so that the test needn't wait for
    /// it. It returns to normal when the client next shows a message.</summary>
    public void GiveUp() => SocketManager.CONNECT_TIMEOUT_MILLISEC = 100;

    // Collects the messages shown to the player, which are also written to the log.
    void Listen(LogLine line)
    {
        if (IsOnMainThread && (line.Text.StartsWith("Init.success", StringComparison.Ordinal)
            || line.Text.StartsWith("Socket try connect", StringComparison.Ordinal)))
            HasWaitedForNetwork = true;
        if (line.Text == "Connected DONE")
            Openings++;
        if (line.Level is LogLevel.Error or LogLevel.Exception)
            Errors.Enqueue(line.Text);
        if (line.Level != LogLevel.Warning)
            return;
        SocketManager.CONNECT_TIMEOUT_MILLISEC = (int)Patience.Limit.TotalMilliseconds;
        Prompts.Enqueue(line.Text);
        if (!line.Text.EndsWith("다시 연결하시겠습니까?", StringComparison.Ordinal))
            return;
        Reconnects++;
        Socket.RunThreadReconnector();
    }

    public void Dispose()
    {
        Session.vsession?.Disconnect();
        Session.vsession = null;
        MainDataManager.socketManager?.StopThread();
        MainDataManager.socketManager?.Close();
        MainDataManager.socketManager = null;
        MainDataManager.RunMainActions();
        World.Reset();
        StaticState.Reset(Moment.Exit);
        Log.Written -= Listen;
        Log.ToConsole = true;
        (SocketManager.CONNECT_TIMEOUT_MILLISEC, SocketManager.NETWORK_THREAD_SLEEP_MILLISEC,
            SocketManager.PONG_TIMEOUT_MILLISEC, SocketManager.DEFAULT_PING_MIN_WAIT_SEC) = waits;
    }
}
