using System.Buffers;
using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;

namespace Larkfield.LocalWorld;

/// <summary>One TCP connection to a client. Splits incoming bytes into frames, and sends queued frames in
/// order.</summary>
sealed class Link(Socket socket, string household, TestSwitches switches, Action<Link, ReadOnlyMemory<byte>> onFrame)
{
    // The longest frame that a client sends before its session begins is a SYN with an encrypted session key, of some 530 bytes.
    const int LongestGreeting = 640;

    const int LargestFrame = 2 + ushort.MaxValue, SendAtOnce = 64 * 1024, MostQueued = 1 << 20;

    // A client has disappeared if this many checks in a row, one every 5 seconds, find it silent. It pings as often.
    const int MostSilentChecks = 6;

    static readonly TimeSpan CutGrace = TimeSpan.FromSeconds(2), PauseAfterRefusal = TimeSpan.FromMilliseconds(100);

    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();
    readonly NetworkStream stream = new(socket, ownsSocket: true);
    long queued;   // the number of bytes in `outgoing`, and of those that are being written to the socket
    int silentChecks;   // the number of checks since the last sign of life from the client
    volatile bool isCut;
    bool wasRefused;

    /// <summary>Identifies the client's internet connection, which several clients can share. See the class
    /// `Household`.</summary>
    public string Household => household;

    /// <summary>The client's session, or null before its first SYN or RESYN. It needs no lock, because only the task
    /// that runs this link uses it.</summary>
    public SocketSession? Session;

    public void Post(byte[] frame)
    {
        if (outgoing.Writer.TryWrite(frame))
            Interlocked.Add(ref queued, frame.Length);
    }

    /// <summary>Whether nothing is left to send.</summary>
    public bool HasSentAll => isCut || Volatile.Read(ref queued) == 0;

    /// <summary>Sends the reply to a client that is refused. The link then pauses briefly before it reads more, so that
    /// a client can't overload the server with repeated requests.</summary>
    public void Refuse(byte[] frame)
    {
        Post(frame);
        wasRefused = Session == null;
    }

    /// <summary>Closes the link like a network failure would. Queued frames are lost.</summary>
    public void Cut()
    {
        if (isCut)
            return;
        isCut = true;
        outgoing.Writer.TryComplete();
        try
        {
            // Only stop sending at first, so that data already sent still arrives. Closing the socket immediately could
            // reset the connection, and the client would lose data that it hasn't read yet.
            socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            return;
        }
        Task.Delay(CutGrace).ContinueWith(_ => stream.Dispose());
    }

    /// <summary>Cuts the link if the client has disappeared without closing it. Counts the calls instead of the time, so that
    /// a computer on which both the client and the server have slept doesn't lose the link.</summary>
    public void CheckSilence()
    {
        if (Interlocked.Increment(ref silentChecks) > MostSilentChecks)
            Cut();
    }

    /// <summary>Receives and handles frames until the client or the network closes the link.</summary>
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
            // Stop reading while too much data is queued for the client or the servers. TCP then makes the client wait.
            while (!isCut && (Volatile.Read(ref queued) > MostQueued || Session is { IsBacklogged: true }))
            {
                await Task.Delay(1);
                if (Session is { IsBacklogged: true })
                    Volatile.Write(ref silentChecks, 0);   // the client may be sending, but nobody reads it
            }
            var count = await stream.ReadAsync(buffer.AsMemory(filled));
            Volatile.Write(ref silentChecks, 0);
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

    // Handles all complete frames in the buffer. Moves the bytes of an incomplete frame to the start of the buffer, and
    // returns their number.
    int HandleFrames(byte[] buffer, int filled)
    {
        var start = 0;
        while (filled - start >= 2 && !isCut)
        {
            var length = BinaryPrimitives.ReadUInt16LittleEndian(buffer.AsSpan(start));
            if (Session == null && length > LongestGreeting)
            {
                Cut();   // Most likely a web request: the player has given this port instead of the content's.
                break;
            }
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
            if (isCut)
                return;
            var count = batch.WrittenCount;
            var cut = switches.Sent.Spend(ref count);
            var writing = stream.WriteAsync(batch.WrittenMemory[..count]);
            var hadToWait = !writing.IsCompleted;
            await writing;
            Interlocked.Add(ref queued, -batch.WrittenCount);
            if (hadToWait)
                // The socket's buffer was full, and the client has taken some of it. Over a slow connection, its next ping
                // can take long, because it first waits for the reply to the last one.
                Volatile.Write(ref silentChecks, 0);
            if (cut)
                Cut();
        }
    }

    // Waits for a task that uses the link. Ignores a broken connection, because that is normal: the client reconnects
    // with a new link.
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
