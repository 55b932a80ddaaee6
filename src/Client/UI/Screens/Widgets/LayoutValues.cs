using System.Numerics;

namespace Larkfield;

public class DataController : Component
{
    public string data = "";
}

public class GridInitializer : Component
{
    public SceneObject? gridMapper;
    public Component? tabManager;
    public bool resetPanelOnly;
    public Vector3 panelPos;
    public Vector2 clipOffset;
    public string tabKey = "";
}

public class SpotWallController : Component
{
    public int polygon, sizeX, sizeY;
}

public class UpdateAnchorUtil : Component
{
    public bool IncludeChildren;
    public Component?[]? targets;

    public void updateAnchors() { }
}
