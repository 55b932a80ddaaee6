using System.Collections;

namespace Larkfield;

// Shows server errors and ends the session after fatal ones.
public partial class MainDataManager
{
    const string ToastPopup = "ToastAlertPopup", NetworkAlert = "NetworkAlertPopup";

    /// <summary>Whether to end the session without a message, because the player requested it.</summary>
    public bool IsNoShowDisconnectPopup;

    /// <summary>Whether the player's data is being loaded after the login. Errors are then fatal, because the game
    /// needs this data.</summary>
    internal volatile bool isLoadingUser;

    Action? returnToTitle;
    Routine? endDialog;

    // The action of the button in all dialogs that announce the end of the session.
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
        else if (error.ErrorCode == RkErrors.ERR_CODE_COMMON_IN_BATTLE && string.IsNullOrEmpty(error.ErrorMsg)
            || PopupManager.IsDialogueOpen)   // An alert would lie below the talk, where it can't be clicked.
            Toast(text);
        else
            PopupManager.showAlertPopup2(L.T("알림"), text);
        return true;
    }

    // The text for an error: the server's message or, if there is none, the text for the error code.
    internal static string TextOf(APIError error)
        => !string.IsNullOrEmpty(error.ErrorMsg) ? error.ErrorMsg
            : RkErrors.ErrString.TryGetValue(error.ErrorCode, out var known) ? known
            : string.Format(L.T("오류가 발생했습니다. [ {0} ]")!, error.ErrorCode);

    internal static void Toast(string? text) => PopupManager.ToastAlert(text, ToastPopup, 2);

    /// <summary> Creates the handler for a reply. It shows errors, and passes successful replies to `use`.
    ///
    /// While the player's data is being loaded after the login, an error ends the session, because the game can't start
    /// without this data. </summary>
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

    /// <summary>Does the same. `failed` runs after an error has been shown, or if `use` throws an exception.</summary>
    public static Action<T, APIError?> OnReply<T>(Action<T> use, Action? failed) => (reply, error) =>
    {
        var isHandled = Guard.Run(() => OnReply(use)(reply, error));
        if (error != null || !isHandled)
            failed?.Invoke();
    };

    /// <summary>Called before a reply is used. Tests throw an exception here to simulate a failing handler.</summary>
    internal static Action? BeforeReplyIsUsed;

    /// <summary>Creates the handler for a reply without which the game can't start. An error, or an exception in `use`,
    /// ends the session with a message. Otherwise the login would wait forever.</summary>
    internal static Action<T, APIError?> OnVitalReply<T>(Action<T> use) => (reply, error) =>
    {
        if (error != null)
            instance.OrNull()?.EndSession(L.T("알림"), TextOf(error));
        else if (!Guard.Run(() => use(reply)))
            instance.OrNull()?.EndFailedLoad();
    };

    internal void EndFailedLoad() => EndSession(L.T("알림"), L.T("데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다."));

    // Ends the session with a message. If several loads fail together, only the first message is shown.
    void EndSession(string? title, string? text)
    {
        if (this.Alive() && Enabled)
            showDisconnectPopup(title, text, ReturnToTitle);
    }

    /// <summary>Whether the game is still starting, in the scene "Patch" (the title) or "Server" (the choice of a
    /// world).</summary>
    public bool IsPrevScene()
    {
        Log.Info($"IsEnterUIDefault:{IsLoadedUIDefault}");
        return !IsLoadedUIDefault && World.ActiveScene.Name.ToLowerInvariant() is "patch" or "server";
    }

    /// <summary>Called when the connection has ended. Shows the reason and returns to the title.</summary>
    public void DisconnectPopup(string? text)
    {
        Log.Warning(text ?? "");
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        if (IsPrevScene() || World.Find("UI Camera").Alive())
            showDisconnectPopup(L.T("안내"), text, ReturnToTitle);
        else
            // The dialog needs the UI camera to be visible. Without that camera, return to the title at once.
            ReturnToTitle();
    }

    /// <summary>Ends the session and shows a message. Its button runs `action`.</summary>
    public void showDisconnectPopup(string? title, string? msg, Action? action)
    {
        preProcessReconnect();
        Enabled = false;   // disabling this component closes the connection
        var isStart = IsPrevScene();
        if (!isStart && LoadingController.GetActiveLoadingController())
            // `SetLoading` may also unload the scene behind the dialog, so call it only while the loading screen is
            // visible.
            LoadingController.SetLoading(false);
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();   // no request is waiting any more
        EndLoading();   // otherwise the loading cover of an unanswered request would lie over the dialog
        endDialog?.Stop();
        if (IsNoShowDisconnectPopup)
            action?.Invoke();
        else if (isStart && World.FindComponents<ServerScript>() is { Count: > 0 } screens)
            screens.ForEach(screen => screen.ShowPopup(title, msg, action));
        else
            endDialog = StartRoutine(AskUntilAnswered(title, msg, action));
    }

    // Shows the dialog until the player answers it. If something else closes it, such as a newly opened screen, it is
    // shown again.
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
                Answer();   // the dialog can't be shown, so continue as if it had been answered
            while (!isAnswered && dialog.Alive())
                yield return null;
        }
    }
}
