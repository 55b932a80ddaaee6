namespace Larkfield.LocalWorld;

/// <summary>A server behind the proxy, which accepts connections from clients.</summary>
public interface IConnectionServer
{
    /// <summary>Accepts a connection. The implementation may send data immediately. It must not take any locks, because
    /// the caller already holds one. If it throws an exception, the connection is closed.</summary>
    IConnectionEnd Accept(VirtualConnection connection);
}

/// <summary>The server's end of one virtual connection. Its methods are called in order, and one at a time for all
/// connections of a client. They must return quickly, because they delay the client's next calls.</summary>
public interface IConnectionEnd
{
    /// <summary>Handles received bytes. No more bytes are delivered until the returned task has completed.</summary>
    Task Receive(ReadOnlyMemory<byte> bytes);

    /// <summary>The last call for this connection. Called when either side has closed it, or when the client's session
    /// has ended.</summary>
    void Closed();
}

/// <summary>A byte stream between a client and one server. All streams of a client share one socket. If the socket's
/// connection breaks, they continue over the next one.</summary>
public sealed class VirtualConnection
{
    internal VirtualConnection(SocketSession session, byte id, uint serverId, byte[]? key)
        => (Session, Id, ServerId, Key) = (session, id, serverId, key);

    public SocketSession Session { get; }
    public byte Id { get; }
    public uint ServerId { get; }

    /// <summary>The key for encrypted message bodies. Only the API connection has one.</summary>
    public byte[]? Key { get; }

    internal IConnectionEnd? End;

    /// <summary>Sends bytes. Can be called from any thread. The bytes of one call aren't mixed with those of other
    /// calls.</summary>
    public void Send(ReadOnlySpan<byte> bytes) => Session.Send(this, bytes);

    public void Close() => Session.Close(this);
}
