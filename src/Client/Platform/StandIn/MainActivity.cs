using System.Globalization;

namespace Larkfield;

/// <summary>Simulates the phone's main activity on a desktop. Permissions are always granted, and a headset counts as
/// plugged in.</summary>
sealed class MainActivity
{
    /// <summary>Shows a text as a toast of the game. Before the game can show toasts, only logs it.</summary>
    internal static void Toast(string text)
    {
        Log.Info("[Toast] " + text);
        if (PopupManager.mineObject.Alive())
            PopupManager.ToastAlert(text);
    }

    public int GetAndroidBuildVersion() => VLAOSBuildCode.NOUGAT;
    public bool CheckSelfPermmision(string permission) => (int?)Answers.Take(nameof(CheckSelfPermmision))?["code"] is null or 0;

    public void RequestPermission(string permission, string description)
        => Messages.Post(SDKManager.instance.OrNull()?.Object.Name ?? "", nameof(VLNativeManager.CallBackRequestPermission),
            (int?)Answers.Take(nameof(RequestPermission))?["code"] is null or 0 ? "true" : "false");

    public void ShowToastAlert(string text) => Toast(text);
    public void DisableNavUI() { }
    public bool GetisHeadsetPlug() => (int?)Answers.Take(nameof(GetisHeadsetPlug))?["code"] is null or 0;
    public void SetTextClipBoard(string? text) => Screen.Clipboard.Text = text ?? "";
    public int getDeepLinkCode() => 0;
    public string getDeepLink() => "";

    /// <summary>Always returns 1, which means "WIFI".</summary>
    public int GetNetworkReachability() => 1;

    public void showAllLeaderboard() => Tell("showAllLeaderboard", "순위표");
    public void showLeaderboard(string id) => Tell("showLeaderboard", "순위표", ("id", id));
    public void showAchivement() => Tell("showAchivement", "업적");
    public void achievementUnlock(string id) => ServiceLog.Write("games", "achievementUnlock", ("id", id));
    public void achivementProgress(string id, int progress)
        => ServiceLog.Write("games", "achivementProgress", ("id", id), ("progress", progress));
    public void leaderboardSummit(string id, long score)
        => ServiceLog.Write("games", "leaderboardSummit", ("id", id), ("score", score));

    static void Tell(string call, string what, params ReadOnlySpan<(string, object?)> fields)
    {
        ServiceLog.Write("games", call, fields);
        Toast(string.Format(CultureInfo.InvariantCulture, L.T("{0}: 이 기기에서는 볼 수 없습니다.")!, L.T(what)));
    }
}
