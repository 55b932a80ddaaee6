using System.Collections;

namespace Larkfield;

// Confirmation dialogs and alerts. Confirmations open on top of other popups, alerts wait in the queue. Each opens a
// new popup, except that an alert with the same text as an open one reuses it.
public partial class PopupManager
{
    const string INV_POPUP = "EquipItemInfoPopup", COL_POPUP = "CollectionItemInfoPopup", RC_POPUP = "RuneCrystalInfoPopup",
        MAT_POPUP = "MaterialInfoPopup";
    const string OK = "확인", CANCEL = "취소";

    /// <summary>Opens a dialog with two buttons. With `noClose`, the buttons don't close it; the callbacks
    /// must.</summary>
    public static SceneObject? showConfirmPopup(string? title, string? msg, Action? ok_cb = null, Action? cancel_cb = null,
        string popupName = "NormalConfirmPopup", bool noClose = false)
        => _showConfirmPopup(popupName, title, msg, ok_cb, cancel_cb, noClose);

    public static SceneObject? showConfirmPopup2(string? title, string? msg, string? sub_msg, Action? ok_cb = null,
        Action? cancel_cb = null, string popupName = "NormalConfirmPopup2", bool noClose = false)
        => _showConfirmPopup2(popupName, title, msg, sub_msg, L.T(OK), L.T(CANCEL), ok_cb, cancel_cb, noClose);

    public static SceneObject? showConfirmPopup3(string? title, string? msg, string? sub_msg, string? ok_btn_label = null,
        string? cancel_btn_label = null, Action? ok_cb = null, Action? cancel_cb = null,
        string popupName = "NormalConfirmPopup2", bool noClose = false)
        => _showConfirmPopup2(popupName, title, msg, sub_msg, OrUsual(ok_btn_label, OK), OrUsual(cancel_btn_label, CANCEL),
            ok_cb, cancel_cb, noClose);

    static string? OrUsual(string? label, string usual) => string.IsNullOrEmpty(label) ? L.T(usual) : label;

    public static SceneObject? _showConfirmPopup(string popupName, string? title, string? msg, Action? ok_cb,
        Action? cancel_cb, bool noClose = false)
        => Fill(showPopup(popupName, isFirst: true, duplication: true),
            new(title, msg, OkLabel: L.T(OK), CancelLabel: L.T(CANCEL)), ok_cb, cancel_cb, noClose);

    /// <summary>Opens a dialog with two buttons. If a dialog with this template is already open, reuses it.</summary>
    public static SceneObject? _showConfirmPopup2(string popupName, string? title, string? msg, string? sub_msg,
        string? ok_btn_label, string? cancel_btn_label, Action? ok_cb, Action? cancel_cb, bool noClose = false)
        => Fill(showPopup(popupName, isFirst: true),
            new(title, msg, sub_msg ?? "", ok_btn_label ?? "", cancel_btn_label ?? ""), ok_cb, cancel_cb, noClose);

    // The texts of a dialog. Where a text is null, the layout's own text stays.
    readonly record struct Texts(string? Title, string? Message, string? Sub = null, string? OkLabel = null,
        string? CancelLabel = null);

    static SceneObject? Fill(SceneObject? dialog, Texts texts, Action? ok, Action? cancel, bool noClose)
    {
        if (!dialog.Alive())
            return null;
        if (dialog.GetComponent<NormalAlertMsg>() is { } body)
        {
            body.setInfo(texts.Title, texts.Message);
            if (texts.Sub != null)
                body.setSubMessage(texts.Sub);
            if (texts.OkLabel != null)
                body.setOkBtn(texts.OkLabel);
            if (texts.CancelLabel != null)
                body.setCancelBtn(texts.CancelLabel);
        }
        if (dialog.GetComponent<PopupConfirmHandler>() is { } handler)
            handler.SetAll(noClose ? null : ok, noClose ? null : cancel, noClose ? ok : null, noClose ? cancel : null);
        return dialog;
    }

