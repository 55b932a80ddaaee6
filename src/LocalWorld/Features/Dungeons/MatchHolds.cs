using RC;

namespace Larkfield.LocalWorld;

/// <summary>Periods during which the `Matchmaker` doesn't call the player to a match. The client requests them while it
/// loads a field, and during flights and cut scenes.</summary>
[Saved("matchHolds")]
public sealed class MatchHolds : PlayerState
{
    /// <summary>The time until which no match may start because the player is loading a field or flying, or another scene may
    /// follow the last one, in Unix seconds.</summary>
    public long LoadingUntil { get; set; }

    /// <summary>The time until which no match may start because of a tutorial or cut scene, in Unix seconds.</summary>
    public long SceneUntil { get; set; }

    public bool IsHeld(long now) => now < Math.Max(LoadingUntil, SceneUntil);
}

static class MatchHoldCalls
{
    // The maximum number of seconds for which a client can delay a match, because other players may be waiting for it.
    const int LongestHold = 600;

    static MatchHolds Of(Call call) => call.Player.Get<MatchHolds>();

    static long End(Call call, int expire) => call.Now + (expire == 0 ? LongestHold : Math.Min(expire, LongestHold));

    [Handler]
    static match.set_hold_ready_match_res Hold(Call call, int expire)
    {
        Of(call).LoadingUntil = End(call, expire);
        return default;
    }

    [Handler]
    static match.release_hold_ready_match_res Release(Call call)
    {
        Of(call).LoadingUntil = 0;
        return default;
    }

    [Handler]
    static match.set_hold_all_ready_match_res HoldAll(Call call, int expire)
    {
        Of(call).SceneUntil = End(call, expire);
        return default;
    }

    [Handler]
    static match.release_hold_all_ready_match_res ReleaseAll(Call call)
    {
        const int untilNextScene = 2;
        var own = Of(call);
        own.SceneUntil = 0;
        // After a talk, a movie may begin, which the match would break off.
        own.LoadingUntil = Math.Max(own.LoadingUntil, call.Now + untilNextScene);
        return default;
    }

    // A player who signs in can't be in a cut scene any more, so he can be matched again.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<MatchHolds>().SceneUntil = 0;
}
