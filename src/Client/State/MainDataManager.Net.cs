namespace Larkfield;

// What the transport needs of the hub. Until there are screens for them, the prompts write their text to the log.
public partial class MainDataManager
{
    public static SocketManager? socketManager;
    public static uint BattleServerId;

    public string? server;
    public int port;

    public bool IS_LOCAL { get; set; }

    public static SocketManager? GetSocketManager() => socketManager;

    /// Finding and connecting the server takes its time, so it runs beside the main thread; `next` runs on it.
    public void Connect(string server, int port, Action<bool, string?>? next)
    {
        this.server = server;
        this.port = port;
        socketManager?.Close();
        var manager = socketManager = new SocketManager();
        var connection = NetCommon.VirtualTCP(server, port);
        NetCommon.StartThread("Connect", () =>
        {
            manager.Init(server, port, isReconnect: false);
            Session.Connect(connection, (session, error) => AddMainAction(() =>
            {
                var isCurrent = session != null && manager == socketManager;   // the player may have gone elsewhere meanwhile
                if (isCurrent)
                {
                    Session.vsession = session;
                    Log.Info("Connected");
                }
                next?.Invoke(isCurrent, error?.ErrorMsg);
            }));
        });
    }

    /// 0: none, 1: the carrier's, 2: a local network.
    public int GetNetworkReachability() => 2;

    public bool GetIsPause() => false;

    public void DisconnectPopup(string? text)
    {
        Log.Warning(text ?? "");
        socketManager?.StopThread();
    }

    public void ShowConfirmReconnect() => Log.Warning("서버와의 연결이 끊어졌습니다.\n다시 연결하시겠습니까?");

    public static void HideReconnectText() { }

    public void ReceivedPushMessage(vw.SessionMessage msg) => Log.Info($"Push: {msg.Type}");
}
