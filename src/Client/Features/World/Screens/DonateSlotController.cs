using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>A slot of the gift panel. A tap raises `onClick`, a long press opens the item's information, and a drag
/// does neither.</summary>
public class DonateSlotController : Control
{
    /// <summary>The minimum duration of a long press, in milliseconds.</summary>
    public int ElapsedMilliseconds = 200;
    public EventList onClick = new();
    [State] public bool IsDragged;

    Routine? watch;

    DonateItemController? ctrl => GetComponentAbove<DonateItemController>();

    public void SelectInven() => ctrl.OrNull()?.Selected(Object);
    public void CancelSelect() => ctrl.OrNull()?.Release(Object);

    public void OnPress(bool isPressed)
    {
        var isTap = !isPressed && !IsDragged && watch is { IsRunning: true };
        watch?.Stop();
        IsDragged = false;
        if (isPressed)
            watch = StartRoutine(WatchPress());
        else if (isTap)
            onClick.Run();
    }

    public void OnDrag(Vector2 pixels) => IsDragged = true;

    IEnumerator WatchPress()
    {
        for (var end = Clock.RealTime + ElapsedMilliseconds / 1000.0; Clock.RealTime < end;)
            yield return null;
        if (!IsDragged)
            OpenPopup();
    }

    public void OpenPopup()
    {
        if (this.Bound<rk.InvenSlot>() is not { USER_ITEM: { ITEM: { } item } owned } slot)
            return;
        owned.RELATED_INV_SLOT = slot;
        PopupManager.showInfoPopup(item.ITEM_CATEGORY2).OrNull()?.GetComponentBelow<DataMapper>(true).OrNull()?.setData(owned);
    }
}
