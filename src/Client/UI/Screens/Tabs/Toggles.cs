using System.Numerics;

namespace Larkfield;

// A checkbox that shows different objects when checked and unchecked. Tabs also use it for their selected state.

public class VLCheckBox : Component
{
    public bool Checked;

    /// <summary>The objects shown while checked, and those shown while unchecked.</summary>
    public SceneObject?[]? OnStatus, OffStatus;

    protected override void OnStarted() => setChecked(Checked);

    public void setChecked(bool flag)
    {
        Checked = flag;
        OnStatus.Show(flag);
        OffStatus.Show(!flag);
    }
}

/// <summary>Switches the toggle on this object off when another screen opens.</summary>
public class ToggleOffWhenHidden : Component
{
    protected override void OnDisabled() => GetComponent<Toggle>().OrNull()?.Set(false);
}

/// <summary>A component with named on/off states, such as "IN_PARTY". It raises an event when one of them
/// changes.</summary>
public interface IToggleChecker
{
    event EventManager.VoidDelegate? onToggleValueChanged;
    bool getToggleValue(string type);
    void checkToggleValue();
}

/// <summary>Shows the objects in `OnStatus` while a flag of an `IToggleChecker` is on, and those in `OffStatus` while
/// it is off.</summary>
public class CheckToggleController : Component
{
    /// <summary>The object with the `IToggleChecker`. If null, this object is used.</summary>
    public SceneObject? checkObj;

    /// <summary>The name of the flag. The `IToggleChecker` tells whether this flag is on.</summary>
    public string type = "";
    public SceneObject?[]? OnStatus, OffStatus;
    IToggleChecker? tc;

    protected override void OnEnabled()
    {
        if (!tc.Alive())
            tc = (checkObj.OrNull() ?? Object).GetComponent<IToggleChecker>();
        if (!tc.Alive())
            return;
        updateToggleStatus();
        tc.onToggleValueChanged += updateToggleStatus;
    }

    protected override void OnDisabled()
    {
        if (tc.Alive())
            tc.onToggleValueChanged -= updateToggleStatus;
    }

    public void updateToggleStatus()
    {
        if (tc.Alive())
            setToggleStatus(tc.getToggleValue(type));
    }

    public virtual void setToggleStatus(bool flag)
    {
        OnStatus.Show(flag);
        OffStatus.Show(!flag);
    }
}

/// <summary>Like its base class, but dims the objects instead of hiding them.</summary>
public class CheckToggleAlphaController : CheckToggleController
{
    public float on_alpha = 1, off_alpha = 0.6f;

    public override void setToggleStatus(bool flag)
    {
        Fade(OnStatus, flag ? on_alpha : off_alpha);
        Fade(OffStatus, flag ? off_alpha : on_alpha);
    }

    static void Fade(SceneObject?[]? objects, float alpha)
    {
        foreach (var o in objects ?? [])
            if (o.Alive() && o.GetComponent<Widget>() is { } widget)
                widget.alpha = alpha;
    }
}

/// <summary>Shows `Target` while the bar on this object is at `Value` or below.</summary>
[UnusedHere]
public class ToggleBySliderValue : Component
{
    public SceneObject? Target;
    public float Value;
    ProgressBar? c;

    protected override void OnCreated()
    {
        c = Object.GetComponent<ProgressBar>();
        if (c.Alive())
            c.onChange.Add(onChangeValue);
    }

    public void onChangeValue()
    {
        if (Target.Alive())
            Target.SetActive(c!.value <= Value);
    }
}

/// <summary>Switches the panel on its object between two sizes: centre, width and height.</summary>
public class TooglePanelClipSize : Component
{
    public Vector4 clipRange_A, clipRange_B;

    public void ChangePanelSizeA() => Change(clipRange_A);
    public void ChangePanelSizeB() => Change(clipRange_B);

    void Change(Vector4 range)
    {
        if (Object.GetComponent<Panel>() is { } panel)
            panel.baseClipRegion = range;
    }
}

static class Status
{
    /// <summary>Shows or hides all objects in the list. Skips null and destroyed ones.</summary>
    public static void Show(this SceneObject?[]? objects, bool on)
    {
        foreach (var o in objects ?? [])
            if (o.Alive())
                o.SetActive(on);
    }
}
