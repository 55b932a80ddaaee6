using System.Text;
using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>Changes the next replies to one kind of request, for tests.</summary>
public sealed record AnswerRule
{
    /// <summary>A method of the game socket ("user.get_field") or an HTTP path ("/info/prelogin"); null means
    /// any.</summary>
    public string? Method { get; init; }

    /// <summary>Whether the rule only changes replies of the game socket, and no HTTP request.</summary>
    public bool OnlyCalls { get; init; }

    /// <summary>How many replies this rule changes before it ends.</summary>
    public int Times { get; init; } = 1;

    public int DelayMs { get; init; }

    /// <summary>A task to wait for before replying. It lets a test in the same process choose the exact moment, without
    /// a delay.</summary>
    [JsonIgnore]
    public Task? After { get; init; }

    /// <summary>Called for each reply. The reply waits for the returned task.</summary>
    [JsonIgnore]
    public Func<Task>? Delay { get; init; }

    /// <summary>Lets the request fail with this error. Over HTTP, the code is the body of the reply to an /info
    /// request, and the status of any other reply.</summary>
    public int? ErrorCode { get; init; }
    public string? ErrorMsg { get; init; }

    /// <summary>Replaces the body of the reply. It may be invalid on purpose.</summary>
    public string? Body { get; init; }

    /// <summary>The encoding of the reply's body, for the game socket only. If null, the server chooses it as for any
    /// other reply.</summary>
    public BodyType? Type { get; init; }

    /// <summary>The bytes to send instead of the whole reply, including its header. For the game socket only.</summary>
    public byte[]? Frame { get; init; }

    /// <summary>Whether to never reply to the request.</summary>
    public bool Never { get; init; }

    internal Task Wait(CancellationToken end = default)
        => Task.WhenAll(Task.Delay(Never ? Timeout.Infinite : DelayMs, end), (After ?? Task.CompletedTask).WaitAsync(end),
            (Delay?.Invoke() ?? Task.CompletedTask).WaitAsync(end));
}

/// <summary>Simulates server faults, for tests of the client. Has no effect until a test uses it.</summary>
public sealed class TestSwitches
{
    readonly object gate = new();
    readonly List<(AnswerRule Rule, int Left)> rules = [];
    readonly Queue<int> synRefusals = new(), resynRefusals = new();
    readonly List<(byte[] Body, Action Send)> held = [];
    int toHold;

    /// <summary>Tests use these to cut the connection after a number of bytes sent to the client, or received from
    /// it.</summary>
    public ByteBudget Sent { get; } = new();
    public ByteBudget Received { get; } = new();

    /// <summary>While this is true, no data passes between client and server. It is delivered afterwards.</summary>
    public volatile bool Silent;

    /// <summary>While this is true, new connections are closed at once, as if there were no server.</summary>
    public volatile bool Away;

    /// <summary>Called with the name of each client call before the world handles it. Runs on the thread that handles
    /// the call.</summary>
    public Action<string>? OnCall { get; set; }

    /// <summary>Called before each client call is handled, with the call's name and its arguments as JSON.</summary>
    public Action<string, string>? OnArguments { get; set; }

    public void Next(AnswerRule rule)
    {
        lock (gate)
            rules.Add((rule, rule.Times));
    }

    /// <summary>Ends all simulated faults, including those that haven't happened yet. Sends the replies that were held
    /// back.</summary>
    public void Clear()
    {
        (byte[] Body, Action Send)[] heldBack;
        lock (gate)
        {
            rules.Clear();
            synRefusals.Clear();
            resynRefusals.Clear();
            toHold = 0;
            heldBack = [.. held];
            held.Clear();
        }
        Sent.Clear();
        Received.Clear();
        Silent = Away = false;
        foreach (var reply in heldBack)
            reply.Send();
    }

    public void RefuseSyn(int code)
    {
        lock (gate)
            synRefusals.Enqueue(code);
    }

    public void RefuseResyn(int code)
    {
        lock (gate)
            resynRefusals.Enqueue(code);
    }

    /// <summary>The JSON of the replies that `ShuffleReplies` has mixed up, in their new order.</summary>
    public string[] Shuffled { get; private set; } = [];

    /// <summary>Holds back the next `count` replies, then sends them in random order.</summary>
    public void ShuffleReplies(int count)
    {
        lock (gate)
            toHold = count;
    }

    internal int? NextSynRefusal() => Take(synRefusals);
    internal int? NextResynRefusal() => Take(resynRefusals);

    internal AnswerRule? RuleFor(string method)
    {
        lock (gate)
        {
            var index = rules.FindIndex(r => (r.Rule.Method == null || r.Rule.Method == method)
                && !(r.Rule.OnlyCalls && method.StartsWith('/')));
            if (index < 0)
                return null;
            var (rule, left) = rules[index];
            if (left > 1)
                rules[index] = (rule, left - 1);
            else
                rules.RemoveAt(index);
            return rule;
        }
    }

    internal void Pass(byte[] body, Action send)
    {
        if (Hold(body, send) is not { } due)
            send();
        else
            foreach (var reply in due)
                reply.Send();
    }

    // Holds back a reply while `ShuffleReplies` is active. Returns the replies to send now, or null if it isn't active.
    (byte[] Body, Action Send)[]? Hold(byte[] body, Action send)
    {
        lock (gate)
        {
            if (toHold == 0)
                return null;
            held.Add((body, send));
            toHold--;
            if (toHold > 0)
                return [];
            var due = held.ToArray();
            held.Clear();
            // A fixed seed always gives the same order, so that a failing test can be repeated.
            new Random(due.Length).Shuffle(due);
            Shuffled = [.. due.Select(reply => Encoding.UTF8.GetString(reply.Body))];
            return due;
        }
    }

    internal async ValueTask WhileSilent()
    {
        while (Silent)
            await Task.Delay(10);
    }

    int? Take(Queue<int> refusals)
    {
        lock (gate)
            return refusals.TryDequeue(out var code) ? code : null;
    }
}

/// <summary>Limits the number of bytes that a connection may transfer before it is closed.</summary>
public sealed class ByteBudget
{
    readonly object gate = new();
    long? left;

    public void CutAfter(long bytes)
    {
        lock (gate)
            left = bytes;
    }

    internal void Clear()
    {
        lock (gate)
            left = null;
    }

    /// <summary>Deducts `count` bytes from the budget before they are forwarded. If they use it up, reduces `count` to
    /// what was left and returns true, so that the caller closes the connection.</summary>
    internal bool Spend(ref int count)
    {
        lock (gate)
        {
            if (left == null)
                return false;
            if (count < left)
            {
                left -= count;
                return false;
            }
            count = (int)left;
            left = null;
            return true;
        }
    }
}
