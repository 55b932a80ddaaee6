namespace Larkfield;

/// <summary>Lets code handle taps on an object: add this component and set `handler`. In pressing mode, it reports
/// press and release instead.</summary>
public class UIButtonHandler : Control
{
    public enum Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick }

    public Action? handler;

    /// <summary>Called after `handler` at each tap. Tutorials use it to wait until the player taps a button.</summary>
    public Action? etc_handler;

    /// <summary>Called instead of `handler` if `pressingMode` is on: with true on press, with false on
    /// release.</summary>
    public Action<bool>? handlerEx;
    public bool pressingMode;

    /// <summary>The event that calls `handler`: a click, a press or a release.</summary>
    public Trigger trigger;

    bool isHeld;

    /// <summary>Whether `handler` is being called because the player tapped the object, and not because other code
    /// called it.</summary>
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

    /// <summary>Reports the release if the button is hidden while it is held, because no pointer event will
    /// follow.</summary>
    protected override void OnDisabled()
    {
        if (isHeld)
            OnPress(false);
    }

    public void setEtcHandler(Action? h) => etc_handler = h;

    /// <summary>Calls the handlers as a tap would, even if the button is disabled.</summary>
    public void InvokeHandler()
    {
        handler?.Invoke();
        etc_handler?.Invoke();
    }
}
