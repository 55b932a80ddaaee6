using RC;

namespace Larkfield.LocalWorld;

/// <summary>Times in which the `Matchmaker` calls the player to no match. The client asks for them while it loads a
/// field, and during flights and scenes.</summary>
[Saved("matchHolds")]
public sealed class MatchHolds : PlayerState
{
    /// <summary>When the hold for loading a field or for a flight ends, in Unix seconds.</summary>
    public long LoadingUntil { get; set; }

    /// <summary>When the hold for a tutorial or cut scene ends, in Unix seconds.</summary>
    public long SceneUntil { get; set; }

    public bool IsHeld(long now) => now < Math.Max(LoadingUntil, SceneUntil);
}

static class MatchHoldCalls
{
    // Seconds. A hold ends after this time at the latest, also if the client names no end: others wait for the match.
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
        Of(call).SceneUntil = 0;
        return default;
    }

    // Ends a hold that a scene of the player's last session has left behind.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<MatchHolds>().SceneUntil = 0;
}
