namespace Larkfield;

/// <summary>Shows the kind of network, the connection quality and the battery level. Warns if the server responds
/// slowly.</summary>
public class EtcInfoController : Component
{
    const string NETWORK_TEXT_NONE = "-";
    const double Period = 5;
    const int SlowPing = 1000;

    // The maximum ping in milliseconds for 5, 4, 3, 2 and 1 bars.
    static readonly int[] barLimits = [50, 100, 200, 500, 3000];

    public ProgressBar? sliderNetwork, sliderBattery;
    public Label? networkReachability;

    double start;

    // The ping now shown, in milliseconds; null without a connection. It is 0 for a server on the same machine.
    int? pingPongMs;
    string networkText = NETWORK_TEXT_NONE;

    protected override void OnUpdate()
    {
        if (MainDataManager.instance.OrNull() is not { } hub || MainDataManager.GetSocketManager() is not { } socket
            || Clock.RealTime - start <= Period)
            return;
        start = Clock.RealTime;
        ShowNetwork(hub.GetNetworkReachability());
        ShowPing(socket.GetLatestPingPongMs());
        ShowBattery();
    }

    void ShowNetwork(int kind)
    {
        if (!networkReachability.Alive())
            return;
        networkText = kind switch
        {
            1 => SDKManager.instance.OrNull()?.vlNativeMgr.OrNull()?.GetNetworkReachability() ?? "LTE",
            2 => "WIFI",
            _ => NETWORK_TEXT_NONE
        };
        networkReachability.text = networkText;
    }

    void ShowPing(int milliseconds)
    {
        if (!sliderNetwork.Alive())
            return;
        if (networkText == NETWORK_TEXT_NONE)
        {
            (sliderNetwork.value, pingPongMs) = (0, null);
            return;
        }
        if (milliseconds == pingPongMs)
            return;   // The ping hasn't changed, so don't warn the player again.
        pingPongMs = milliseconds;
        if (milliseconds >= SlowPing)
            PopupManager.ToastAlert(L.T("네트워크 환경이 불안정하여 게임 플레이에 영향을 줄 수 있습니다."), 2f);
        sliderNetwork.value = barLimits.Count(limit => milliseconds <= limit) / 5f;
    }

    void ShowBattery()
    {
        if (!sliderBattery.Alive())
            return;
        var v = GetBatteryLevel();
        sliderBattery.Object.SetActive(v != 0);
        if (v != 0)
            sliderBattery.value = v;
    }

    /// <summary>The battery's level from 0 to 1; 0 without one.</summary>
    public float GetBatteryLevel() => Battery.Level ?? 0;
}
