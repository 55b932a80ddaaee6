using RC;

namespace Larkfield.LocalWorld;

/// <summary>Whether the client plays a tutorial or a cut scene, and shows news of the guild only afterwards.
/// `Guilds.Tell` marks such news for it.</summary>
[Saved("guildNewsHolds")]
public sealed class NewsHold : PlayerState
{
    /// <summary>The end of the hold, in Unix seconds.</summary>
    public long Until { get; set; }

    public bool IsHeld(long now) => now < Until;
}

static class NewsHoldCalls
{
    // Seconds. A hold ends after this time at the latest, also if the client names no end.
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

    // Ends a hold that the player's last session has left behind.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<NewsHold>().Until = 0;
}
