using System.Globalization;
using System.Security.Cryptography;

namespace Larkfield;

// Sends and receives the packets of the virtual connections, and counts the bytes of DATA packets, including their
// length field, so that lost ones can be sent again. Other packets aren't counted or resent.
public sealed partial class SocketManager
{
    /// <summary>Reasons why a connection has ended or was refused. The player gets a separate message for each.</summary>
    internal const int Lost = 0, WrongKey = 3, ResyncRefused = 2000;
    internal const string NoAnswer = "서버와의 연결에 실패하여\n타이틀 화면으로 돌아갑니다.";
    const string Refused = "서버 연결이 원할하지 않아\n타이틀 화면으로 돌아갑니다.";

    // One virtual connection, from the request to open it until the server's FIN.
    sealed class Connection(VLPipeStream pipe)
    {
        public readonly VLPipeStream sessionRead2 = pipe;
        // Data written before the server has opened the connection. It is sent afterwards.
        public readonly List<byte[]> readyDataPackets = [];
        public bool sessionConnected;
        // Whether to close the connection as soon as it has been opened and the data that was waiting for this has been
        // sent.
        public bool isClosing;
        public byte[]? request;                               // the SYN or FIN that the server hasn't answered yet
        public bool isRequestSent;
        public long requestTime;
    }

    readonly object lockObj = new(), bufferWriteLock = new();
    readonly Connection?[] connections = new Connection?[NetCommon.ConnectIdCount + 1];
    readonly List<ByteSlice> bufferWrites = [];
    ulong cookie;
    uint fromServerToClientPacketCount;
    ulong totalReceivedServerPacketCount, totalAckedSentPacketCount;
    int? connectFailedCode;

    // --- Virtual connections

    public void SetOnRead2(uint connectId, VLPipeStream pipe) => connections[(byte)connectId] = new(pipe);

    public bool IsExistConnectId(uint connectId) => connections[(byte)connectId] != null;

    public int GetCountSessionRead2() => connections.Count(connection => connection != null);

    public void SendSYN(uint serverId, uint connectId, bool isSession)
    {
        var frame = TCPPacket.EncodeSYN(connectId, serverId, isSession ? getEncKey() : null);
        if (!Request(connectId, frame))
            Begin();
    }

    // Connects to the server for the first pending request, if there is no session yet. Returns whether there is a link
    // afterwards.
    bool Begin()
    {
        byte[] frame;
        lock (lockObj)
        {
            var first = Array.Find(connections, c => c?.request != null);
            if (first == null || th != null || isSetCookie())
                return th != null;
            first.isRequestSent = true;
            first.requestTime = Environment.TickCount64;
            frame = first.request!;
        }
        return runThread(frame);   // outside the lock, to avoid a deadlock with `StopThread`
    }

    public void SendFIN(uint connectId)
    {
        if (!isSetCookie())
        {
            socketClose();
            return;
        }
        lock (lockObj)
            if (connections[(byte)connectId] is { sessionConnected: false } opening)
                // The server ignores a FIN for a connection that it hasn't opened yet, so send it later.
                opening.isClosing = true;
            else
                Request(connectId, TCPPacket.EncodeFIN(cookie, connectId));
    }

    // Sends a packet that the server must answer. If there is no link, or the link is lost, the packet is sent on the
    // next one.
    bool Request(uint connectId, byte[] frame)
    {
        lock (lockObj)
        {
            var isSent = th?.Send(new(frame), isForce: false) ?? false;
            if (connections[(byte)connectId] is not { } connection)
                return isSent;
            connection.request = frame;
            connection.isRequestSent = isSent;
            connection.requestTime = Environment.TickCount64;
            return isSent;
        }
    }

    void SendRequests(VirtualTCPThread2 link)
    {
        foreach (var connection in connections)
        {
            if (connection is not { request: { } frame, isRequestSent: false })
                continue;
            connection.isRequestSent = link.Send(new(frame), isForce: true);
            connection.requestTime = Environment.TickCount64;
        }
    }

