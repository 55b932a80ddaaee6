namespace Larkfield;

/// <summary>The labels of a dialog. Setting the text of a label that the layout doesn't have does nothing.</summary>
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

/// <summary>Runs the actions of a dialog's buttons. The dialog then closes, except after a `NoClose` action. The back
/// key acts like Cancel, or like OK if there is no Cancel button.</summary>
public class PopupConfirmHandler : Component
{
    public SceneObject? OKBtn, CancelBtn;

    /// <summary>Whether the back key does nothing if the dialog has no action for it. Otherwise, it closes the
    /// dialog.</summary>
    public bool IgnoreDeviceBack;
    public Action? cancelAction, cancelNoCloseAction, okAction, okNoCloseAction;
    public Action? _okAction, _cancelAction;
    public Action? onBack;
    [State] public UIButtonHandler? buttonHandler;

    /// <summary>The dialog whose button action is currently running. It closes afterwards.</summary>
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

    // Runs an action and then closes the dialog, unless the action has reused it for the next question. Closes it even
    // if the action throws, or the player would be stuck.
    void RunAndClose(Action? action)
    {
        var (turn, outer) = (PopupTurn.Of(Object), Answered);
        Answered = Object;
        Guard.Run(() => action?.Invoke());
        Answered = outer;
        if (this.Alive() && turn == PopupTurn.Of(Object))
            PopupManager.close(Object);
    }

    // Sets what the back key does: the same as the cancel button or, without one, as the OK button. If the OK button is
    // hidden, the dialog must be answered in another way.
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

    /// <summary>Ignores the back key while this dialog is new. For dialogs that appear at any moment: the key was meant for
    /// something else then, and mustn't answer them.</summary>
    internal void IgnoreEarlyBack()
    {
        const float readingTime = 2;
        if (onBack is not { } answer)
            return;
        var from = Clock.RealTime + readingTime;
        onBack = () =>
        {
            if (Clock.RealTime >= from)
                answer();
        };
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

/// <summary>Makes the Enter key press the highlighted button of a dialog, unless the player is typing. Popups get this
/// component automatically. Dialogs that aren't popups, such as those on the title screen, have it in their
/// layouts.</summary>
public class EnterKeyAnswer : Component
{
    // Seconds for which a dialog must be in front before Enter works, because the key press may have been meant for
    // something else.
    const float ReadingTime = 0.5f;

    // In a talk, the player presses Enter again and again. He has noticed the question when he has paused for so many seconds.
    const float PauseInScene = 1.5f;

    float inFront;
    double pausesSince;

    protected override void OnEnabled() => inFront = 0;

    protected override void OnUpdate()
    {
        var front = PublisherPage.Front.OrNull() ?? PopupManager.AboveScene.OrNull()
            ?? PopupManager.list.Find(static popup => popup.Alive());
        if (front.Alive() && !ReferenceEquals(front, Object))
        {
            inFront = 0;
            return;
        }
        if (inFront == 0)
            pausesSince = Clock.RealTime;
        inFront += Clock.SeenDelta;
        if (!Input.WentDown(Key.Enter) || Screen.TextInput != null)
            return;
        var pause = Clock.RealTime - pausesSince;
        pausesSince = Clock.RealTime;
        var isReadingOn = pause < PauseInScene && NewQuestSceneManager.IsSceneShown && PopupManager.AboveScene.Alive();
        if (inFront <= ReadingTime || isReadingOn)
            return;
        var answers = AnswersOf(Object);
        if (answers.Count == 1 && Input.Take(Key.Enter))
            Pointers.TapOn(answers[0].Object);
    }

    /// <summary>Returns the highlighted buttons of a dialog. Leaves out those in the rows of a list, and covered ones, for
    /// example while a request is running.</summary>
    internal static List<Button> AnswersOf(SceneObject dialog) => dialog.GetComponentsBelow<Button>().FindAll(CanAnswer);

    static bool CanAnswer(Button button)
        => button.isEnabled && button.target is Sprite face && face.spriteName.StartsWith("ButtonGold", StringComparison.Ordinal)
            && !button.GetComponentAbove<GridMapper>().Alive() && Pointers.IsInReach(button.Object);
}

/// <summary>Counts how often its popup has been shown. A changed number means that the popup was reused for another
/// question.</summary>
sealed class PopupTurn : Component
{
    internal int Number;

    public static int Of(SceneObject? popup) => popup.OrNull()?.GetComponent<PopupTurn>().OrNull()?.Number ?? 0;
}

/// <summary>A dialog with text fields. The caller sets the actions and then calls `setActions`.</summary>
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

/// <summary>The content of a dialog that asks the player to confirm a price.</summary>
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

/// <summary>The revival popup. Its countdown is only shown if the player has turned on automatic revival.</summary>
public class RebirthPopupController : Component
{
    // Seconds until the player has noticed the popup.
    const float TimeToNotice = 0.8f;

    public TimerController? Timer;
    float seen;

    /// <summary>Whether the popup has only just appeared. Since it opens amid a fight, a click on it was then meant for an enemy,
    /// and must not pay for a revival.</summary>
    internal bool IsUnnoticed => Pointers.GuardsDoubleClicks && seen < TimeToNotice;

    protected override void OnUpdate() => seen += Clock.SeenDelta;

    protected override void OnEnabled()
    {
        seen = 0;
        if (!Timer.Alive())
            return;
        var isAutomatic = GameOptionController.GetOption(GameOptionController.REBIRTH_AUTO) == "ON";
        if (Timer.slider.Alive())
            Timer.slider.Object.SetActive(isAutomatic);
        if (isAutomatic)
            Timer.startTimer();
    }

    /// <summary>Removes the timer's callbacks, so that closing the dialog doesn't call them.</summary>
    protected override void OnDisabled()
    {
        if (Timer.Alive())
            Timer.ClearOnTimeEnd(all: true);
    }
}

/// <summary>Marks the popup for using items. Has no behaviour of its own.</summary>
[UnusedHere]
public class UseItemPopupController : Component;
