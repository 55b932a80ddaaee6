using System.Runtime.CompilerServices;

namespace Larkfield.LocalWorld;

/// The line of players in front of a full world. It moves on by itself.
public sealed class EntryQueue(int length, TimeSpan step)
{
    readonly ConditionalWeakTable<SocketSession, object> joined = new();

    public void Join(SocketSession session) => joined.AddOrUpdate(session, DateTime.UtcNow);

    public void Leave(SocketSession session) => joined.Remove(session);

    /// How many are still ahead of this client; 0 lets it in.
    public int Ahead(SocketSession session)
        => joined.TryGetValue(session, out var since) ? Math.Max(0, length - (int)((DateTime.UtcNow - (DateTime)since) / step)) : 0;
}