    /// <summary>Sends the first `size` bytes as one packet, or stores them until the server has opened the connection.
    /// Overwrites `buffer`, so its contents can't be used afterwards.</summary>
    public void SendData(uint connectId, byte[] buffer, int size)
    {
        lock (lockObj)
        {
            if (connections[(byte)connectId] is not { } connection)
                return;
            if (connection.sessionConnected)
                Send(TCPPacket.EncodeData(connectId, buffer, size));
            else if (connectFailedCode == null)
                connection.readyDataPackets.Add(buffer.AsSpan(0, size).ToArray());
        }
    }

    // Sends a packet and stores it until the server acknowledges it. Without a connection, it is sent after the client
    // has reconnected.
    void Send(byte[] frame)
    {
        lock (bufferWriteLock)
            bufferWrites.Add(new(frame));
        th?.Send(new(frame), isForce: false);
    }

    // --- Packets from the server, on the receiver thread

    /// <summary>Handles a packet. `b` begins with the control code, and `l` is the packet's length. Ignores invalid
    /// packets.</summary>
    internal void read(byte[] b, uint l)
    {
        switch ((TCPControl)b[0])
        {
            case TCPControl.CTRL_SYN_FAILED when TCPPacket.DecodeSYNFAILED(b, l) is { } failed:
                Log.Info($"[CTRL_SYN_FAILED] code:{failed.code}");
                if (failed.code == WrongKey)
                    Log.Error("The certificate belongs to another world. Ask whoever runs this one for a new copy.");
                ConnectFailed(failed.code);
                break;
            case TCPControl.CTRL_SYNACK when TCPPacket.DecodeSYNACK(b, l) is { } ack:
                Log.Info(
                    $"[CTRL_SYNACK] cookie:{Digest(ack.cookie)}, connectId:{ack.connectionId},  useXmlResource:{ack.useXlsResource}");
                if (ack.useXlsResource != 0 && MainDataManager.instance != null)
                    MainDataManager.instance.IS_LOCAL = true;
                connected(ack.cookie, ack.serverId, ack.connectionId);
                break;
            case TCPControl.CTRL_RESYN_FAILED when TCPPacket.DecodeRESYNFAILED(b, l) is { } failed:
                Log.Info($"[CTRL_RESYN_FAILED] code:{failed.code}");
                ConnectFailed(failed.code);
                break;
            case TCPControl.CTRL_RESYNACK when TCPPacket.DecodeRESYNACK(b, l) is { } ack:
                Log.Info(
                    $"[CTRL_RESYNACK] cookie:{Digest(ack.cookie)}, totalSentPacketCount:{ack.totalSentPacketCount} , totalAckedSentPacketCount: {totalAckedSentPacketCount}");
                fromServerToClientPacketCount = 0;
                Acknowledge((uint)(ack.totalSentPacketCount - totalAckedSentPacketCount));
                Reconnected(ack.cookie);
                break;
            case TCPControl.CTRL_FIN when TCPPacket.DecodeFIN(b, l) is { } end && end.cookie == cookie:
                fin(end.connectId);
                break;
            case TCPControl.CTRL_DATA:
                fromServerToClientPacketCount += l + 2;
                totalReceivedServerPacketCount += l + 2;
                if (TCPPacket.DecodeData(b, l) is { } packet)
                    onRead(packet.connectId, packet.data);
                else
                    Log.Error("oops!!");
                break;
            case TCPControl.CTRL_PONG when TCPPacket.DecodePONG(b, l) is { } pong:
                fromServerToClientPacketCount -= pong.fromServerToClientPacketCount;
                Acknowledge(pong.fromClientToServerPacketCount);
                Pong();
                break;
        }
    }

    void connected(ulong cookie, uint serverId, uint connectId)
    {
        if (serverId != 0)
            MainDataManager.BattleServerId = serverId;
        SetCookie(cookie);
        lock (lockObj)
        {
            if (th is not { } link)
                return;
            link.SetReady();
            if (connections[connectId] is { } connection)
                Open(connectId, connection);
            SendRequests(link);
        }
        // Hide the reconnect message. It is visible if an earlier attempt to open the session has failed.
        MainDataManager.AddMainAction(MainDataManager.HideReconnectText);
        Log.Info("Connected DONE");
    }

