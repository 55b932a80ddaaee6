using System.Collections.Frozen;

namespace Larkfield.LocalWorld;

/// <summary>Limits how often a client is told to reload a list, such as its guild's members. If there are too many
/// messages of one type, only one is sent in each `Pause`.</summary>
sealed class ReloadPushes
{
    static readonly FrozenSet<string> Types = FrozenSet.Create("FRIEND_STATUS", "GUILD_UPDATE", "GUILD_MEMBER_UPDATE",
        "POSITION_CHANGED", "REQUESTED_USER_LIST_UPDATE", "INVITED_GUILD_LIST_UPDATE");

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(10);

    readonly RateLimit limit = new(atOnce: 5, Pause);
    readonly HashSet<string> waiting = [];

    /// <summary>Sends the push at once. But if too many of its type were sent recently, a single one is sent later for
    /// all further ones.</summary>
    public void Pass(Push push, Action<Push> send)
    {
        if (!Types.Contains(push.Type) || limit.TryTake(push.Type))
        {
            send(push);
            return;
        }
        lock (waiting)
            if (!waiting.Add(push.Type))
                return;
        Task.Delay(Pause).ContinueWith(_ =>
        {
            lock (waiting)
                waiting.Remove(push.Type);
            Pass(push, send);
        });
    }
}
