namespace Larkfield.Engine;

/// <summary>Switches between on and off. Only one toggle of a group is on at a time, including hidden ones. A group is
/// limited to the nearest panel, so the tabs of a popup don't affect those of the screen behind it, even if both use
/// the same group number.</summary>
public sealed class Toggle : Control
{
    static readonly List<Toggle> all = [];

    /// <summary>Shown while the toggle is on, as is `activeObject`.</summary>
    public Widget? checkmark;
    public SceneObject? activeObject;

    /// <summary>The number of the toggle's group, in which only one toggle can be on. 0 means no group.</summary>
    public int group;

    /// <summary>Whether a click on the active toggle of a group switches it off.</summary>
    public bool canBeNone;
    public EventList onChange = new();

    [Kept] bool isOn;

    /// <summary>The toggle whose `onChange` event is being raised.</summary>
    public static Toggle? Current { get; private set; }

    public bool value
    {
        get => isOn;
        set => Set(value);
    }

    public void Set(bool on, bool notify = true)
    {
        if (isOn == on)
            return;
        isOn = on;
        Show();
        if (on && group != 0)
            SwitchOthersOff(notify);
        if (!notify || onChange.IsEmpty)
            return;
        var before = Current;
        Current = this;
        onChange.Run();
        Current = before;
    }

    void SwitchOthersOff(bool notify)
    {
        var scope = Scope;
        foreach (var other in scope.GetComponentsBelow<Toggle>(includeInactive: true))
            if (other.Alive() && other.group == group && !ReferenceEquals(other, this) && ReferenceEquals(other.Scope, scope))
                other.Set(false, notify);
    }

    SceneObject Scope => GetComponentAbove<Panel>() is { } panel ? panel.Object : Object.Root;

    /// <summary>Returns the visible toggle of a group that is on. If there are several, returns the one that was shown
    /// last.</summary>
    public static Toggle? GetActive(int group) => all.FindLast(t => t.group == group && t.isOn);

    void Show()
    {
        if (checkmark.Alive())
            checkmark.alpha = isOn ? 1 : 0;
        if (activeObject.Alive())
            activeObject.SetActive(isOn);
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        Show();
    }

    protected override void OnDisabled() => all.Remove(this);

    void OnClick()
    {
        if (IsActiveAndEnabled && (!isOn || group == 0 || canBeNone))
            value = !isOn;
    }
}