    /// <summary>Shows an alert. `isForce` closes all other popups first.</summary>
    public static SceneObject? showAlertPopup(string? title, string? msg, Action? ok_cb = null, bool isForce = false,
        string? popupName = null)
        => ShowAlert(popupName, "NormalAlertPopup", isFirst: false, new(title, msg), ok_cb, isForce);

    /// <summary>Shows an alert on top of other popups. With `noClose`, the button only calls `ok_cb`, which must close
    /// the alert.</summary>
    public static SceneObject? showAlertPopup2(string? title, string? msg, Action? ok_cb = null, bool noClose = false)
    {
        var texts = new Texts(title, msg);
        return Fill(OpenAlert("NormalAlertPopup", isFirst: true, texts), texts, noClose ? ok_cb ?? (() => { }) : ok_cb, null,
            noClose);
    }

    public static SceneObject? showAlertPopup3(string? title, string? msg, string? sub_msg, Action? ok_cb = null,
        bool isForce = false, string? popupName = null)
        => ShowAlert(popupName, "NormalAlertPopup2", isFirst: string.IsNullOrEmpty(popupName),
            new(title, msg, sub_msg ?? ""), ok_cb, isForce);

    static SceneObject? ShowAlert(string? name, string usual, bool isFirst, Texts texts, Action? ok, bool isForce)
    {
        if (isForce)
            close(isAll: true);
        var template = string.IsNullOrEmpty(name) ? usual : name;
        var dialog = OpenAlert(template, isFirst, texts);
        if (!dialog.Alive())
            Log.Error($"CRASHED : No Popup! [{name}]");
        return Fill(dialog, texts, ok, null, noClose: false);
    }

    // Opens an alert. Reuses an open one only if it has the same texts and no callback, so that the player misses no
    // message and no callback is lost.
    static SceneObject? OpenAlert(string name, bool isFirst, Texts texts)
    {
        var told = list.Find(open => open.Alive() && open.Name == name
            && open.GetComponent<PopupConfirmHandler>() is not ({ okAction: not null } or { okNoCloseAction: not null })
            && (open.GetComponent<NormalAlertMsg>() is not { } body || body.Says(texts.Title, texts.Message, texts.Sub)));
        if (told != null)
            popup_dic[name] = told;
        return showPopup(name, isFirst, duplication: told == null);
    }

    /// <summary>Shows an alert and calls `then` exactly once afterwards: when the player answers, or when other code
    /// closes the alert.</summary>
    public static void TellThen(string? title, string? msg, Action then, bool isForce = false, string? sub_msg = null)
    {
        var isDone = false;
        void Go()
        {
            if (isDone)
                return;
            isDone = true;
            then();
        }
        var alert = sub_msg == null ? showAlertPopup(title, msg, Go, isForce) : showAlertPopup3(title, msg, sub_msg, Go, isForce);
        MainDataManager.instance.OrNull()?.StartRoutine(WhenGone(alert, Go));
    }

    // Looks in the next frame for the first time. If the alert can't be shown, `action` may show it again, and would do so without
    // end.
    static IEnumerator WhenGone(SceneObject? popup, Action action)
    {
        do
            yield return null;
        while (popup.Alive());
        action();
    }

    /// <summary>Returns an action that shows an alert in place of the popups that are open now. Popups that open after
    /// this call stay.</summary>
    public static Action<string?, string?> AlertInPlace(string? popupName = null)
    {
        var closeOld = CloserOfAll();
        return (title, msg) =>
        {
            closeOld();
            showAlertPopup(title, msg, popupName: popupName);
        };
    }

    /// <summary>Asks the player to confirm an action after which an item can't be traded any more, such as wearing it.
    /// If `msg_y` is empty, calls `cb` without asking.</summary>
    public static SceneObject? showBoundedAlertPopup(string? trade_yn, string? title, string? msg_n = null,
        string? msg_y = null, string? sub_msg = null, string? ok_btn_label = null, string? cancel_btn_label = null,
        Action? cb = null)
    {
        if (!string.IsNullOrEmpty(msg_y))
            return showConfirmPopup(title, msg_y, cb);
        cb?.Invoke();
        return null;
    }

