using System.Buffers.Binary;
using System.Net.Sockets;

namespace Larkfield;

/// <summary>One link to the server. A receiver thread splits the incoming bytes into packets, and a sender thread sends
/// the queued frames and pings. If either finds the socket closed unexpectedly, the session is resumed on a new
/// link.</summary>
sealed class VirtualTCPThread2(SocketManager socketManager, Socket socket, Action<byte[], uint> onRead)
{
    const uint PING_SIZE = 524288;
    const int WakeMilliseconds = 1000, PausedWakeMilliseconds = 100, CheckMilliseconds = 100;

    readonly object writeLock = new();
    readonly SpinEvent evt = new(isSet: true);
    readonly byte[] batch = new byte[65536];
    List<ByteSlice> writes = [], writesBack = [];
    volatile bool isStop, isReady, isReadyToPing = true;
    // Whether a packet has begun to arrive. Over a slow line, the rest of a large one can take many seconds.
    volatile bool isPacketArriving;
    bool hasReceivedData;
    ulong cookie;
    long latestPing, latestCheck;
    // When the receiver began to wait for data; `MaxValue` while it isn't waiting.
    long silentSince = long.MaxValue;

    /// <summary>Queues a frame for sending. Returns false and drops it if the link isn't ready yet. `isForce` queues it
    /// anyway, for the frames that open the link.</summary>
    public bool Send(ByteSlice frame, bool isForce)
    {
        if (!isForce && !isReady)
            return false;
        lock (writeLock)
            writes.Add(frame);
        evt.Set();
        return true;
    }

    public void Pong() => isReadyToPing = true;

    public void SetCookie(ulong cookie) => Volatile.Write(ref this.cookie, cookie);

    public void SetReady() => isReady = true;

    public void Stop()
    {
        Log.Info("[VirtualTCPThread2] Stop");
        isStop = true;
        evt.Set();
    }

    // --- The receiver thread: splits the incoming bytes into packets

    public void WorkReceiver()
    {
        Log.Info("VirtualTCPReceiver START");
        try
        {
            using var stream = new BufferedStream(new NetworkStream(socket), 65536);
            Receive(stream);
        }
        catch (Exception e)
        {
            Log.Error("VirtualTCPReceiver: " + e.Message);
        }
        End("VirtualTCPReceiver");
    }

    void Receive(Stream stream)
    {
        var buffer = new byte[256];
        while (!isStop)
        {
            var got = Fill(stream, buffer, 2);
            if (got < 2)
            {
                Log.Error(got == 0 ? "oops #1" : "oops #2");
                return;
            }
            isPacketArriving = true;
            var length = BinaryPrimitives.ReadUInt16LittleEndian(buffer);
            if (buffer.Length < length)
                buffer = new byte[length];
            if (Fill(stream, buffer, length) < length)
            {
                Log.Error("oops #3");
                return;
            }
            if (length > 0)
                onRead(buffer, length);
            isPacketArriving = false;
        }
    }

    int Fill(Stream stream, byte[] buffer, int count)
    {
        var got = 0;
        while (got < count)
        {
            Volatile.Write(ref silentSince, Environment.TickCount64);
            var n = stream.Read(buffer, got, count - got);
            if (n <= 0)
                break;
            got += n;
        }
        Volatile.Write(ref silentSince, long.MaxValue);
        return got;
    }

    // --- The sender thread: sends the queued frames

    public void WorkSender()
    {
        Log.Info("VirtualTCPSender START");
        latestPing = Environment.TickCount64;
        try
        {
            // If the server stops reading, a send blocks and holds up the pings. The time-out then ends the link.
            socket.SendTimeout = SocketManager.PONG_TIMEOUT_MILLISEC;
            while (!isStop && socket.Connected)
            {
                while (SendBatch())
                    // Ping even while there is more to send, because the server's replies confirm what has arrived.
                    PingWhenDue();
                PingWhenDue();
                CheckWhenDue();
                evt.Wait(IsPaused ? PausedWakeMilliseconds : WakeMilliseconds);
            }
            SendBatch();
        }
        catch (Exception e)
        {
            Log.Error("VirtualTCPSender: " + e.Message);
        }
        End("VirtualTCPSender");
    }

