using RC;

namespace Larkfield.LocalWorld;

/// <summary>Whether the player's client is playing a tutorial or cut scene. `Guilds.Tell` then marks guild
/// notifications, so that the client shows them only afterwards.</summary>
[Saved("guildNewsHolds")]
public sealed class NewsHold : PlayerState
{
    /// <summary>The time until which the client shows no guild notifications, because it plays a tutorial or cut scene.
    /// In Unix seconds.</summary>
    public long Until { get; set; }

    public bool IsHeld(long now) => now < Until;
}

static class NewsHoldCalls
{
    // The longest time in seconds for which guild notifications can be held back. Also used if the client specifies
    // none.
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

    // A new session never starts with guild notifications held back.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<NewsHold>().Until = 0;
}
