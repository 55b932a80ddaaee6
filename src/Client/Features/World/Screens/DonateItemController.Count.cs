namespace Larkfield;

// The popup that asks how many items of a stack the player wants to give to an NPC.
public partial class DonateItemController
{
    public SceneObject? StackPopup;
    public Slider? Slider;
    public InputField? input;
    public int MinStackCnt = 1, MaxStackCnt = 999;

    // The bag slot of the item that the player wants to give to an NPC, and a copy of this slot, in which the popup
    // stores the chosen count.
    rk.InvenSlot? ori_sc_inven_slot, sc_inven_slot;

    int Count => sc_inven_slot?.DONATE_CNT ?? 0;

    void ShowStackCountPopup(rk.InvenSlot slot)
    {
        ori_sc_inven_slot = slot;
        sc_inven_slot = slot.copyInvenSlot();
        if (getMaxValue() == 0)
            return;
        StackPopup.OrNull()?.SetActive(true);
        StackPopup.Bind(sc_inven_slot);
        SetCount(MinStackCnt);
    }

    // The maximum number of items that the player can give to the NPC: no more than needed to reach the last affinity
    // rank.
    int getMaxValue()
    {
        if (sc_inven_slot is not { ITEM.NPC_PT_WITHFAVER: > 0 and var points } slot || getUpdatedUserNpc() is not { } preview)
            return 0;
        return Math.Min((preview.LeftExp() - 1) / points + 1, Math.Min(MaxStackCnt, slot.ITEM_CNT));
    }

    void SetCount(int count)
    {
        ShowCount(count);
        // Don't notify the slider's handler. It would calculate the count from the slider again, and round it down.
        Slider.OrNull()?.Set(Count >= 2 && getMaxValue() is > 0 and var most ? (float)Count / most : 0, notify: false);
    }

    void ShowCount(int count)
    {
        if (sc_inven_slot == null)
            return;
        sc_inven_slot.DONATE_CNT = Math.Max(MinStackCnt, Math.Min(count, getMaxValue()));
        sc_inven_slot.DoMapperUpdate();
        input.OrNull()?.value = $"{Count}";
    }

    public void MaxCount() => SetCount(int.MaxValue);
    public void MinCount() => SetCount(MinStackCnt);

    public void AddCount()
    {
        if (Count >= sc_inven_slot?.ITEM_CNT)
            Toast("최대 개수입니다.");
        else if (Count >= getMaxValue())
            Toast("예상 친밀 단계가 최대입니다.");
        else
            SetCount(Count + 1);
    }

    public void SubCount()
    {
        if (Count > MinStackCnt)
            SetCount(Count - 1);
        else
            Toast("최소 1개 이상 선택해야 합니다.");
    }

    /// <summary>Applies the typed count. Ignores text that isn't a number.</summary>
    public void OnSubmit(InputField input) => SetCount(input.value == "" ? MinStackCnt : TypedNumber.Parse(input.value) ?? Count);

    public void setCountBySliderValue(Slider slider)
    {
        var count = (int)(getMaxValue() * slider.value);
        if (count < MinStackCnt)
            SetCount(MinStackCnt);
        else
            ShowCount(count);
    }

    public void Confirm()
    {
        var (slot, count) = (ori_sc_inven_slot, Count);
        Cancel();
        if (slot == null)
            return;
        slot.DONATE_CNT = count;
        _Selected(slot);
    }

    public void Cancel()
    {
        StackPopup.OrNull()?.SetActive(false);
        ori_sc_inven_slot = sc_inven_slot = null;
    }
}
