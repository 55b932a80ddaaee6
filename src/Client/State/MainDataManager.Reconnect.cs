namespace Larkfield;

// Reconnecting after a lost connection. The player confirms it, or a countdown does. Each failed attempt asks again.
public partial class MainDataManager
{
    const int AUTO_RECONNECT_SEC = 10;
    const string RECONNECT_SUB_MSG_FORMAT = "{0}초 후 자동으로 연결을 시도합니다.";
    const string POSTFIX_CHECK_NETWORK_RETRY_TEXT = "[ 재연결 시도 ]";

    // Whether the connection is lost and the player hasn't answered the reconnect question yet.
    bool isAskingReconnect;
    internal static bool IsAskingReconnect => instance.OrNull()?.isAskingReconnect == true;

    // The popup that asks whether to reconnect. Null while it waits for a full-screen effect to end.
    SceneObject? goReconnectPopup;
    bool isReconnectAsked;

    // Seconds since the player was asked whether to reconnect.
    int countReduceAutoReconnectSec;

    static string GetReconnectText(string? postfix) => $"{L.T(PREFIX_CHECK_NETWORK_TEXT)}\n{postfix}";

    public void ShowConfirmReconnect()
    {
        Log.Warning("서버와의 연결이 끊어졌습니다.\n다시 연결하시겠습니까?");
        preProcessReconnect();
        HideReconnectText();
        loadingIndicatorText = null;
        countReduceAutoReconnectSec = 0;
        isAskingReconnect = isCheckLoadingIndicatorText = true;
        // Remove the loading cover, because it would hide the question whether to reconnect.
        PopupManager.showLoadingPopup(false);
        if (EffectInFront() is { } effect)
            effect.onDisable += AskReconnect;
        else
            AskReconnect();
        StartRoutine(checkLoadingIndicator());
        CallRepeatedly(nameof(reduceAutoReconnectSec), 1, 1);
    }

    // Returns the effect that covers the screen, such as that of a summon; null if there is none.
    UIEffectRenderController? EffectInFront()
        => IsPrevScene() ? null : PopupManager.LastPopup().OrNull()?.GetComponentBelow<UIEffectRenderController>();

    void AskReconnect()
    {
        if (!this.Alive() || !isAskingReconnect)
            return;
        isReconnectAsked = true;
        var (title, text) = (L.T("알림"), L.T("서버와의 연결이 끊어졌습니다.\n다시 연결하시겠습니까?"));
        var (ok, cancel) = (L.T("재연결"), L.T("취소"));
        if (IsPrevScene())
            foreach (var screen in World.FindComponents<ServerScript>())
                goReconnectPopup = screen.ShowConfirmPopup(title, text, SecondsLeft(), ok, cancel, tryReconnect, cancelReconnect);
        else
            goReconnectPopup = PopupManager.showConfirmPopup3(title, text, SecondsLeft(), ok, cancel, tryReconnect,
                cancelReconnect, "NetworkConfirmPopup");
        goReconnectPopup.OrNull()?.GetComponent<PopupConfirmHandler>().OrNull()?.IgnoreEarlyBack();
    }

    string SecondsLeft() => string.Format(L.T(RECONNECT_SUB_MSG_FORMAT)!, AUTO_RECONNECT_SEC - countReduceAutoReconnectSec);

    // Counts down to the automatic reconnect. Called once a second.
    void reduceAutoReconnectSec()
    {
        if (!isReconnectAsked)
            return;
        countReduceAutoReconnectSec++;
        if (countReduceAutoReconnectSec >= AUTO_RECONNECT_SEC)
            tryReconnect();
        else if (!goReconnectPopup.Alive())
            AskReconnect();   // the popup was closed by something else, so show it again
        else if (goReconnectPopup.GetComponent<NormalAlertMsg>() is { } body)
            body.setSubMessage(SecondsLeft());
    }

    // Closes the question whether to reconnect, and stops its countdown.
    void preProcessReconnect()
    {
        CancelCalls(nameof(reduceAutoReconnectSec));
        var popup = goReconnectPopup;
        goReconnectPopup = null;
        isAskingReconnect = isReconnectAsked = isCheckLoadingIndicatorText = false;
        if (!popup.Alive())
            return;
        popup.SetActive(false);
        // has no effect while the player selects a world, because that screen reuses its popup
        PopupManager.close(popup);
    }

    void tryReconnect()
    {
        if (!isAskingReconnect)
            return;
        preProcessReconnect();
        PopupManager.showLoadingPopup(IsLoading());
        if (LoadingIndicatorController.s_instance.OrNull() is { } indicator)
        {
            if (!string.IsNullOrEmpty(loadingIndicatorText))
                // The indicator returns to its previous text after the reconnect, so show that text first.
                indicator.Show(loadingIndicatorText);
            indicator.Show(GetReconnectText(L.T(POSTFIX_CHECK_NETWORK_RETRY_TEXT)));
        }
        socketManager?.RunThreadReconnector();
    }

    void cancelReconnect()
    {
        preProcessReconnect();
        EndLoading();
        socketManager?.ReconnectFailed();
        Disconnect(isMovePrevScene: true);
    }

    /// <summary>Restores the loading indicator's previous text after a reconnect attempt, unless another request has
    /// changed the text since.</summary>
    internal static void HideReconnectText()
    {
        if (LoadingIndicatorController.s_instance.OrNull() is { } indicator && indicator.IsCheckNetworkText())
            indicator.HiddenCheckPrevIndicatorText();
    }
}
