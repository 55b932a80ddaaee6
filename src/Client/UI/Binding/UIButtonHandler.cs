namespace Larkfield;

/// <summary>Lets code answer the taps on an object: add one and set `handler`. Held buttons tell of press and release.</summary>
public class UIButtonHandler : Control
{
    public enum Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick }

    public Action? handler;

    /// <summary>Hears of every touch, whatever it does: tutorials wait for the player to find a button.</summary>
    public Action? etc_handler;

    /// <summary>In place of `handler` in pressing mode: true when the button goes down, false when it is let go.</summary>
    public Action<bool>? handlerEx;
    public bool pressingMode;

    /// <summary>What calls `handler`: a click, a press or a release.</summary>
    public Trigger trigger;

    bool isHeld;

    /// <summary>While a touch runs a handler, and not code.</summary>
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

    /// <summary>What is held when the button goes away must hear of its release; there will be none from the pointer.</summary>
    protected override void OnDisabled()
    {
        if (isHeld)
            OnPress(false);
    }

    public void setEtcHandler(Action? h) => etc_handler = h;

    /// <summary>As if the button had been tapped, also when it can't be.</summary>
    public void InvokeHandler()
    {
        handler?.Invoke();
        etc_handler?.Invoke();
    }
}
