/*
 * Holds values in public fields of components that don't act on them, so a change matters only to
 * code that reads them.
 */
using System.Numerics;

namespace Larkfield;

[UnusedHere]
public class DataController : Component
{
    public string data = "";
}

[UnusedHere]
public class GridInitializer : Component
{
    public SceneObject? gridMapper;
    public Component? tabManager;
    public bool resetPanelOnly;
    public Vector3 panelPos;
    public Vector2 clipOffset;
    public string tabKey = "";
}

[UnusedHere]
public class SpotWallController : Component
{
    public int polygon, sizeX, sizeY;
}

[UnusedHere]
public class UpdateAnchorUtil : Component
{
    public bool IncludeChildren;
    /// <summary>
    /// The array and each element may be null, so check both before use.
    /// </summary>
    public Component?[]? targets;

    public void updateAnchors() { }
}
