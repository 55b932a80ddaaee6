namespace Larkfield.LocalWorld.Battle;

/// <summary>A client's connection to a field. It decodes the client's bytes into commands. Bytes that make no sense
/// close this connection only.</summary>
sealed class BattleConnection(BattleServer server, VirtualConnection connection) : IConnectionEnd
{
    /// <summary>How many commands of a client are carried out in one step; the others wait. No real client sends more
    /// for long. Viewers are told of most commands, so a flood of them would slow down the other players.</summary>
    internal const int CommandsPerStep = 10;

    // The longest message in bytes, and the most commands that may wait. A client that exceeds them is disconnected.
    const int LongestMessage = 16 * 1024, MostWaiting = 2000;

    byte[] unread = [];
    bool isAdmitted, isRefused;
    int waitingCommands;
    long received, sent;

    /// <summary>The player who has signed in on the same socket. The keys in CConnAuth prove nothing and are
    /// ignored.</summary>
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
            // the rest of the message is still on its way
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
