namespace Larkfield;

/// <summary>Animates the progress bar on its object from an old to a new value. 1 is a full bar, and values can be
/// larger: from 0.2 to 2.5 the bar fills twice and stops in the middle, as when a hero gains several levels. A label
/// can count the full bars. A touch or the back key skips the animation.</summary>
public class VLSliderAnimation : Component
{
    /// <summary>How many seconds the bar takes for the last part of its movement, such as the progress within a hero's
    /// new level. It passes whole levels faster.</summary>
    public float duration = 0.8f;

    /// <summary>The delay before the first animation, in seconds.</summary>
    public float delay = 0.1f;
    public Label? label;

    /// <summary>An effect that is shown each time the bar is full.</summary>
    public SceneObject? effect;

    /// <summary>An object that is active while the bar moves. A tap on it skips the animation.</summary>
    public SceneObject? EndAnimCollider;

    /// <summary>About how many frames the bar takes to pass several levels. After that, it moves to its final value in
    /// `duration` seconds.</summary>
    public float cycle_dur = 50;

    /// <summary>Whether the bar fills up anew for each level gained. Otherwise, it stays full until the last
    /// one.</summary>
    public bool recursive;

    /// <summary>The limits for the number on the label. A `maximum` of 0 means no upper limit.</summary>
    public int minimum, maximum;

    /// <summary>The format of the label's text; "{0}" is replaced by the number.</summary>
    public string FF = "{0}";
    ProgressBar? slider;
    float mStep, changeValue, value, _time;
    double endTime;
    bool setEndTime;
    int iValue, baseValue, curTempDpBase;
    Action? end_cb;

    public void Set(float ov, float cv)
    {
        var step = (cv - ov) / cycle_dur;
        mStep = MathF.Round(step * 100) / 100;
        if (mStep == 0 && step != 0)
            mStep = MathF.CopySign(0.01f, step);
        (value, changeValue, setEndTime) = (ov, cv, false);
        if (effect.Alive())
            effect.SetActive(false);
        Enabled = true;
        if (EndAnimCollider.Alive())
            WaitForSkip(EndAnimCollider);
    }

    void WaitForSkip(SceneObject cover)
    {
        cover.GetOrAddComponent<UIButtonHandler>().handler = Skip;
        var back = cover.GetOrAddComponent<DeviceBackController>();
        back.be_first_than_popup = true;
        back.d_back.back_type = BACK_TYPE.STATIC_POPUP;
        back.d_back.event_cb.Set(Skip);
        cover.SetActive(true);
    }

    void Skip()
    {
        if (MainDataManager.getUserInfoDataManager() is not { IS_TUTORIAL_PLAYING: true })
            EndAnimation();
    }

    /// <summary>Ends the animation in the next frame.</summary>
    public void EndAnimation() => (setEndTime, endTime) = (true, Clock.GameTime);

    /// <summary>Sets a callback that is called once, at the end of the animation.</summary>
    public void onEndOfAnimation(Action cb) => end_cb = cb;

    public void SetFF(string? s)
    {
        if (!string.IsNullOrEmpty(s))
            FF = s;
    }

    /// <summary>Sets the number from which the label starts counting.</summary>
    public void SetDpBase(int v)
    {
        baseValue = v;
        Write(v);
    }

    /// <summary>Makes the label continue counting from the number that it currently shows.</summary>
    public void SetDpBase_Current() => SetDpBase(curTempDpBase);

    void Write(int number)
    {
        curTempDpBase = number;
        if (label.Alive())
            label.text = string.Format(System.Globalization.CultureInfo.InvariantCulture, FF, ValueText.Write(number));
    }

    protected override void OnUpdate()
    {
        if (delay > _time)
        {
            _time += Clock.GameDelta;
            return;
        }
        if (!slider.Alive() && !(slider = Object.GetComponent<ProgressBar>()).Alive())
        {
            Enabled = false;
            return;
        }
        RefreshLabel();
        if (value == changeValue)
            End();
        else if (setEndTime && Clock.GameTime > endTime)
            Arrive();
        else if (MathF.Floor(value) == MathF.Floor(changeValue))
            Ease();
        else
            StepCycle();
    }

    void Arrive()
    {
        if (!recursive && changeValue == 1)
            slider!.value = 1;
        else
            slider!.value = Part(value = changeValue);
        FlashWhenFull();
        End();
    }

    // Returns how full the bar is for this value. Only the fraction counts: 2.5 shows a half-full bar.
    static float Part(float v) => v - MathF.Truncate(v) is var part && part < 0 ? part + 1 : part;

    void StepCycle()
    {
        value = mStep > 0 ? Math.Min(value + mStep, changeValue) : Math.Max(value + mStep, changeValue);
        slider!.value = recursive ? Part(value) : value < 0 ? value + 1 : value;
        FlashWhenFull();
    }

    // Moves the bar to its final value in `duration` seconds. If the bar must first fill up and start again, as when a
    // hero gains a level, `StepCycle` does that before.
    void Ease()
    {
        if (!setEndTime)
            (setEndTime, endTime) = (true, Clock.GameTime + duration);
        var t = Math.Clamp((float)(1 - (endTime - Clock.GameTime) / duration), 0, 1);
        if (mStep > 0 && changeValue < value)
        {
            var shown = float.Lerp(value, 100, t);
            if (shown > 1)
                shown = value = 0;
            slider!.value = shown;
        }
        else if (mStep > 0)
        {
            var shown = float.Lerp(value, changeValue, t);
            slider!.value = shown > 1 ? Part(shown) : shown;
        }
        else
        {
            var part = changeValue - MathF.Truncate(changeValue);
            slider!.value = part >= 0 ? float.Lerp(value, part, t) : float.Lerp(1, part + 1, t);
        }
    }

    void FlashWhenFull()
    {
        if (mStep <= 0 || slider!.value < 0.99f || !effect.Alive())
            return;
        Log.Info("show effect!");
        effect.SetActive(false);
        effect.SetActive(true);
    }

    void RefreshLabel()
    {
        var whole = (int)MathF.Floor(value);
        if (!label.Alive() || whole == iValue)
            return;
        iValue = whole;
        var number = Math.Max(whole + baseValue, minimum);
        Write(maximum > 0 ? Math.Min(number, maximum) : number);
    }

    void End()
    {
        RefreshLabel();
        if (EndAnimCollider.Alive())
            EndAnimCollider.SetActive(false);
        Enabled = false;
        var done = end_cb;
        end_cb = null;
        done?.Invoke();
    }
}
