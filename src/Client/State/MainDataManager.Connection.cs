using System.Collections;
using System.Net.NetworkInformation;

namespace Larkfield;

// The connection to the game server, and its handling when the network changes or the program is paused.
public partial class MainDataManager
{
    /// <summary>The current transport. It may be replaced or become null at any time, so read this field on each
    /// use.</summary>
    public static SocketManager? socketManager;

    public string? server;
    public int port;

    int networkReachability;
    bool isNetworkNotReachabled;

    internal bool isBackroundSendPing;
    bool isConnected, isPause, isCheckStoreKitItem;

    public static SocketManager? GetSocketManager() => socketManager;
    public string? getServer() => server;
    public int getPort() => port;

    /// <summary>Connects to the game server on a separate thread, because this can take long. `next` runs on the main
    /// thread.</summary>
    public void Connect(string server, int port, Action<bool, string?>? next)
    {
        this.server = server;
        this.port = port;
        var manager = initSocketManager();
        var connection = NetCommon.VirtualTCP(server, port);
        NetCommon.StartThread("Connect", () =>
        {
            manager.Init(server, port, isReconnect: false);
            Session.Connect(connection, (session, error) => AddMainAction(() =>
            {
                // the player may have left the screen while the connection was being made
                var isCurrent = session != null && manager == socketManager;
                if (isCurrent)
                {
                    Session.vsession = session;
                    Log.Info("Connected");
                }
                next?.Invoke(isCurrent, error?.ErrorMsg);
            }));
        });
    }

    static SocketManager initSocketManager()
    {
        socketManager?.StopThread();
        socketManager?.Close();
        return socketManager = new();
    }

    // --- The network

    /// <summary>Asks the system whether there is a network. Tests replace this. Call it rarely: it takes half a
    /// millisecond and allocates a lot.</summary>
    internal static Func<int> SystemReachability = () => NetworkInterface.GetIsNetworkAvailable() ? 2 : 0;

    /// <summary>Returns the kind of network: 0 for none, 1 for a mobile network, 2 for any other. Always returns 2 if
    /// the game server runs on this machine.</summary>
    internal static int Reachability()
        => instance.OrNull()?.server is "127.0.0.1" or "localhost" or "::1" || UrlManager.IsServerOnThisMachine
            ? 2 : SystemReachability();

    /// <summary>The last known kind of network. Can be called from any thread.</summary>
    public int GetNetworkReachability() => Volatile.Read(ref networkReachability);

    // Notifies the transport when the network has changed, so that it reconnects over the new one.
    void CheckNetwork()
    {
        var now = Reachability();
        if (!isNetworkNotReachabled && now == networkReachability)
            return;
        if (now != 0 || !isNetworkNotReachabled)
        {
            Log.Info($"Network change: from {NameOf(networkReachability)} to {NameOf(now)}");
            socketManager?.ChangeNetwork();
        }
        networkReachability = now;
        isNetworkNotReachabled = now == 0;
    }

    static string NameOf(int reachability) => reachability switch
    {
        0 => "NotReachable",
        1 => "ReachableViaCarrierDataNetwork",
        _ => "ReachableViaLocalAreaNetwork",
    };

    // --- Pausing

    /// <summary>Whether the program is paused and sends no pings. Pings continue while a screen of the platform, such
    /// as the store's, covers the game.</summary>
    public bool GetIsPause() => isPause && !isBackroundSendPing;

    public void SetIsBackroundSendPing(bool on) => isBackroundSendPing = on;

    protected override void OnPause(bool paused)
    {
        if (!instance.Alive())
            return;
        isPause = paused;
        Log.Info(
            $"[OnApplicationPause] {paused}, ping {isBackroundSendPing}, was connected {isConnected}, connected {State(socketManager?.isConnected())}, reconnecting {State(socketManager?.IsProcessingReconnect)}");
        if (paused)
            FallAsleep();
        else
            WakeUp();

        static string State(bool? state) => state?.ToString() ?? "none";
    }

    void FallAsleep()
    {
        isConnected = socketManager?.isConnected() ?? isConnected;
        voiceTalkMgr?.LeaveAfterSoftClosing();
        isCheckStoreKitItem = false;
    }

    void WakeUp()
    {
        if (isConnected && socketManager is { IsProcessingReconnect: false } lost && !lost.isConnected())
        {
            showDisconnectPopup(L.T("안내"), L.T("서버와의 연결이 끊어졌습니다.\n타이틀 화면으로 돌아갑니다."), ReturnToTitle);
            return;
        }
        voiceTalkMgr?.CheckLeavedVoiceTalkRoom();
        if (socketManager is not { } manager)
            return;
        if (unitMgr?.MAIN_UNIT != null)
            unitMgr.CatchUpAfterSleep();   // corrects the game's clock if the computer has slept
        if (manager.IsProcessingReconnect)
            StartRoutine(checkReconnected());
        else
            isCheckStoreKitItem = !NewQuestSceneManager.InCutScene() && !LoadingController.isLoadingStatus()
                && unitMgr?.MAIN_UNIT != null;
    }

    IEnumerator checkReconnected()
    {
        var second = new WaitSeconds(1);
        while (socketManager is { } manager)
        {
            if (manager.isConnected())
            {
                isCheckStoreKitItem = true;
                yield break;
            }
            yield return second;
        }
    }

    // Continues a purchase that the player started in the platform's store, as soon as the player is in a field.
    void CheckStorePurchase()
    {
        if (!isCheckStoreKitItem || string.IsNullOrEmpty(CashProductDataManager.StoreKitItemId)
            || areaNpcMgr?.CURRENT_STAGE is not { STAGE_IDX: not 0 } || cashProductMgr == null)
            return;
        isCheckStoreKitItem = false;
        cashProductMgr.ProcessStoreKitCashProduct();
    }
}
