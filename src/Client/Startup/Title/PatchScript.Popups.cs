namespace Larkfield;

// The title scene's own dialogs. The game's popups can't be used yet, because they are part of the downloaded content.
public partial class PatchScript
{
    /// <summary>The templates of the dialogs. `popupConfirm2` has an additional line of smaller text.</summary>
    public SceneObject? popupConfirm, popupConfirm2, popupAlert;

    public void showConfirmPopup(string? title, string? text, string? btnOK, string? btnCancel, Action? cbOk,
        Action? cbCancel, string? subMsg)
    {
        var popup = string.IsNullOrEmpty(subMsg) ? popupConfirm : popupConfirm2;
        var body = Ask(popup, title, text, cbOk, cbCancel);
        if (!string.IsNullOrEmpty(subMsg))
            body.setSubMessage(subMsg);
        body.setOkBtn(btnOK);
        body.setCancelBtn(btnCancel);
        popup!.SetActive(true);
    }

    /// <summary>Shows a message. Without a callback, its button restarts the game.</summary>
    public void showAlertPopup(string? title, string? text, Action? cb)
    {
        var answer = cb ?? Restart;
        Ask(popupAlert, title, text, answer, answer);
        popupAlert!.SetActive(true);
    }

    static NormalAlertMsg Ask(SceneObject? popup, string? title, string? text, Action? ok, Action? cancel)
    {
        popup.Handler().SetAll(null, null, popup!.Closing(ok), popup!.Closing(cancel));
        var body = popup!.GetComponent<NormalAlertMsg>()!;
        body.setInfo(title, text);
        return body;
    }
}
