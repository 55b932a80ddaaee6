namespace Larkfield;

/// <summary>Shows one object while all of its lists are empty, and another one otherwise. A list with only hidden slots
/// counts as empty.</summary>
public class EmptyLayerController : Component
{
    /// <summary>The grids and tables that must all be empty for `EmptyLayer` to appear.</summary>
    public WidgetContainer?[]? Container;
    public SceneObject? EmptyLayer, NeedDisplayLayer;

    protected override void OnCreated() => Show(false, false);

    protected override void OnEnabled()
    {
        Listen(true);
        check();
    }

    protected override void OnDisabled() => Listen(false);

    void Listen(bool on)
    {
        foreach (var container in Container ?? [])
            if (container is UIGrid grid && grid.Alive())
                grid.onReposition = on ? grid.onReposition + check : grid.onReposition - check;
            else if (container is Table table && table.Alive())
                table.onReposition = on ? table.onReposition + check : table.onReposition - check;
    }

    /// <summary>Shows `EmptyLayer` if all lists are empty, otherwise `NeedDisplayLayer`. Called after each layout of
    /// the lists.</summary>
    public void check()
    {
        if (!Object.ActiveInHierarchy)
            return;
        var isFilled = Array.Exists(Container ?? [], c => c.Alive() && c.Object.Children.Any(slot => slot.ActiveSelf));
        Show(!isFilled, isFilled);
    }

    void Show(bool empty, bool filled)
    {
        if (EmptyLayer.Alive())
            EmptyLayer.SetActive(empty);
        if (NeedDisplayLayer.Alive())
            NeedDisplayLayer.SetActive(filled);
    }
}

/// <summary>The objects to show (`onLayer`) and to hide (`offLayer`) when `setConditon` is called with this condition's
/// name.</summary>
[LayoutData]
public class CONDITION
{
    public string condition = "";
    public SceneObject?[]? onLayer, offLayer;
}

/// <summary>Shows and hides the objects that `ConditionLayer` lists for the condition passed to
/// `setConditon`.</summary>
public class EmptyLayerDataController : Component
{
    public CONDITION[]? ConditionLayer;
    [State] public string condition = "";

    protected override void OnEnabled() => condition = "";
    protected override void OnDisabled() => resetConditionLayers();

    public void setConditon(string _co)
    {
        condition = _co;
        check();
    }

    public void check()
    {
        foreach (var row in ConditionLayer ?? [])
            if (row.condition == condition)
            {
                row.onLayer.Show(true);
                row.offLayer.Show(false);
            }
    }

    void resetConditionLayers()
    {
        foreach (var row in ConditionLayer ?? [])
        {
            row.onLayer.Show(false);
            row.offLayer.Show(false);
        }
    }
}