    public static SceneObject? showBoundedAlertPopup2(string? trade_yn, string? title, string? msg_n = null,
        string? msg_y = null, string? sub_msg_n = null, string? sub_msg_y = null, string? ok_btn_label = null,
        string? cancel_btn_label = null, Action? cb = null)
    {
        if (!string.IsNullOrEmpty(msg_y) && !string.IsNullOrEmpty(sub_msg_y))
            return showConfirmPopup3(title, msg_y, sub_msg_y, ok_btn_label, cancel_btn_label, cb);
        cb?.Invoke();
        return null;
    }

    public static SceneObject? showBuyPopup(rk.UnitInfo hero, string? title, string? msg, Action? ok_cb = null,
        Action? cancel_cb = null)
    {
        var dialog = _showConfirmPopup("BuyHeroConfirm", title, msg, ok_cb, cancel_cb);
        if (dialog.Alive() && dialog.GetComponentAbove<DataMapper>() is { } mapper)
            mapper.setData(hero);
        return dialog;
    }

    /// <summary>Opens a confirmation dialog with a time limit. If the player doesn't answer in time, calls
    /// `timeEnd`.</summary>
    public static SceneObject? showTimerConfirmPopup(string? title, string? msg, Action? ok_cb, Action? cancel_cb,
        Action? timeEnd, float duration)
        => AddTime(_showConfirmPopup("TimerConfirmPopup", title, msg, ok_cb, cancel_cb), ok_cb, cancel_cb, timeEnd, duration);

    public static SceneObject? showTimerConfirmPopup2(string? title, string? msg, string? sub_msg, Action? ok_cb,
        Action? cancel_cb, Action? timeEnd, float duration)
        => AddTime(_showConfirmPopup2("TimerConfirmPopup2", title, msg, sub_msg, "", "", ok_cb, cancel_cb), ok_cb,
            cancel_cb, timeEnd, duration);

    public static SceneObject? showTimerAlertPopup(string? title, string? msg, Action? ok_cb, Action? timeEnd, float duration)
        => AddTime(_showConfirmPopup("TimerAlertPopup", title, msg, ok_cb, null), ok_cb, null, timeEnd, duration);

    static SceneObject? AddTime(SceneObject? dialog, Action? ok, Action? cancel, Action? timeEnd, float duration)
    {
        if (!dialog.Alive() || dialog.GetComponentBelow<TimerController>(includeInactive: true) is not { } timer)
            return dialog;
        // Removes the callbacks of the question that this reused dialog showed before.
        timer.ClearOnTimeEnd(all: false);
        if (timeEnd != null)
            timer.AddOnTimerEnd(timeEnd, isInstant: true);
        if (timer.Object.ActiveInHierarchy)
        {
            timer.startTimer(duration);
        }
        else
        {
            timer.duration = duration;
            timer.startOnEnable = true;
        }
        if (dialog.GetComponent<PopupConfirmHandler>() is { } handler)
            handler.SetAll(() => Answer(ok), () => Answer(cancel), null, null);
        return dialog;

        // Stops the timer before calling the action, because the action may close the dialog or reuse it for another
        // question.
        void Answer(Action? action)
        {
            timer.ClearOnTimeEnd(all: false);
            action?.Invoke();
        }
    }

    /// <summary>Opens the popup that shows the details of an item of this category, such as "EQUIP", and returns it.
    /// The caller sets the item. Returns null if the category has no such popup.</summary>
    public static SceneObject? showInfoPopup(string? category)
        => InfoPopup(category) is { } name ? showPopup(name, isFirst: true) : null;

    /// <summary>Opens the popup for an item of this category in front of the loading panel, and returns it. The caller
    /// sets the item. Returns null if the category has no such popup.</summary>
    public static SceneObject? showInfoPopupOnLoadingPanel(string? category)
        => InfoPopup(category) is { } name ? showPopup(name + "_LP", isFirst: true) : null;

    static string? InfoPopup(string? category) => category switch
    {
        "EQUIP" => INV_POPUP,
        "COLLECTION" => COL_POPUP,
        "RUNE" or "CRYSTAL" => RC_POPUP,
        "MATERIAL" => MAT_POPUP,
        _ => null,
    };
}
