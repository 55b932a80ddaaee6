/*
 * Stands in for the forum: requests end in the service log, and those that would open a forum page
 * also show the player a toast. The longest path posts a screenshot: it checks the storage
 * permission, asks for it if needed, takes the picture in a routine, writes it to a file and then
 * makes the request. If the permission is refused, a popup explains how to grant it.
 */
using System.Collections;

namespace Larkfield;

/// <summary>Replaces the players' web forum. Writes requests to the local log and tells the player that the forum isn't
/// available.</summary>
static class ForumService
{
    public static void Call(string call, params ReadOnlySpan<(string, object?)> fields)
        => ServiceLog.Write("forum", call, fields);

    /// <summary>
    /// For requests after which the player expects to see something; `Call` alone stays silent.
    /// </summary>
    public static void Open(string call, params ReadOnlySpan<(string, object?)> fields)
    {
        Call(call, fields);
        MainActivity.Toast(L.T("커뮤니티는 이 기기에서 열 수 없습니다.")!);
    }
}

public class NaverCafe : SDKComponent
{
    const string PERMISSION_REASON = "이 권한은 스크린샷 첨부를 하기 위해 사용됩니다.";
    const string REFUSED = "저장공간 권한을 허용하지 않았습니다.\n 스크린샷 기능을 사용하시려면 단말기의\n [설정>개인정보보호>앱 권한> 저장공간>] 에서\n 앱의 설정 상태를 확인해주세요.";

    /// <summary>
    /// Computed on each read, because `Platform.DataFolder` can be changed while the program runs.
    /// </summary>
    public static string ScreenshotPath => Path.Combine(Platform.DataFolder, "CafeSdkScreenshot.png");

    /// <summary>
    /// `SDKManager.AddSDK` runs this inside `Guard.Run`, so a failure here doesn't stop the other
    /// services from being created.
    /// </summary>
    public override void Init()
        => ForumService.Call("init", ("forumId", ServiceKeys.Current.forumId), ("channelCode", "ko"),
            ("useVideoRecord", false),
        ("themeColor", "#00c73c"), ("backgroundColor", "#44484e"));

    /// <summary>
    /// Also serves as the callback of the refusal popup and as the fallback of `PostScreenshot`. It
    /// only logs, so the player sees no toast.
    /// </summary>
    public void StartWidget()
    {
        Log.Warning("[NaverCafe] Start Widget Not Support");
        ForumService.Call("startWidget");
    }

    public void StopWidget()
    {
        Log.Warning("[NaverCafe] Stop Widget");
        ForumService.Call("stopWidget");
    }

    public void ShowHome()
    {
        Log.Warning("[NaverCafe] Show Home");
        ForumService.Open("startHome");
    }

    public void SyncGameUserID(string gameUserID)
    {
        Log.Warning("[NaverCafe] SyncGameUserID" + gameUserID);
        ForumService.Call("syncGameUserId", ("gameUserId", gameUserID));
    }

    /// <summary>Takes a screenshot and opens a new forum article with it.</summary>
    public void ExcuteArticlePostImage()
    {
        // Without the native manager the permission can't be checked, so the request ends here
        // without a message.
        if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is not { } device)
            return;
        if (device.CheckSelfPermission(VLPermission.READ_EXTERNAL_STORAGE))
            PostScreenshot();
        else
            device.RequestPermission(VLPermission.READ_EXTERNAL_STORAGE, PERMISSION_REASON, PostScreenshot, ShowRefused);
    }

    void PostScreenshot()
    {
        // The routine is started through `MainDataManager`'s action list. When that object doesn't
        // exist, no picture is taken.
        if (MainDataManager.instance.Alive())
            MainDataManager.AddMainAction(() => StartRoutine(TakeScreenshot()));
        else
            StartWidget();
    }

    static IEnumerator TakeScreenshot()
    {
        // Waits until the frame is drawn, so that the picture shows it complete.
        yield return WaitEndOfFrame.One;
        // The data folder may not exist yet, and writing the file would then fail. An existing
        // folder is left as it is.
        Directory.CreateDirectory(Path.GetDirectoryName(ScreenshotPath)!);
        // Without a picture the routine ends: no file, no log entry and no toast.
        if (Screenshot.Take() is not { } picture)
            yield break;
        // Encode the picture only in the next frame, because taking it has already slowed down this one.
        yield return null;
        // Must come before the request, which passes on the path of this file.
        Screenshot.Write(picture, ScreenshotPath);
        ForumService.Open("startImageWrite", ("file", ScreenshotPath));
    }

    void ShowRefused()
    {
        // Both popups get the same texts and the same callback; only the object that shows them
        // differs. In the "patch" and "server" scenes `PopupManager` is still the fallback if no
        // `ServerScript` is found.
        var (title, text) = (L.T("권한 사용"), L.T(REFUSED));
        if (World.ActiveScene.Name.ToLowerInvariant() is "patch" or "server"
            && World.Find("ServerScript").OrNull()?.GetComponent<ServerScript>() is { } server)
            server.ShowPopup(title, text, StartWidget);   // Before the login, the other popups aren't loaded yet.
        else
            PopupManager.showAlertPopup(title, text, StartWidget);
    }
}

/// <summary>The buttons that open the official forum and the guild forum.</summary>
[UnusedHere]
public class ForumController : Component
{
    /// <summary>
    /// If the forum service is missing, the player gets the same popup as for the guild forum
    /// instead of a button that does nothing.
    /// </summary>
    public void onForumOfficial()
    {
        if (SDKManager.instance.OrNull()?.naverCafeMgr.OrNull() is { } forum)
            forum.ShowHome();
        else
            onForumGuild();
    }

    public void onForumGuild() => PopupManager.showAlertPopup(L.T("커뮤니티 사용 불가능"), L.T("준비중 입니다."));
}
