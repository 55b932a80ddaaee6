namespace Larkfield;

/// <summary>Base class for choosing a count from 1 to a maximum with buttons, a slider or text input.</summary>
public abstract class CountChooser : Component
{
    public Slider? slider;
    public InputField? input;

    protected int maxCnt = 1;

    // True while code sets the slider. Its change event is then ignored, because rounding could lower the count by one.
    bool doingSumbit;

    public int Count { get; private set; } = 1;

    /// <summary>The messages for a player who tries to choose more than the maximum count, or less than 1.</summary>
    protected abstract (string AtMost, string AtLeast) LimitTexts { get; }

    protected abstract void ShowCount();

    protected void SetCount(int count)
    {
        Count = Math.Clamp(count, 1, Math.Max(1, maxCnt));
        input.OrNull()?.value = $"{Count}";
        doingSumbit = true;
        slider.OrNull()?.value = Count >= 2 ? (float)Count / maxCnt : 0;
        doingSumbit = false;
        ShowCount();
    }

    protected void Step(int by)
    {
        if (Count + by > maxCnt || Count + by < 1)
            PopupManager.ToastAlert(L.T(by > 0 ? LimitTexts.AtMost : LimitTexts.AtLeast));
        else
            SetCount(Count + by);
    }

    protected void FollowSlider()
    {
        if (doingSumbit || !slider.Alive())
            return;
        Count = (int)(maxCnt * slider.value);
        if (Count < 1)
        {
            SetCount(1);   // Also moves the slider's knob to the left end.
            return;
        }
        input.OrNull()?.value = $"{Count}";
        ShowCount();
    }

    /// <summary>Updates the count after each key press, so that OK always uses the number shown. An empty field counts
    /// as 1 but stays empty, so that the player can type.</summary>
    public void OnTyped()
    {
        if (input.OrNull()?.value is { Length: > 0 })
            OnSubmit();
        else
        {
            SetCount(1);
            input.OrNull()?.value = "";
        }
    }

    /// <summary>Applies the typed count. Text that isn't a number counts as 1.</summary>
    public void OnSubmit() => SetCount(TypedNumber.Parse(input.OrNull()?.value) ?? 1);
}
