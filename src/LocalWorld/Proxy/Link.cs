using System.Buffers;
using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;

namespace Larkfield.LocalWorld;

/// <summary>One TCP connection of a client: cuts what arrives into frames and sends queued ones in order.</summary>
sealed class Link(Socket socket, string household, TestSwitches switches, Action<Link, ReadOnlyMemory<byte>> onFrame)
{
    const int LargestFrame = 2 + ushort.MaxValue, SendAtOnce = 64 * 1024, MostQueued = 1 << 20;
    static readonly TimeSpan CutGrace = TimeSpan.FromSeconds(2), PauseAfterRefusal = TimeSpan.FromMilliseconds(100);

    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();
    readonly NetworkStream stream = new(socket, ownsSocket: true);
    long queued;   // in bytes
    volatile bool isCut;
    bool wasRefused;

    /// <summary>Where the client comes from: see `Household`.</summary>
    public string Household => household;

    /// <summary>The client's session; null before its first SYN or RESYN. Only the task that runs this link uses it, so
    /// it needs no lock.</summary>
    public SocketSession? Session;

    public void Post(byte[] frame)
    {
        if (outgoing.Writer.TryWrite(frame))
            Interlocked.Add(ref queued, frame.Length);
    }

    /// <summary>Sends the answer to a client that isn't let in. Whatever else it has to say waits for a moment, or it
    /// could keep the world busy with refusing.</summary>
    public void Refuse(byte[] frame)
    {
        Post(frame);
        wasRefused = Session == null;
    }

    /// <summary>Ends the link as a broken network would: what is queued is lost.</summary>
    public void Cut()
    {
        if (isCut)
            return;
        isCut = true;
        outgoing.Writer.TryComplete();
        try
        {
            // What was sent still arrives. Closing at once could reset the connection, and the client would lose what
            // it hasn't read yet.
            socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            return;
        }
        Task.Delay(CutGrace).ContinueWith(_ => stream.Dispose());
    }

    /// <summary>Handles what arrives until the client or the network has closed the link.</summary>
    public async Task Run()
    {
        var sending = Guarded(Send());
        await Guarded(Receive());
        isCut = true;
        outgoing.Writer.TryComplete();
        stream.Dispose();
        await sending;
    }

    async Task Receive()
    {
        var buffer = new byte[2 * LargestFrame];
        for (var filled = 0; ;)
        {
            // Reads nothing more while too much waits for the client or the servers. TCP then makes the client wait.
            while (!isCut && (Volatile.Read(ref queued) > MostQueued || Session is { IsBacklogged: true }))
                await Task.Delay(1);
            var count = await stream.ReadAsync(buffer.AsMemory(filled));
            if (count == 0)
                return;
            await switches.WhileSilent();
            if (isCut)
                continue;
            var cut = switches.Received.Spend(ref count);
            filled = HandleFrames(buffer, filled + count);
            if (cut)
                Cut();
            if (wasRefused)
                await Task.Delay(PauseAfterRefusal);
            wasRefused = false;
        }
    }

    // Handles the whole frames in the buffer. Moves the bytes of an unfinished one to its start and returns their
    // number.
    int HandleFrames(byte[] buffer, int filled)
    {
        var start = 0;
        while (filled - start >= 2 && !isCut)
        {
            var length = BinaryPrimitives.ReadUInt16LittleEndian(buffer.AsSpan(start));
            if (filled - start < 2 + length)
                break;
            if (length > 0)
                onFrame(this, buffer.AsMemory(start + 2, length));
            start += 2 + length;
        }
        buffer.AsSpan(start, filled - start).CopyTo(buffer);
        return filled - start;
    }

    async Task Send()
    {
        var batch = new ArrayBufferWriter<byte>();
        while (await outgoing.Reader.WaitToReadAsync())
        {
            await switches.WhileSilent();
            batch.ResetWrittenCount();
            while (batch.WrittenCount < SendAtOnce && outgoing.Reader.TryRead(out var frame))
                batch.Write(frame);
            Interlocked.Add(ref queued, -batch.WrittenCount);
            if (isCut)
                return;
            var count = batch.WrittenCount;
            var cut = switches.Sent.Spend(ref count);
            await stream.WriteAsync(batch.WrittenMemory[..count]);
            if (cut)
                Cut();
        }
    }

    // Waits for work on the link and ignores that the link broke, which is usual: the client comes back on another.
    async Task Guarded(Task work)
    {
        try
        {
            await work;
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException)
        {
            isCut = true;
            stream.Dispose();
        }
    }
}
