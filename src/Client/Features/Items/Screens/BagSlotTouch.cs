using System.Collections;

namespace Larkfield;

/// <summary>A bag slot that distinguishes taps from long presses during a bulk sale. Dragging the list counts as
/// neither.</summary>
public abstract class BagSlotTouch : Component
{
    public int ElapsedMilliseconds = 200;

    double pressedAt;
    bool IsDragged;
    Routine? waiting;

    /// <summary>The displayed slot; null if it is empty or its item no longer exists.</summary>
    protected rk.InvenSlot? Slot => this.Bound<rk.InvenSlot>() is { USER_ITEM.ITEM_SEQ: not 0 } slot ? slot : null;

    protected static AutoFunctionParent? BulkSale => PopupManager.getAutoPopup().OrNull()?.GetComponent<AutoFunctionParent>();

    /// <summary>Whether this component handles touches itself. If the object has an `EventTrigger`, that handles them
    /// instead.</summary>
    protected bool HandlesTouches => !GetComponent<EventTrigger>().Alive();

    protected virtual bool TakesTouches => HandlesTouches && PopupManager.CheckAutoOpen();

    bool IsLong => (Clock.RealTime - pressedAt) * 1000 + 0.001 >= ElapsedMilliseconds;

    /// <summary>Called when the slot is tapped. `OpenPopup` is called instead if it is held down.</summary>
    public abstract void selectItem();

    /// <summary>Shows the item's details.</summary>
    public abstract void OpenPopup();

    public void OnDrag() => IsDragged = true;

    public void OnPress(bool isPressed)
    {
        // Not the time: in slow frames, a quick tap may take longer than a long press should.
        var isTap = !isPressed && !IsDragged && waiting is { IsRunning: true };
        waiting?.Stop();
        if (!TakesTouches)
            return;
        if (isPressed)
        {
            (pressedAt, IsDragged) = (Clock.RealTime, false);
            waiting = StartRoutine(OpenPopupRoutin());
        }
        else if (isTap)
        {
            selectItem();
        }
    }

    IEnumerator OpenPopupRoutin()
    {
        while (!IsLong)
            yield return null;
        if (!IsDragged)
            OpenPopup();
    }
}