    // Looks for overdue answers, but only every `CheckMilliseconds`, because this blocks the threads that write.
    void CheckWhenDue()
    {
        if (Environment.TickCount64 - latestCheck < CheckMilliseconds)
            return;
        latestCheck = Environment.TickCount64;
        socketManager.CheckAnswers();
    }

    // Sends all queued frames. Returns false if there were none.
    bool SendBatch()
    {
        lock (writeLock)
        {
            if (writes.Count == 0)
                return false;
            (writes, writesBack) = (writesBack, writes);
        }
        if (!socket.Connected)
        {
            Log.Error("Socket is not connected");
            return false;
        }
        var filled = 0;
        foreach (var frame in writesBack)
        {
            if (filled + frame.count > batch.Length)
            {
                SendAll(batch.AsSpan(0, filled));
                filled = 0;
                PingWhenDue();   // A batch can contain many megabytes, so ping in between.
            }
            frame.Span.CopyTo(batch.AsSpan(filled));
            filled += frame.count;
        }
        SendAll(batch.AsSpan(0, filled));
        writesBack.Clear();
        return true;
    }

    void SendAll(ReadOnlySpan<byte> bytes)
    {
        while (bytes.Length > 0)
            bytes = bytes[socket.Send(bytes)..];
    }

    // --- Pings, with which each side reports how much it has received. None are sent while the game is paused

    static bool IsPaused => MainDataManager.instance != null && MainDataManager.instance.GetIsPause();

    void PingWhenDue()
    {
        if (!isReady || IsPaused)
            return;
        var sincePing = Environment.TickCount64 - latestPing;
        // Read this only once, because the receiver thread changes it.
        var received = socketManager.GetFromServerToClientPacketCount();
        if (!isReadyToPing)
        {
            var silence = Environment.TickCount64 - Volatile.Read(ref silentSince);
            if (Math.Min(sincePing, silence) > SocketManager.PONG_TIMEOUT_MILLISEC)
                throw new IOException("The server has fallen silent.");
        }
        else if (sincePing > SocketManager.DEFAULT_PING_MIN_WAIT_SEC * 1000 || received > PING_SIZE)
            ping(received);
    }

    void ping(uint received)
    {
        if (Volatile.Read(ref cookie) == 0)
            return;
        latestPing = Environment.TickCount64;
        isReadyToPing = false;
        hasReceivedData |= received != 0 || isPacketArriving;
        if (hasReceivedData || socketManager.GetCountSessionRead2() < 2 || socketManager.GetTryReconnectCount() < 1)
        {
            socketManager.SetSendPingDateTime(DateTime.Now);
            // Send the ping ahead of the queued frames. It tells the server how much has arrived, and the server waits
            // for that.
            SendAll(TCPPacket.EncodePING(received));
        }
        else
            // The server has accepted the new connection but never sent anything, so tell the player that it doesn't
            // answer. A server that has sent something may only have stalled: `PingWhenDue` gives it more time.
            socketManager.ShowDisconnected(SocketManager.NoAnswer);
    }

    // --- After the connection was lost

    void End(string name)
    {
        Log.Info($"{name} END, isStop:{isStop}, socket.Connected:{socket.Connected}, socketManager != null:True");
        if (!isStop)
            NetCommon.StartThread("Link lost", reconnect);
    }

    void reconnect()
    {
        Log.Info($"[reconnect] {socketManager.IsProcessingReconnect}");
        if (!socketManager.TakeUpLoss(this))
            return;
        socketManager.StopThread();
        Log.Info("after socketManager.StopThread()");
        socketManager.ShowConfirmReconnect();
    }
}
