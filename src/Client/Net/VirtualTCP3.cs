namespace Larkfield;

/// <summary>A virtual connection: a byte stream to the server. All virtual connections share the game socket.</summary>
public interface IVirtualTCP
{
    /// <summary>Opens the connection. `onConnected` receives a `ConnectErrCode`, its message, and the pipe with the
    /// server's data.</summary>
    void ConnectAsync2(uint serverId, bool isSession, Action<int, string?, VLPipeStream?> onConnected);
    void Disconnect();
    void Flush();
    void Write2(byte[] data, int offset, int count);
}

/// <summary>One virtual connection; several of them share one socket. Written data is sent by `Flush`, or when 4,096
/// bytes have collected. Only one thread may write at a time.</summary>
public sealed class VirtualTCP3 : IVirtualTCP
{
    public const int MTU = 4096;

    readonly byte[] transmitBuffer = new byte[MTU];
    readonly SocketManager? socketManager = MainDataManager.GetSocketManager();
    int unTransmit;
    uint connectId;

    /// <summary>Opens the connection. Blocks for up to three attempts to connect the socket, so don't call it on the
    /// main thread.</summary>
    public void ConnectAsync2(uint serverId, bool isSession, Action<int, string?, VLPipeStream?> onConnected)
    {
        if (socketManager == null || !socketManager.CanOpen(isSession) || !TakeConnectId(out connectId))
        {
            onConnected(ConnectErrCode.NOT_CONNECTED, L.T("서버 접속에 실패했습니다."), null);
            return;
        }
        var pipe = new VLPipeStream();
        socketManager.SetOnRead2(connectId, pipe);
        onConnected(ConnectErrCode.CONNECTED, null, pipe);
        socketManager.SendSYN(serverId, connectId, isSession);
    }

    bool TakeConnectId(out uint id)
    {
        id = 0;
        for (var i = 0; i < NetCommon.ConnectIdCount; i++)
        {
            id = NetCommon.GetConnectId();
            if (!socketManager!.IsExistConnectId(id))
                return true;
        }
        return false;
    }

    public void Write2(byte[] data, int offset, int count) => BufferedSend(data, offset, count);

    public void BufferedSend(byte[] b, int offset, int count)
    {
        while (count > 0)
        {
            var n = Math.Min(count, MTU - unTransmit);
            Buffer.BlockCopy(b, offset, transmitBuffer, unTransmit, n);
            unTransmit += n;
            offset += n;
            count -= n;
            if (unTransmit == MTU)
                Flush();
        }
    }

    public void Flush()
    {
        if (unTransmit == 0)
            return;
        socketManager?.SendData(connectId, transmitBuffer, unTransmit);
        unTransmit = 0;
    }

    public void Disconnect()
    {
        Log.Info($"Disconnect [{connectId}]");
        socketManager?.SendFIN(connectId);
    }

    /// <summary>Ends the session after invalid data from the server. Resuming it would only continue the corrupt
    /// stream.</summary>
    internal void GiveUp() => socketManager?.ConnectFailed(SocketManager.Lost);
}
