namespace Larkfield;

// Components without behaviour: they only hold settings, or mark their object for other components.

[UnusedHere]
public class DataLoader : Component
{
    public void loadList() { }
}

/// <summary>Holds a group of lists and the event at which to reset them. No code reads these settings, so the component
/// has no effect.</summary>
[UnusedHere]
public class ListResetter : Component
{
    public enum ResetType { NONE, AWAKE, ENABLE, START, DISABLE }

    public ResetType reset_type;
    public ListController[]? list;
}

[UnusedHere]
public class PanelResetter : Component;

[UnusedHere]
public class UIGridReposition : Component
{
    public bool NOT_WORKING, DoOnEnable = true, DoOnDisable, DoOnAnchorUpdate;
    public UIGrid? Target;
}
