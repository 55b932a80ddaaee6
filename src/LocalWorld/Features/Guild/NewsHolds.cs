using RC;

namespace Larkfield.LocalWorld;

/// <summary>Whether the client is playing a tutorial or cut scene and must show guild notifications only afterwards.
/// `Guilds.Tell` reads this.</summary>
[Saved("guildNewsHolds")]
public sealed class NewsHold : PlayerState
{
    /// <summary>When the client may show guild notifications again, in Unix seconds.</summary>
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

    // Lets guild notifications through again, because the tutorial or cut scene of the previous session is over.
    [OnDeed]
    static void Forget(Player player, SignedIn deed) => player.Get<NewsHold>().Until = 0;
}
