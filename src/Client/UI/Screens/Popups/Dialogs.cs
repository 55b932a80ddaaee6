namespace Larkfield;

/// <summary>The texts of a dialog. Labels that the layout lacks are passed over.</summary>
public class NormalAlertMsg : Component
{
    public Label? TitleLabel, MsgLabel, SubMsgLabel, OkBtnLabel, CancelBtnLabel;

    public void setInfo(string? title, string? msg)
    {
        setTitle(title);
        setMessage(msg);
    }

    public void setTitle(string? title) => Show(TitleLabel, title);
    public void setMessage(string? msg) => Show(MsgLabel, msg);
    public void setOkBtn(string? text) => Show(OkBtnLabel, text);
    public void setCancelBtn(string? text) => Show(CancelBtnLabel, text);

    public void setSubMessage(string? sub_msg, bool isSameFontSizeMsgLabel = false)
    {
        Show(SubMsgLabel, sub_msg);
        if (isSameFontSizeMsgLabel && SubMsgLabel.Alive() && MsgLabel.Alive())
            SubMsgLabel.fontSize = MsgLabel.fontSize;
    }

    internal bool Says(string? title, string? msg, string? sub)
        => Shows(TitleLabel, title) && Shows(MsgLabel, msg) && (sub == null || Shows(SubMsgLabel, sub));

    static bool Shows(Label? label, string? text) => !label.Alive() || label.text == (text ?? "");

    static void Show(Label? label, string? text)
    {
        if (label.Alive())
            label.text = text ?? "";
    }
}

/// <summary>The buttons of a dialog, and what the back key does to it: the same as Cancel or, without one, as OK.
/// An action runs before the dialog closes; a no-close one runs alone, and the dialog stays.</summary>
public class PopupConfirmHandler : Component
{
    public SceneObject? OKBtn, CancelBtn;

    /// <summary>Whether the back key does nothing when the dialog has no answer for it.</summary>
    public bool IgnoreDeviceBack;
    public Action? cancelAction, cancelNoCloseAction, okAction, okNoCloseAction;
    public Action? _okAction, _cancelAction;
    public Action? onBack;
    [State] public UIButtonHandler? buttonHandler;

    /// <summary>The dialog whose answer is running and that closes afterwards.</summary>
    internal static SceneObject? Answered { get; private set; }

    protected override void OnEnabled() => setActions();
    protected override void OnDisabled() => onBack = null;

    public void setOK(Action? ok)
    {
        okAction = ok;
        setActions();
    }

    public void setCancel(Action? ca)
    {
        cancelAction = ca;
        setActions();
    }

    public void setOKNoClose(Action? ok)
    {
        okNoCloseAction = ok;
        setActions();
    }

    public void setCancelNoClose(Action? ca)
    {
        cancelNoCloseAction = ca;
        setActions();
    }

    internal void SetAll(Action? ok, Action? cancel, Action? okNoClose, Action? cancelNoClose)
    {
        (okAction, cancelAction, okNoCloseAction, cancelNoCloseAction) = (ok, cancel, okNoClose, cancelNoClose);
        setActions();
    }

    public void setActions()
    {
        onBack = null;
        if (OKBtn.Alive())
        {
            _okAction = okNoCloseAction ?? (() => RunAndClose(okAction));
            Bind(OKBtn, doOk);
        }
        if (CancelBtn.Alive())
        {
            _cancelAction = cancelNoCloseAction ?? (() => RunAndClose(cancelAction));
            Bind(CancelBtn, doCancel);
        }
        setOnBackAction();
    }

    void Bind(SceneObject button, Action click)
    {
        buttonHandler = button.GetOrAddComponent<UIButtonHandler>();
        buttonHandler.handler = click;
    }

    // Runs an action and closes the dialog. It stays if the action asks the next question through it. An action that
    // throws closes it all the same, or nobody could leave an alert.
    void RunAndClose(Action? action)
    {
        var (turn, outer) = (PopupTurn.Of(Object), Answered);
        Answered = Object;
        Guard.Run(() => action?.Invoke());
        Answered = outer;
        if (this.Alive() && turn == PopupTurn.Of(Object))
            PopupManager.close(Object);
    }

