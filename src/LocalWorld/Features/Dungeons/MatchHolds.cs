using RC;

namespace Larkfield.LocalWorld;

/// <summary>While a client loads a field or plays a cut scene, it asks that a match which gets ready is kept back.
/// Whoever announces matches must ask `IsHeld` first.</summary>
[Saved("matchHolds")]
public sealed class MatchHolds : PlayerState
{
    /// <summary>In Unix seconds: the hold of a field load or a flight, and that of a tutorial or a cut scene.</summary>
    public long LoadingUntil { get; set; }
    public long SceneUntil { get; set; }

    public bool IsHeld(long now) => now < Math.Max(LoadingUntil, SceneUntil);
}

static class MatchHoldCalls
{
    // Seconds. No hold lasts longer, also one without an end of its own: others wait for that match.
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

    // Ends the hold of a cut scene that was cut off with the player's last session.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<MatchHolds>().SceneUntil = 0;
}
