namespace Larkfield;

/// <summary>Lets code handle taps on an object: add one and set `handler`. In pressing mode it reports press and
/// release.</summary>
public class UIButtonHandler : Control
{
    public enum Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick }

    public Action? handler;

    /// <summary>Called at every touch, beside the handler itself: tutorials wait for the player to find a
    /// button.</summary>
    public Action? etc_handler;

    /// <summary>Called instead of `handler` in pressing mode: with true at the press, with false at the
    /// release.</summary>
    public Action<bool>? handlerEx;
    public bool pressingMode;

    /// <summary>The event that calls `handler`: a click, a press or a release.</summary>
    public Trigger trigger;

    bool isHeld;

    /// <summary>Whether the running handler was called by a touch and not by code.</summary>
    internal static bool IsTouched { get; private set; }

    public void OnClick()
    {
        if (!Enabled || trigger != Trigger.OnClick)
            return;
        IsTouched = true;
        try
        {
            InvokeHandler();
        }
        finally
        {
            IsTouched = false;
        }
    }

    public void OnPress(bool isPressed)
    {
        isHeld = isPressed;
        if (pressingMode)
        {
            if (Enabled || !isPressed)
                handlerEx?.Invoke(isPressed);
        }
        else if (Enabled && trigger == (isPressed ? Trigger.OnPress : Trigger.OnRelease))
        {
            handler?.Invoke();
        }
        etc_handler?.Invoke();
    }

    public void OnDragOut()
    {
        if (pressingMode && isHeld)
            OnPress(false);
    }

    /// <summary>Sends the release when a held button is hidden, because the pointer won't.</summary>
    protected override void OnDisabled()
    {
        if (isHeld)
            OnPress(false);
    }

    public void setEtcHandler(Action? h) => etc_handler = h;

    /// <summary>Runs the handler as a tap does, also while the button is disabled.</summary>
    public void InvokeHandler()
    {
        handler?.Invoke();
        etc_handler?.Invoke();
    }
}
