namespace Larkfield;

/// <summary>The panel in which the player links his account to a service such as Google, or unlinks it, before he logs
/// in. It has its own popups, because those of the game aren't loaded yet.</summary>
public class ChannelOptionController : Component, ChannelLinkFlow.IDialogs
{
    public SceneObject? normalAlertPopup, normalConfirmPopup, normalAlertPopup2;
    public UIButtonHandler? facebookBtn, platformBtn;
    public Sprite? facebookBtnSprite, platformBtnSprite;

    ChannelLinkFlow? flow;

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();

    protected override void OnCreated()
    {
        if (Publisher == null)
            return;
        flow = new(this, ChannelLinkFlow.Variant.ChannelPanel, this);
        if (facebookBtn.Alive())
            facebookBtn.handler = () => Toggle(LinkedChannel.Facebook);
        if (platformBtn.Alive())
            platformBtn.handler = () => Toggle(LinkedChannel.Google);
    }

    protected override void OnEnabled()
    {
        foreach (var entry in LinkedChannel.All)
            ShowLinked(entry, Publisher.OrNull()?.isConnectedChannel(entry.Channel) == true);
    }

    void ShowLinked(LinkedChannel entry, bool isLinked)
    {
        var sprite = entry == LinkedChannel.Google ? platformBtnSprite : facebookBtnSprite;
        if (sprite.Alive())
            sprite.spriteName = entry.Sprite(isLinked);
    }

    void Toggle(LinkedChannel entry)
    {
        if (Publisher is not { } publisher)
            return;
        if (publisher.isConnectedChannel(entry.Channel))
            showConfirmPopup(L.T("계정 연동 해제")!, L.T(entry.UnlinkText)!, L.T("확인")!, L.T("취소")!,
                () => publisher.DisconnectFromChannel(entry.Channel,
                    result => ShowLinked(entry, result?.IsSuccess() != true)), null);
        else
            flow!.Connect(entry.Channel, isLinked => ShowLinked(entry, isLinked));
    }

    // --- Popups for linking and unlinking accounts. Each is hidden before its callback runs, because the callback may
    // show the next one

    void showConfirmPopup(string title, string text, string btnOK, string btnCancel, Action? cbOk, Action? cbCancel)
        => Show(normalConfirmPopup, title, text, null, cbOk, cbCancel, btnOK, btnCancel);

    void showAlertPopup(string title, string text, Action? cb) => Show(normalAlertPopup, title, text, null, cb);
    void showAlertPopup2(string title, string text, string submsg, Action? cb)
        => Show(normalAlertPopup2, title, text, submsg, cb);

    static void Show(SceneObject? popup, string title, string text, string? submsg, Action? ok, Action? cancel = null,
        string? okLabel = null, string? cancelLabel = null)
    {
        if (!popup.Alive())
            return;
        if (popup.GetComponent<PopupConfirmHandler>() is { } handler)
        {
            handler.setOKNoClose(() => Answer(ok));
            handler.setCancelNoClose(() => Answer(cancel));
        }
        if (popup.GetComponent<NormalAlertMsg>() is { } labels)
        {
            labels.setTitle(title);
            labels.setMessage(text);
            if (submsg != null)
                labels.setSubMessage(submsg);
            if (okLabel != null)
                labels.setOkBtn(okLabel);
            if (cancelLabel != null)
                labels.setCancelBtn(cancelLabel);
        }
        popup.SetActive(true);

        void Answer(Action? action)
        {
            popup.SetActive(false);
            action?.Invoke();
        }
    }

    void ChannelLinkFlow.IDialogs.Confirm(string title, string text, string ok, string cancel, Action onOk, Action onCancel)
        => showConfirmPopup(title, text, ok, cancel, onOk, onCancel);
    void ChannelLinkFlow.IDialogs.Tell(string title, string text, Action? onOk, bool waits) => showAlertPopup(title, text, onOk);
    void ChannelLinkFlow.IDialogs.TellWithCode(string title, string text, string code)
        => showAlertPopup2(title, text, code, null);
}
