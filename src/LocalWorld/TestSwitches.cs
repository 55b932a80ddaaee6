using System.Text;
using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>How the next answers to one request differ from the usual ones.</summary>
public sealed record AnswerRule
{
    /// <summary>A method of the game socket ("user.get_field") or an HTTP path ("/info/prelogin"); none means any.</summary>
    public string? Method { get; init; }

    /// <summary>How many answers it holds for.</summary>
    public int Times { get; init; } = 1;

    public int DelayMs { get; init; }

    /// <summary>The answer waits for this, too: for tests in the same process, which then need no luck with the time.</summary>
    [JsonIgnore]
    public Task? After { get; init; }

    /// <summary>The call fails with this error. Over HTTP an info request answers the bare number, any other has it as
    /// its status.</summary>
    public int? ErrorCode { get; init; }
    public string? ErrorMsg { get; init; }

    /// <summary>The answer's text as it stands, well-formed or not.</summary>
    public string? Body { get; init; }

    public BodyType? Type { get; init; }

    /// <summary>Bytes that stand in the session's stream in place of the reply's whole frame.</summary>
    public byte[]? Frame { get; init; }

    /// <summary>No answer at all.</summary>
    public bool Never { get; init; }

    internal Task Wait(CancellationToken end = default)
        => Task.WhenAll(Task.Delay(Never ? Timeout.Infinite : DelayMs, end), (After ?? Task.CompletedTask).WaitAsync(end));
}

/// <summary>Makes the world misbehave, for tests of the client. Untouched, it changes nothing.</summary>
public sealed class TestSwitches
{
    readonly object gate = new();
    readonly List<(AnswerRule Rule, int Left)> rules = [];
    readonly Queue<int> synRefusals = new(), resynRefusals = new();
    readonly List<(byte[] Body, Action Send)> held = [];
    int toHold;

    /// <summary>Cuts a link in the middle of what it carries, in either direction.</summary>
    public ByteBudget Sent { get; } = new();
    public ByteBudget Received { get; } = new();

    /// <summary>The proxy neither reads nor writes while this is set; nothing is lost by it.</summary>
    public volatile bool Silent;

    /// <summary>New links are closed at once, as if nobody were there.</summary>
    public volatile bool Away;

    /// <summary>Hears the name of each call that a client makes, on the socket's thread.</summary>
    public Action<string>? OnCall { get; set; }

    /// <summary>The same with the text of its arguments.</summary>
    public Action<string, string>? OnArguments { get; set; }

    public void Next(AnswerRule rule)
    {
        lock (gate)
            rules.Add((rule, rule.Times));
    }

    /// <summary>From now on all is as usual, whatever was ordered and hasn't happened yet.</summary>
    public void Clear()
    {
        lock (gate)
        {
            rules.Clear();
            synRefusals.Clear();
            resynRefusals.Clear();
        }
        Sent.Clear();
        Received.Clear();
        Silent = Away = false;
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

    /// <summary>The texts of the replies that were shuffled last, in the order in which they left.</summary>
    public string[] Shuffled { get; private set; } = [];

    /// <summary>The next replies wait for each other and then come in an order of chance.</summary>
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

    // None when replies aren't held; else those that leave now.
    (byte[] Body, Action Send)[]? Hold(byte[] body, Action send)
    {
        lock (gate)
        {
            if (toHold == 0)
                return null;
            held.Add((body, send));
            if (--toHold > 0)
                return [];
            var due = held.ToArray();
            held.Clear();
            new Random(due.Length).Shuffle(due);   // the same each time: a test that fails does so again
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

/// <summary>Counts bytes down to the place where a link is to break.</summary>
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

    /// <summary>True when the link breaks here; `count` is then what still passes.</summary>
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
