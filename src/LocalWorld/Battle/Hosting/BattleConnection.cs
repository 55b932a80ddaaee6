namespace Larkfield.LocalWorld.Battle;

/// <summary>A client's connection to a field. It turns bytes into commands; whatever makes no sense closes this
/// connection only.</summary>
sealed class BattleConnection(BattleServer server, VirtualConnection connection) : IConnectionEnd
{
    /// <summary>Far beyond what a client sends for long. A command may be told to all viewers, so a flood would drown the
    /// other players.</summary>
    internal const int CommandsPerStep = 10;

    // Bytes of one message, and commands that may wait.
    const int LongestMessage = 16 * 1024, LongestBurst = 2000;

    byte[] unread = [];
    bool isAdmitted, isRefused;
    int burst;
    long received, sent;

    /// <summary>The keys of CConnAuth prove nothing: the player is who signed in on the same socket.</summary>
    public long UserSeq { get; } = connection.Session.UserSeq;
    public uint ServerId => connection.ServerId;

    public long BytesReceived => Volatile.Read(ref received);
    public long BytesSent => Volatile.Read(ref sent);

    public void Receive(ReadOnlyMemory<byte> bytes)
    {
        if (isRefused)
            return;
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
        Interlocked.Add(ref burst, -Math.Min(Volatile.Read(ref burst), CommandsPerStep));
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
            isAdmitted = message is vq.CConnAuth ? true : throw new InvalidDataException("It didn't begin with CConnAuth.");
            server.Connect(this);
        }
        else if (Interlocked.Increment(ref burst) > LongestBurst)
            throw new InvalidDataException("It sends too fast.");
        else
            server.Command(this, message);
    }
}
