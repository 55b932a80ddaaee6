namespace Larkfield.LocalWorld.Battle;

/// <summary>A client's connection to a field. Decodes the received bytes into commands. Invalid data closes only this
/// connection.</summary>
sealed class BattleConnection(BattleServer server, VirtualConnection connection) : IConnectionEnd
{
    /// <summary>Maximum number of commands per client and step; the others wait. Real clients don't exceed it for long.
    /// Most commands cause messages to other clients, so the limit protects them from a flood.</summary>
    internal const int CommandsPerStep = 10;

    // Maximum length of a message in bytes, and maximum number of waiting commands. A client that exceeds either is
    // disconnected.
    const int LongestMessage = 16 * 1024, MostWaiting = 2000;

    byte[] unread = [];
    bool isAdmitted, isRefused;
    int waitingCommands;
    long received, sent;

    /// <summary>The player who is signed in on this connection. Taken from the session and not from the client's
    /// messages, so that nobody can act as another player.</summary>
    public long UserSeq { get; } = connection.Session.UserSeq;
    public uint ServerId => connection.ServerId;

    public long BytesReceived => Volatile.Read(ref received);
    public long BytesSent => Volatile.Read(ref sent);

    public Task Receive(ReadOnlyMemory<byte> bytes)
    {
        if (!isRefused)
            Read(bytes);
        return Task.CompletedTask;
    }

    void Read(ReadOnlyMemory<byte> bytes)
    {
        var input = unread.Length == 0 ? bytes : (byte[])[.. unread, .. bytes.Span];
        var reader = new WireReader(input);
        var left = reader.Remaining;
        try
        {
            for (; left > 0; left = reader.Remaining)
                Take(ClientMessages.Read(reader));
        }
        catch (EndOfStreamException) when (left <= LongestMessage)
        {
            // The message is incomplete; wait for the rest.
        }
        catch (Exception e) when (e is InvalidDataException or EndOfStreamException)
        {
            Refuse(e is InvalidDataException ? e.Message : "A message is too long.");
        }
        unread = isRefused ? [] : input[^left..].ToArray();
        Interlocked.Add(ref received, bytes.Length);
    }

    public void Closed() => server.Disconnect(this);

    public void EndStep(ReadOnlySpan<byte> packet)
    {
        connection.Send(packet);
        Interlocked.Add(ref sent, packet.Length);
        Interlocked.Add(ref waitingCommands, -Math.Min(Volatile.Read(ref waitingCommands), CommandsPerStep));
    }

    public void Refuse(string why)
    {
        isRefused = true;
        ClientFaults.Log($"The battle connection of player {UserSeq} is closed: {why}");
        Close();
    }

    public void Close() => connection.Close();

    void Take(vq.IClientMessage message)
    {
        if (!isAdmitted)
        {
            if (message is not vq.CConnAuth)
                throw new InvalidDataException("It didn't begin with CConnAuth.");
            if (connection.Session.UserSeq != UserSeq)
                throw new InvalidDataException("Its player has signed out.");
            isAdmitted = true;
            server.Connect(this);
            return;
        }
        var waiting = Interlocked.Increment(ref waitingCommands);
        if (waiting > MostWaiting)
            throw new InvalidDataException("It sends too fast.");
        server.Command(this, message);
    }
}
