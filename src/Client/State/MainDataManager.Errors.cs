using System.Collections;

namespace Larkfield;

// Shows the server's errors, and the end of the session.
public partial class MainDataManager
{
    const string ToastPopup = "ToastAlertPopup", NetworkAlert = "NetworkAlertPopup";

    /// <summary>Whether the session ends without a message, because the player asked for it.</summary>
    public bool IsNoShowDisconnectPopup;

    /// <summary>Whether the player's data is being loaded. The game can't begin without it.</summary>
    internal volatile bool isLoadingUser;

    Action? returnToTitle;
    Routine? endDialog;

    // The button of every dialog that tells of the end of the session.
    Action ReturnToTitle => returnToTitle ??= () => Disconnect(isMovePrevScene: true);

    /// <summary>Shows the error, if there is one. Returns whether the caller must stop.</summary>
    public bool IsError(APIError? error)
    {
        if (error == null)
            return false;
        Log.Warning($"The server refuses: {error.ErrorType} {error.ErrorCode} {error.ErrorMsg}");
        if (error.ErrorCode == RkErrors.ERR_CODE_COMMON_NO_ACTION)
            return true;
        var text = TextOf(error);
        if (IsPrevScene())
            showDisconnectPopup(L.T("알림"), text, ReturnToTitle);
        else if (error.ErrorCode == RkErrors.ERR_CODE_COMMON_IN_BATTLE && string.IsNullOrEmpty(error.ErrorMsg))
            Toast(text);
        else
            PopupManager.showAlertPopup2(L.T("알림"), text);
        return true;
    }

    // The text for an error: the server's own, or the one that belongs to the code.
    static string TextOf(APIError error)
        => !string.IsNullOrEmpty(error.ErrorMsg) ? error.ErrorMsg
            : RkErrors.ErrString.TryGetValue(error.ErrorCode, out var known) ? known
            : string.Format(L.T("오류가 발생했습니다. [ {0} ]")!, error.ErrorCode);

    internal static void Toast(string? text) => PopupManager.ToastAlert(text, ToastPopup, 2);

    /// <summary>
    /// Makes the handler of a reply: an error is shown, and `use` gets what came without one.
    ///
    /// While the player's data is loading after the login, each reply is a vital one.
    /// </summary>
    public static Action<T, APIError?> OnReply<T>(Action<T> use) => (reply, error) =>
    {
        if (instance.OrNull() is not { } hub)
            return;
        if (hub.isLoadingUser)
        {
            OnVitalReply(use)(reply, error);
        }
        else if (!hub.IsError(error))
        {
            BeforeReplyIsUsed?.Invoke();
            use(reply);
        }
    };

    /// <summary>Called before a reply is used. Tests throw here, as a fault in a reply's handler would.</summary>
    internal static Action? BeforeReplyIsUsed;

    /// <summary>Makes the handler of a reply that the game can't begin without: one that fails or can't be used ends
    /// the session with a message, or the login would never end.</summary>
    internal static Action<T, APIError?> OnVitalReply<T>(Action<T> use) => (reply, error) =>
    {
        if (error != null)
            instance.OrNull()?.EndSession(L.T("알림"), TextOf(error));
        else if (!Guard.Run(() => use(reply)))
            instance.OrNull()?.EndFailedLoad();
    };

    internal void EndFailedLoad() => EndSession(L.T("알림"), L.T("데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다."));

    // Ends the session with a message. Several loads may fail together: only the first one is shown.
    void EndSession(string? title, string? text)
    {
        if (this.Alive() && Enabled)
            showDisconnectPopup(title, text, ReturnToTitle);
    }

    /// <summary>Whether the game is still starting. Then there is nothing to go back to but the title.</summary>
    public bool IsPrevScene()
    {
        Log.Info($"IsEnterUIDefault:{IsLoadedUIDefault}");
        return !IsLoadedUIDefault && World.ActiveScene.Name.ToLowerInvariant() is "patch" or "server";
    }

    /// <summary>Called when the connection is over: says why and returns to the title.</summary>
    public void DisconnectPopup(string? text)
    {
        Log.Warning(text ?? "");
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        if (IsPrevScene() || World.Find("UI Camera").Alive())
            showDisconnectPopup(L.T("안내"), text, ReturnToTitle);
        else
            ReturnToTitle();   // nobody could read it
    }

    /// <summary>Stops the hub and the transport; nothing goes on but the dialog, whose button runs `action`.</summary>
    public void showDisconnectPopup(string? title, string? msg, Action? action)
    {
        preProcessReconnect();
        Enabled = false;   // closes the connection
        var isStart = IsPrevScene();
        if (!isStart && LoadingController.GetActiveLoadingController())
            // only if a load is on show: the first end of one unloads the start's scene, the only background
            LoadingController.SetLoading(false);
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();   // nothing is waited for any more
        EndLoading();   // the cover of a request that is never answered would lie over the dialog
        endDialog?.Stop();
        if (IsNoShowDisconnectPopup)
            action?.Invoke();
        else if (isStart && World.FindComponents<ServerScript>() is { Count: > 0 } screens)
            screens.ForEach(screen => screen.ShowPopup(title, msg, action));
        else
            endDialog = StartRoutine(AskUntilAnswered(title, msg, action));
    }

    // Shows the dialog until it is answered. It comes back when something closes it unread, such as a screen that only
    // now opens.
    IEnumerator AskUntilAnswered(string? title, string? msg, Action? action)
    {
        var isAnswered = false;
        void Answer()
        {
            isAnswered = true;
            action?.Invoke();
        }
        while (!isAnswered)
        {
            var dialog = PopupManager.showAlertPopup(title, msg, Answer, isForce: true, NetworkAlert);
            if (!dialog.Alive())
                Answer();   // there is no place to show the dialog
            while (!isAnswered && dialog.Alive())
                yield return null;
        }
    }
}
