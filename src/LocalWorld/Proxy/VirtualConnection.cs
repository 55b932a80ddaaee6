namespace Larkfield.LocalWorld;

/// Takes the virtual connections that clients open to one server id.
public interface IConnectionServer
{
    /// May send at once. Throwing refuses: the connection is closed.
    IConnectionEnd Accept(VirtualConnection connection);
}

/// The server's end of one virtual connection. Its calls come in order, one at a time for all connections of a client,
/// and hold up the next ones: work that takes long goes elsewhere.
public interface IConnectionEnd
{
    void Receive(ReadOnlyMemory<byte> bytes);

    /// The last call: the client closed the connection, or is gone for good.
    void Closed();
}

/// A byte stream between a client and one server, beside others on the same socket. It outlives a lost link.
public sealed class VirtualConnection
{
    internal VirtualConnection(SocketSession session, byte id, uint serverId, byte[]? key)
        => (Session, Id, ServerId, Key) = (session, id, serverId, key);

    public SocketSession Session { get; }
    public byte Id { get; }
    public uint ServerId { get; }

    /// The key of encrypted bodies; only the API connection brings one.
    public byte[]? Key { get; }

    internal IConnectionEnd? End;

    /// Any thread may send. What one call sends stays together.
    public void Send(ReadOnlySpan<byte> bytes) => Session.Send(this, bytes);

    public void Close() => Session.Close(this);
}
