using Larkfield.LocalWorld;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Simulates problems during a long game: broken links, silence, refused and late replies, replies that the
/// client can't handle, the hero's death, and a computer that goes to sleep.</summary>
sealed class Trouble(LocalWorldServer server, int seed, Action kill, Action<TimeSpan> sleep)
{
    const double MeanPause = 9, LateBy = 5;

    /// <summary>The text of exceptions that handlers throw deliberately.</summary>
    public const string OnPurpose = "a handler fails on purpose";

    readonly Random random = new(seed + 1000);
    readonly List<TaskCompletionSource> late = [];
    double left, pause = 5;

    /// <summary>Whether a problem, such as a lost connection, is being simulated now.</summary>
    public bool IsOn => left > 0;

    /// <summary>Begins the next simulated problem, such as a broken link, when it is due, and ends it again. `seconds`
    /// is the time since the last call. Returns the description of a problem that has just begun, otherwise
    /// null.</summary>
    public string? Step(double seconds)
    {
        if (left > 0)
        {
            left -= seconds;
            if (left <= 0)
                End();
            return null;
        }
        pause -= seconds;
        if (pause > 0)
            return null;
        pause = MeanPause * 2 * random.NextDouble();
        left = 1 + 6 * random.NextDouble();
        return Begin();
    }

    string Begin()
    {
        const int Refused = 1, NoSuchSession = 2000;
        switch (random.Next(14))
        {
            case 0:
                server.Proxy.CutLinks();
                return "TROUBLE the link is cut";
            case 1:
                (random.Next(2) == 0 ? server.Switches.Sent : server.Switches.Received).CutAfter(random.Next(1, 4000));
                return "TROUBLE the link will be cut amid a packet";
            case 2:
                server.Switches.Silent = true;
                return $"TROUBLE silence for {left:0.0} s";
            case 3:
                left *= 4;
                server.Switches.Away = true;
                server.Proxy.CutLinks();
                return $"TROUBLE the world is away for {left:0.0} s";
            case 4 or 5:
                var code = RkErrors.ErrString.Keys.ElementAt(random.Next(RkErrors.ErrString.Count));
                server.Switches.Next(new() { ErrorCode = code, OnlyCalls = true, Times = random.Next(1, 4) });
                return $"TROUBLE the next call is refused with {code}";
            case 6:
                server.Switches.RefuseResyn(NoSuchSession);
                server.Proxy.CutLinks();
                return "TROUBLE the link is cut, and the world has forgotten the session";
            case 7:
                server.Switches.RefuseSyn(Refused);
                return "TROUBLE the next connection is refused";
            case 8:
                var hours = random.Next(1, 12);
                sleep(TimeSpan.FromHours(hours));
                return $"TROUBLE the computer has slept for {hours} h";
            case 9 or 10:
                kill();
                return "TROUBLE the hero dies";
            case 11 or 12:
                var times = random.Next(1, 4);
                MainDataManager.BeforeReplyIsUsed = () =>
                {
                    if (--times >= 0)
                        throw new InvalidDataException(OnPurpose);
                };
                return $"TROUBLE the handlers of the next {times} answers fail";
            default:
                left = LateBy;
                late.Add(new());
                server.Switches.Next(new() { After = late[^1].Task, Times = random.Next(1, 3) });
                return $"TROUBLE the next answer comes {left:0.0} s late";
        }
    }

    public void End()
    {
        MainDataManager.BeforeReplyIsUsed = null;
        server.Switches.Clear();
        foreach (var reply in late)
            reply.TrySetResult();
        late.Clear();
        left = 0;
    }
}
