using System.Runtime.CompilerServices;

namespace Larkfield.LocalWorld;

/// <summary>Plays the queue in front of a full world. Nobody really waits in it: each client that joins finds `length`
/// players ahead, and one less after each `step`.</summary>
public sealed class EntryQueue(WorldClock clock, int length, TimeSpan step)
{
    readonly ConditionalWeakTable<SocketSession, object> joined = new();

    public void Join(SocketSession session) => joined.AddOrUpdate(session, clock.Now);

    public void Leave(SocketSession session) => joined.Remove(session);

    /// <summary>Returns how many players are ahead of this client. At 0, as for a client that never joined, it may
    /// enter.</summary>
    public int Ahead(SocketSession session) => joined.TryGetValue(session, out var since)
        ? (int)Math.Clamp(length - Math.Floor((clock.Now - (DateTimeOffset)since) / step), 0, length)
        : 0;
}
