namespace Larkfield;

/// <summary>Names the grid that shows a tab of a bag.</summary>
[LayoutData]
public class TabGridLinker
{
    public string TabName = "";
    public GridMapper? GridMapper;
}

public class TabGridLinker2 : TabGridLinker
{
    public bool IsCollection;
}
