namespace Larkfield.LocalWorld;

/// <summary>Takes the virtual connections that clients open to one server id.</summary>
public interface IConnectionServer
{
    /// <summary>May send at once, and takes no locks. Throwing refuses: the connection is closed.</summary>
    IConnectionEnd Accept(VirtualConnection connection);
}

/// <summary>The server's end of one virtual connection. Its calls come in order, one at a time for all connections of a
/// client, and hold up the next ones: work that takes long goes elsewhere.</summary>
public interface IConnectionEnd
{
    void Receive(ReadOnlyMemory<byte> bytes);

    /// <summary>The last call: the client closed the connection, or is gone for good.</summary>
    void Closed();
}

/// <summary>A byte stream between a client and one server, beside others on the same socket. It outlives a lost link.</summary>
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

    /// <summary>Any thread may send. What one call sends stays together.</summary>
    public void Send(ReadOnlySpan<byte> bytes) => Session.Send(this, bytes);

    public void Close() => Session.Close(this);
}
