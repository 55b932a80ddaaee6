using System.Text;
using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>Changes the next answers to one kind of request.</summary>
public sealed record AnswerRule
{
    /// <summary>A method of the game socket ("user.get_field") or an HTTP path ("/info/prelogin"); null means
    /// any.</summary>
    public string? Method { get; init; }

    /// <summary>How many answers the rule applies to.</summary>
    public int Times { get; init; } = 1;

    public int DelayMs { get; init; }

    /// <summary>The answer also waits for this task. A test in the same process can so decide the moment exactly,
    /// without a delay.</summary>
    [JsonIgnore]
    public Task? After { get; init; }

    /// <summary>The call fails with this error. Over HTTP the code is the whole answer to an /info request, and the
    /// status of any other.</summary>
    public int? ErrorCode { get; init; }
    public string? ErrorMsg { get; init; }

    /// <summary>Replaces the answer's text, which may be malformed on purpose.</summary>
    public string? Body { get; init; }

    /// <summary>How the answer's body is packed, over the game socket only; null packs it as usual.</summary>
    public BodyType? Type { get; init; }

    /// <summary>Bytes to send in place of the reply's whole frame, over the game socket only.</summary>
    public byte[]? Frame { get; init; }

    /// <summary>The request is never answered.</summary>
    public bool Never { get; init; }

    internal Task Wait(CancellationToken end = default)
        => Task.WhenAll(Task.Delay(Never ? Timeout.Infinite : DelayMs, end), (After ?? Task.CompletedTask).WaitAsync(end));
}

/// <summary>Makes the world misbehave, for tests of the client. Until a test uses one of the switches, the world
/// behaves as usual.</summary>
public sealed class TestSwitches
{
    readonly object gate = new();
    readonly List<(AnswerRule Rule, int Left)> rules = [];
    readonly Queue<int> synRefusals = new(), resynRefusals = new();
    readonly List<(byte[] Body, Action Send)> held = [];
    int toHold;

    /// <summary>Cut a link after a number of bytes: `Sent` counts those to the client, `Received` those from
    /// it.</summary>
    public ByteBudget Sent { get; } = new();
    public ByteBudget Received { get; } = new();

    /// <summary>While set, the proxy neither handles nor sends any data. Afterwards it goes on where it stopped,
    /// without loss.</summary>
    public volatile bool Silent;

    /// <summary>While set, new links are closed at once, as if no server were there.</summary>
    public volatile bool Away;

    /// <summary>Called with the name of each call that a client makes, just before the world answers it. Runs on the
    /// answering thread.</summary>
    public Action<string>? OnCall { get; set; }

    /// <summary>Called as `OnCall` is, with the name of the call and its arguments as JSON.</summary>
    public Action<string, string>? OnArguments { get; set; }

    public void Next(AnswerRule rule)
    {
        lock (gate)
            rules.Add((rule, rule.Times));
    }

    /// <summary>Turns all misbehaviour off, also what was ordered and hasn't happened yet. Sends the replies that were
    /// held back.</summary>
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

    /// <summary>The texts of the replies that were shuffled last, in the order in which they were sent.</summary>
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
            var index = rules.FindIndex(r => r.Rule.Method == null || r.Rule.Method == method);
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

    // Holds a reply back while replies are shuffled. Returns the replies to send now, or null when replies aren't held.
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
            new Random(due.Length).Shuffle(due);   // a fixed seed: a test that fails does so again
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

/// <summary>Counts the bytes that a link may still carry before it breaks.</summary>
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

    /// <summary>Takes `count` bytes from the budget. Returns true when the link must break; `count` is then how many
    /// bytes still pass.</summary>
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
