namespace Larkfield;

// The title's own dialogs: the popups of the game come with the content.
public partial class PatchScript
{
    /// popupConfirm2 has a second, smaller text.
    public SceneObject? popupConfirm, popupConfirm2, popupAlert;

    static bool IsShown(SceneObject? popup) => popup.Alive() && popup.ActiveInHierarchy;
    static PopupConfirmHandler HandlerOf(SceneObject? popup) => popup!.GetComponent<PopupConfirmHandler>()!;

    /// Either answer closes the dialog before its callback runs: that may ask the next question.
    public void showConfirmPopup(string? title, string? text, string? btnOK, string? btnCancel, Action? cbOk, Action? cbCancel, string? subMsg)
    {
        var popup = string.IsNullOrEmpty(subMsg) ? popupConfirm : popupConfirm2;
        var body = Ask(popup, title, text, cbOk, cbCancel);
        if (!string.IsNullOrEmpty(subMsg))
            body.setSubMessage(subMsg);
        body.setOkBtn(btnOK);
        body.setCancelBtn(btnCancel);
        popup!.SetActive(true);
    }

    /// Without a callback there is no way on but a new start.
    public void showAlertPopup(string? title, string? text, Action? cb)
    {
        var answer = cb ?? Restart;
        Ask(popupAlert, title, text, answer, answer);
        popupAlert!.SetActive(true);
    }

    static NormalAlertMsg Ask(SceneObject? popup, string? title, string? text, Action? ok, Action? cancel)
    {
        HandlerOf(popup).SetAll(null, null, Closing(popup!, ok), Closing(popup!, cancel));
        var body = popup!.GetComponent<NormalAlertMsg>()!;
        body.setInfo(title, text);
        return body;
    }

    static Action Closing(SceneObject popup, Action? then) => () =>
    {
        popup.SetActive(false);
        then?.Invoke();
    };
}
