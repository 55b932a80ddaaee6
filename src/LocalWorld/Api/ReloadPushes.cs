using System.Collections.Frozen;

namespace Larkfield.LocalWorld;

/// <summary>Joins the pushes of one client after which it only loads a list anew, such as that of its guild's members.
/// Some may come at once. Then one comes in each `Pause`, and stands for all since the last.</summary>
sealed class ReloadPushes
{
    static readonly FrozenSet<string> Types = FrozenSet.Create("FRIEND_STATUS", "GUILD_UPDATE", "GUILD_MEMBER_UPDATE",
        "POSITION_CHANGED", "REQUESTED_USER_LIST_UPDATE", "INVITED_GUILD_LIST_UPDATE");

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(10);

    readonly RateLimit limit = new(atOnce: 5, Pause);
    readonly HashSet<string> waiting = [];

    /// <summary>Sends the push now, or later together with its like.</summary>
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
