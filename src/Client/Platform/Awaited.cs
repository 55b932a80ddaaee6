namespace Larkfield
{
    // What the hub and screens call of the publisher's host, which is being built elsewhere. Each goes when the real one arrives.

    public partial class SDKManager
    {
        public static SDKManager? instance = new();
        public Halvern? halvernMgr = new();
        public TuneManager? tuneMgr = new();
        public KochavaManager? kochavaMgr = new();
    }

    /// Its exit dialog is a plain question here, and its notices come at once.
    public partial class Halvern
    {
        public bool flagNotice = true;

        public void ShowExit(Action? callback)
            => PopupManager.showConfirmPopup(L.T("게임 종료"), L.T("게임을 종료하시겠습니까?"), GameLoop.End);

        public void ShowNotice(int location, Action? callback) => callback?.Invoke();
        public void ShowPromotion(int location, Action? callback) => callback?.Invoke();
    }

    public partial class TuneManager
    {
        public void SendEvent(string id) => Log.Info("Tune: " + id);
    }

    public partial class KochavaManager
    {
        public void KochavaFireEvent(string event_key) => Log.Info("Kochava: " + event_key);
    }

    public partial class VLLogUtil
    {
        public static void SendCheckFunnelLog(string status) => Log.Info("Funnel: " + status);
    }
}

namespace HalvernS
{
    public static partial class Notice
    {
        public const int INTRO = 1;
    }

    public static partial class Promotion
    {
        public const int MAIN = 1;
    }
}
