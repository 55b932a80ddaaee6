using System.Collections;
using System.Net.NetworkInformation;

namespace Larkfield;

// The connection to the game server, and what becomes of it when the network changes or the device sleeps.
public partial class MainDataManager
{
    /// <summary>The transport in use. The connection may end at any time: don't store this, but ask each
    /// time.</summary>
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

    /// <summary>Connects to the game server. That takes its time, so it runs beside the main thread; `next` runs on
    /// it.</summary>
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

    static SocketManager initSocketManager()
    {
        socketManager?.StopThread();
        socketManager?.Close();
        return socketManager = new();
    }

    // --- The network

    /// <summary>Asks the system for its network; tests replace it. A call takes half a millisecond and allocates
    /// much.</summary>
    internal static Func<int> SystemReachability = () => NetworkInterface.GetIsNetworkAvailable() ? 2 : 0;

    /// <summary>The kind of network. 0: none, 1: mobile, 2: local. A world on this machine is always
    /// reachable.</summary>
    internal static int Reachability()
        => instance.OrNull()?.server is "127.0.0.1" or "localhost" or "::1" || UrlManager.IsServerOnThisMachine
            ? 2 : SystemReachability();

    /// <summary>The kind of network as it was last known. Any thread may ask.</summary>
    public int GetNetworkReachability() => Volatile.Read(ref networkReachability);

    // Tells the transport when the network has changed, which then connects anew over the other one.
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

    // --- Sleep

    /// <summary>Whether pings stop because the program sleeps. They go on while a screen of the platform covers the
    /// game, such as the store's.</summary>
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
            unitMgr.CatchUpAfterSleep();   // without a link the call waits for the next one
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

    // Continues a purchase that was begun in the platform's store, once the player is in a field.
    void CheckStorePurchase()
    {
        if (!isCheckStoreKitItem || string.IsNullOrEmpty(CashProductDataManager.StoreKitItemId)
            || areaNpcMgr?.CURRENT_STAGE is not { STAGE_IDX: not 0 } || cashProductMgr == null)
            return;
        isCheckStoreKitItem = false;
        cashProductMgr.ProcessStoreKitCashProduct();
    }
}
