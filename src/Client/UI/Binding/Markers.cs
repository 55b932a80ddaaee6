namespace Larkfield;

// Components that only carry settings, or mark their object for others.

public class DataLoader : Component
{
    public void loadList() { }
}

/// <summary>Lists that belong together, and when they would begin anew.</summary>
public class ListResetter : Component
{
    public enum ResetType { NONE, AWAKE, ENABLE, START, DISABLE }

    public ResetType reset_type;
    public ListController[]? list;
}

public class PanelResetter : Component;

public class UIGridReposition : Component
{
    public bool NOT_WORKING, DoOnEnable = true, DoOnDisable, DoOnAnchorUpdate;
    public UIGrid? Target;
}
