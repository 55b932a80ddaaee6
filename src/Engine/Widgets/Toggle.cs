namespace Larkfield.Engine;

/// <summary>Switches between on and off. Of those in one group, one is on at a time, shown or not. A group ends at the
/// nearest panel: the tabs of a popup leave those of the screen behind it alone, though both use the same
/// piece.</summary>
public sealed class Toggle : Control
{
    static readonly List<Toggle> all = [];

    /// <summary>Visible while it is on.</summary>
    public Widget? checkmark;
    public SceneObject? activeObject;

    /// <summary>Toggles of one group exclude each other; 0: no group.</summary>
    public int group;

    /// <summary>Whether touching the one that is on switches it off.</summary>
    public bool canBeNone;
    public EventList onChange = new();

    [Kept] bool isOn;

    /// <summary>The toggle whose events are running.</summary>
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

    /// <summary>The one that is on in a group; of several on show, the one shown last.</summary>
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
