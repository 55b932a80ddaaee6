namespace Larkfield.LocalWorld;

/// <summary>Takes the virtual connections that clients open to one server id.</summary>
public interface IConnectionServer
{
    /// <summary>Accepts a connection. It may send at once, and must take no locks. If it throws, the connection is
    /// closed.</summary>
    IConnectionEnd Accept(VirtualConnection connection);
}

/// <summary>The server's end of one virtual connection. Its calls come in order, one at a time for all connections of a
/// client, and hold up the next ones: work that takes long goes elsewhere.</summary>
public interface IConnectionEnd
{
    /// <summary>Handles what has arrived. The next bytes come when the returned task is over.</summary>
    Task Receive(ReadOnlyMemory<byte> bytes);

    /// <summary>Called last, when either side has closed the connection or the client's session is over.</summary>
    void Closed();
}

/// <summary>A byte stream between a client and one server, beside others on the same socket. It outlives a lost
/// link.</summary>
public sealed class VirtualConnection
{
    internal VirtualConnection(SocketSession session, byte id, uint serverId, byte[]? key)
        => (Session, Id, ServerId, Key) = (session, id, serverId, key);

    public SocketSession Session { get; }
    public byte Id { get; }
    public uint ServerId { get; }

    /// <summary>The key of encrypted bodies; only the API connection brings one.</summary>
    public byte[]? Key { get; }

    internal IConnectionEnd? End;

    /// <summary>Sends bytes. Any thread may call it, and what one call sends stays together.</summary>
    public void Send(ReadOnlySpan<byte> bytes) => Session.Send(this, bytes);

    public void Close() => Session.Close(this);
}
