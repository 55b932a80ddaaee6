using System.Buffers.Binary;
using System.Net.Sockets;

namespace Larkfield;

/// <summary>One link: a thread that splits the received bytes into packets, and a thread that sends the queue and
/// pings. When either finds the socket closed unexpectedly, the session is resumed on a new link.</summary>
sealed class VirtualTCPThread2(SocketManager socketManager, Socket socket, Action<byte[], uint> onRead)
{
    const uint PING_SIZE = 524288;
    const int WakeMilliseconds = 1000, PausedWakeMilliseconds = 100, CheckMilliseconds = 100;

    readonly object writeLock = new();
    readonly SpinEvent evt = new(isSet: true);
    readonly byte[] batch = new byte[65536];
    List<ByteSlice> writes = [], writesBack = [];
    volatile bool isStop, isReady, isReadyToPing = true;
    ulong cookie;
    long latestPing, latestCheck;
    long silentSince = long.MaxValue;   // while the receiver waits for the server

    /// <summary>Queues a frame. Frames are dropped until the link is ready, except with `isForce`, for those that make
    /// it ready. Returns whether the frame was queued.</summary>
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

    // --- Receiving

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

    // --- Sending

    public void WorkSender()
    {
        Log.Info("VirtualTCPSender START");
        latestPing = Environment.TickCount64;
        try
        {
            // If the server stops reading, a send blocks, and no ping can follow it: the time-out ends the link.
            socket.SendTimeout = SocketManager.PONG_TIMEOUT_MILLISEC;
            while (!isStop && socket.Connected)
            {
                while (SendBatch())
                    PingWhenDue();   // steady writing must not keep the pings back: they bring the acknowledgements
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

    // Looks for overdue answers now and then: not in every round, because that takes a lock that writers need.
    void CheckWhenDue()
    {
        if (Environment.TickCount64 - latestCheck < CheckMilliseconds)
            return;
        latestCheck = Environment.TickCount64;
        socketManager.CheckAnswers();
    }

    // Sends everything that was queued since the last batch in one go.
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
                PingWhenDue();   // a batch may be many megabytes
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

    // --- Pings: they tell the server what has arrived, and bring back what it has received

    static bool IsPaused => MainDataManager.instance != null && MainDataManager.instance.GetIsPause();

    void PingWhenDue()
    {
        if (!isReady || IsPaused)
            return;
        var sincePing = Environment.TickCount64 - latestPing;
        var received = socketManager.GetFromServerToClientPacketCount();   // read once: the receiver changes it meanwhile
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
        if (received != 0 || socketManager.GetCountSessionRead2() < 2 || socketManager.GetTryReconnectCount() < 1)
        {
            socketManager.SetSendPingDateTime(DateTime.Now);
            SendAll(TCPPacket.EncodePING(received));   // before what is queued: the server waits for this acknowledgement
        }
        else
            // The server took the session up again but sends nothing on the new link.
            socketManager.ShowDisconnected(SocketManager.NoAnswer);
    }

    // --- The end of the link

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