    void Open(uint connectId, Connection connection)
    {
        if (connection.sessionConnected)
            return;
        connection.request = null;
        connection.sessionConnected = true;
        if (connection.readyDataPackets.Count > 0)
            Log.Info($"readyDataPackets[{connectId}].Count={connection.readyDataPackets.Count}");
        foreach (var data in connection.readyDataPackets)
            Send(TCPPacket.EncodeData(connectId, data, data.Length));
        connection.readyDataPackets.Clear();
        if (connection.isClosing)
            SendFIN(connectId);
    }

    void fin(uint connectId)
    {
        // Ignore a FIN for an earlier connection with the same id. The server sends these after a reconnect.
        if (connections[connectId] is not { sessionConnected: true } connection)
            return;
        connections[connectId] = null;
        connection.sessionRead2.Close();
        var isLast = GetCountSessionRead2() == 0;
        if (isLast)
            ConnectFailed(Lost);
        Log.Info($"Virtucal TCP[{connectId}] FIN {isLast}");
    }

    void onRead(uint connectId, ByteSlice data)
    {
        try
        {
            connections[connectId]?.sessionRead2.Write(data.Span);
        }
        catch (IOException)
        {
            // The connection was closed before these data arrived, so nobody needs them.
        }
    }

    // --- Acknowledged bytes, and those still waiting to be acknowledged

    void Acknowledge(uint bytes) => totalAckedSentPacketCount += ReceivedWritePackets(bytes);

    /// <summary>Removes up to `n` acknowledged bytes from the front of the resend buffer. Returns how many were
    /// removed.</summary>
    internal uint ReceivedWritePackets(uint n)
    {
        lock (bufferWriteLock)
        {
            var left = n;
            var whole = 0;
            for (; whole < bufferWrites.Count && bufferWrites[whole].count <= left; whole++)
                left -= (uint)bufferWrites[whole].count;
            bufferWrites.RemoveRange(0, whole);
            if (bufferWrites.Count == 0)
                return n - left;
            var first = bufferWrites[0];
            bufferWrites[0] = new(first.buf, first.offset + (int)left, first.count - (int)left);
            return n;
        }
    }

    public uint GetFromServerToClientPacketCount() => Volatile.Read(ref fromServerToClientPacketCount);

    public uint GetFromClientToServerPacketCount()
    {
        lock (bufferWriteLock)
            return (uint)bufferWrites.Sum(slice => slice.count);
    }

    // --- The session cookie. Anyone who knows it can take over the session, so the log only shows a digest

    public void SetCookie(ulong cookie)
    {
        Volatile.Write(ref this.cookie, cookie);
        th?.SetCookie(cookie);
    }

    public string GetCookie() => Volatile.Read(ref cookie).ToString(CultureInfo.InvariantCulture);

    public bool isSetCookie() => Volatile.Read(ref cookie) != 0;

    static string Digest(ulong cookie) => Convert.ToHexString(SHA256.HashData(BitConverter.GetBytes(cookie)), 0, 4);

    // --- Failures

    /// <summary>Ends the game session. The player sees the reason and returns to the title.</summary>
    internal void ConnectFailed(int code) => ConnectFailed(code, code switch
    {
        ResyncRefused => "서버와의 재연결에 실패하여\n타이틀 화면으로 돌아갑니다.",
        Lost => "서버와의 연결이 끊어졌습니다.\n타이틀 화면으로 돌아갑니다.",
        WrongKey => Refused + "\n인증서가 이 월드의 것이 아닙니다.\n월드를 연 사람에게 새로 받아 주세요.",
        _ => Refused,
    });

    void ConnectFailed(int code, string text)
    {
        Log.Error($"[ConnectFailed] code:{code}");
        connectFailedCode = code;
        ShowDisconnected(text);
    }

    internal void ShowDisconnected(string text) => MainDataManager.AddMainAction(() =>
    {
        if (!isClosed && MainDataManager.instance != null)
            MainDataManager.instance.DisconnectPopup(L.T(text));
    });
}
