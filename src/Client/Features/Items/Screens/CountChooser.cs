namespace Larkfield;

/// <summary>A count from 1 to a maximum, chosen by buttons, a slider or typing.</summary>
public abstract class CountChooser : Component
{
    public Slider? slider;
    public InputField? input;

    protected int maxCnt = 1;

    // Whether code is setting the slider: reading the count back from it could round it down by one.
    bool doingSumbit;

    public int Count { get; private set; } = 1;

    /// <summary>The messages at the upper and lower limit.</summary>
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
            SetCount(1);   // also moves the knob to its left end
            return;
        }
        input.OrNull()?.value = $"{Count}";
        ShowCount();
    }

    /// <summary>Takes over the count with each key, so that OK does what is on show. An emptied field stays empty until
    /// it is left.</summary>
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

    /// <summary>Takes over a typed count; text that is no number counts as 1.</summary>
    public void OnSubmit() => SetCount(TypedNumber.Parse(input.OrNull()?.value) ?? 1);
}
