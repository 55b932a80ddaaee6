using RC;

namespace Larkfield.LocalWorld;

/// <summary>While a client plays a tutorial or a cut scene, it asks that news of the guild is kept back.
/// Whoever sends such news must ask `IsHeld` first.</summary>
[Saved("guildNewsHolds")]
public sealed class NewsHold : PlayerState
{
    /// <summary>The end of the hold, in Unix seconds.</summary>
    public long Until { get; set; }

    public bool IsHeld(long now) => now < Until;
}

static class NewsHoldCalls
{
    // The longest hold in seconds, also for one without an end of its own.
    const int LongestHold = 600;

    [Handler]
    static guild.set_hold_guild_push_message_res Hold(Call call, int expire)
    {
        call.Player.Get<NewsHold>().Until = call.Now + (expire == 0 ? LongestHold : Math.Min(expire, LongestHold));
        return default;
    }

    [Handler]
    static guild.release_hold_guild_push_message_res Release(Call call)
    {
        call.Player.Get<NewsHold>().Until = 0;
        return default;
    }

    // Ends the hold of a cut scene that was cut off with the player's last session.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<NewsHold>().Until = 0;
}
