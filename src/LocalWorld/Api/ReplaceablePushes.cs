using System.Collections.Frozen;

namespace Larkfield.LocalWorld;

/// <summary>Limits how often a client gets pushes that replace earlier ones of their type, because they carry a whole list
/// or make the client reload it. If there are too many of one type, only the last is sent in each `Pause`.</summary>
sealed class ReplaceablePushes
{
    static readonly FrozenSet<string> Types = FrozenSet.Create("FRIEND_STATUS", "GUILD_UPDATE", "GUILD_MEMBER_UPDATE",
        "POSITION_CHANGED", "REQUESTED_USER_LIST_UPDATE", "INVITED_GUILD_LIST_UPDATE", "GUILD_REQUEST", "VOICE_ROOM");

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(10);

    readonly RateLimit limit = new(atOnce: 5, Pause);
    readonly Dictionary<string, Push> waiting = [];

    /// <summary>Sends the push at once. But if too many of its type were sent recently, only the last of all further ones
    /// is sent later.</summary>
    public void Pass(Push push, Action<Push> send)
    {
        if (MayWait(push))
            lock (waiting)
            {
                var isLater = waiting.ContainsKey(push.Type);
                if (isLater || !limit.TryTake(push.Type))
                {
                    waiting[push.Type] = push;
                    if (!isLater)
                        SendLater(push.Type, send);
                    return;
                }
            }
        send(push);
    }

    // A "VOICE_ROOM" without a name removes the player from his voice room. If it came late, he might be in the next one.
    static bool MayWait(Push push) => Types.Contains(push.Type) && push is not { Type: "VOICE_ROOM", Msg: "" };

    void SendLater(string type, Action<Push> send) => Task.Delay(Pause).ContinueWith(_ =>
    {
        // Sends within the lock, so that a newer push can't overtake the one that has waited.
        lock (waiting)
            if (!limit.TryTake(type))
                SendLater(type, send);
            else if (waiting.Remove(type, out var last))
                send(last);
    });
}
