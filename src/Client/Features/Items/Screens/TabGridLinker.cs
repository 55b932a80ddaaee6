namespace Larkfield;

/// <summary>Assigns a grid to a tab of the bag.</summary>
[LayoutData]
public class TabGridLinker
{
    public string TabName = "";
    public GridMapper? GridMapper;
}

[UnusedHere]
public class TabGridLinker2 : TabGridLinker
{
    public bool IsCollection;
}