    // Sets what the back key does. A hidden OK button means that the dialog is to be answered otherwise.
    void setOnBackAction()
    {
        if (OKBtn.Alive() && _okAction != null)
        {
            if (!OKBtn.ActiveInHierarchy)
                return;
            onBack = _okAction;
        }
        if (CancelBtn.Alive() && _cancelAction != null && CancelBtn.ActiveInHierarchy)
            onBack = _cancelAction;
    }

    public void doOk() => _okAction?.Invoke();
    public void doCancel() => _cancelAction?.Invoke();

    public void hideButtons()
    {
        if (OKBtn.Alive())
            OKBtn.SetActive(false);
        if (CancelBtn.Alive())
            CancelBtn.SetActive(false);
    }
}

/// <summary>Lets the Enter key click the bright button of a dialog, unless somebody types. Popups all have this component;
/// dialogs that are no popups, as the title's, have it in their layouts.</summary>
public class EnterKeyAnswer : Component
{
    // Seconds that a dialog must have been in front before Enter answers it: the key may have been meant for what was there
    // before.
    const float ReadingTime = 0.5f;

    float inFront;

    protected override void OnEnabled() => inFront = 0;

    protected override void OnUpdate()
    {
        if (PopupManager.list.Find(static popup => popup.Alive()) is { } front && !ReferenceEquals(front, Object))
        {
            inFront = 0;
            return;
        }
        inFront += Clock.SeenDelta;
        if (!Input.WentDown(Key.Enter) || inFront <= ReadingTime || Screen.TextInput != null)
            return;
        var answers = Object.GetComponentsBelow<Button>().FindAll(CanAnswer);
        if (answers.Count == 1 && Input.Take(Key.Enter))
            Pointers.TapOn(answers[0].Object);
    }

    // Whether Enter may press the button. Buttons in a list belong to its rows, and one that is covered, as while a
    // request waits for its reply, can't be pressed at all.
    static bool CanAnswer(Button button)
        => button.isEnabled && button.target is Sprite face && face.spriteName.StartsWith("ButtonGold", StringComparison.Ordinal)
            && !button.GetComponentAbove<GridMapper>().Alive() && Pointers.IsInReach(button.Object);
}

/// <summary>Counts how often its popup has been shown: a popup that is used again asks something else.</summary>
sealed class PopupTurn : Component
{
    internal int Number;

    public static int Of(SceneObject? popup) => popup.OrNull()?.GetComponent<PopupTurn>().OrNull()?.Number ?? 0;
}

/// <summary>A dialog that asks for texts. The caller sets its actions and calls setActions.</summary>
public class PopupInputHandler : PopupConfirmHandler
{
    public InputField[]? inputList;

    protected override void OnEnabled()
    {
        foreach (var input in inputList ?? [])
            input.value = "";
    }

    /// <summary>The text of each field, or its default if it is empty.</summary>
    public string[]? getInputValues()
        => inputList?.Select(i => i.value.Length > 0 ? i.value : i.defaultText).ToArray();
}

/// <summary>The body of a dialog that asks for a price.</summary>
public class CostPopupMsgController : Component
{
    public Label? title;

    public void setPopupInfo(string? _title, Action? ok_cb, Action? no_cb)
    {
        if (title.Alive())
            title.text = _title ?? "";
        if (GetComponent<PopupConfirmHandler>() is { } handler)
            handler.SetAll(ok_cb, no_cb, null, null);
    }
}

/// <summary>The countdown of the rebirth popup: shown and started when the player has chosen to rise by
/// himself.</summary>
public class RebirthPopupController : Component
{
    public TimerController? Timer;

    protected override void OnEnabled()
    {
        if (!Timer.Alive())
            return;
        var isAutomatic = GameOptionController.GetOption(GameOptionController.REBIRTH_AUTO) == "ON";
        if (Timer.slider.Alive())
            Timer.slider.Object.SetActive(isAutomatic);
        if (isAutomatic)
            Timer.startTimer();
    }

    /// <summary>Ends the countdown first, because the timer would call its callbacks when it is disabled.</summary>
    protected override void OnDisabled()
    {
        if (Timer.Alive())
            Timer.ClearOnTimeEnd(all: true);
    }
}

/// <summary>Marks the popup for using items.</summary>
public class UseItemPopupController : Component;
