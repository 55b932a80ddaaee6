using System.Runtime.CompilerServices;

namespace Larkfield.LocalWorld;

/// <summary>Simulates the queue for a full world. No real players wait in it. Each client that joins starts with
/// `length` players ahead, and their number decreases by one after each `step`.</summary>
public sealed class EntryQueue(WorldClock clock, int length, TimeSpan step)
{
    readonly ConditionalWeakTable<SocketSession, object> joined = new();

    public void Join(SocketSession session) => joined.AddOrUpdate(session, clock.Now);

    public void Leave(SocketSession session) => joined.Remove(session);

    /// <summary>Returns how many simulated players are ahead of this client in the queue for a full world. If it is 0,
    /// the client can enter.</summary>
    public int Ahead(SocketSession session) => joined.TryGetValue(session, out var since)
        ? (int)Math.Clamp(length - Math.Floor((clock.Now - (DateTimeOffset)since) / step), 0, length)
        : 0;
}
