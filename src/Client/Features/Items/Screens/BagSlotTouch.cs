using System.Collections;

namespace Larkfield;

/// <summary>A slot of a bag that, during a bulk sale, tells a tap from a long press. A drag of its list is
/// neither.</summary>
public abstract class BagSlotTouch : Component
{
    public int ElapsedMilliseconds = 200;

    double pressedAt;
    bool IsDragged;
    Routine? waiting;

    /// <summary>The slot on show; null for an empty one, and for one whose item has gone.</summary>
    protected rk.InvenSlot? Slot => this.Bound<rk.InvenSlot>() is { USER_ITEM.ITEM_SEQ: not 0 } slot ? slot : null;

    protected static AutoFunctionParent? BulkSale => PopupManager.getAutoPopup().OrNull()?.GetComponent<AutoFunctionParent>();

    /// <summary>Whether this handles the slot's touches. If there is an EventTrigger, that does.</summary>
    protected bool HandlesTouches => !GetComponent<EventTrigger>().Alive();

    protected virtual bool TakesTouches => HandlesTouches && PopupManager.CheckAutoOpen();

    bool IsLong => (Clock.RealTime - pressedAt) * 1000 + 0.001 >= ElapsedMilliseconds;

    /// <summary>Handles a tap during a bulk sale.</summary>
    public abstract void selectItem();

    /// <summary>Shows the item's details.</summary>
    public abstract void OpenPopup();

    public void OnDrag() => IsDragged = true;

    public void OnPress(bool isPressed)
    {
        waiting?.Stop();
        if (!TakesTouches)
            return;
        if (isPressed)
        {
            (pressedAt, IsDragged) = (Clock.RealTime, false);
            waiting = StartRoutine(OpenPopupRoutin());
        }
        else if (!IsDragged && !IsLong)
            selectItem();
    }

    IEnumerator OpenPopupRoutin()
    {
        while (!IsLong)
            yield return null;
        if (!IsDragged)
            OpenPopup();
    }
}
