namespace Larkfield;

/// <summary>The connections between stages: portals and their destinations.</summary>
public class MapPathConfig
{
    public MWFPortal[] Portals = [];
    public DropPos[] Drops = [];
}

/// <summary>A portal. `DropIndex` is the index of its destination in `MapPathConfig.Drops`, and `WarpLength` what it
/// adds to the length of a route, in millimetres.</summary>
public class MWFPortal
{
    public int StageIndex, NPCIndex;
    public vq.GPoint Pos;
    public int DropIndex, WarpLength;
}

/// <summary>The place to which a portal leads, and the portals that can be reached from there on foot.</summary>
public class DropPos
{
    public int StageIndex;
    public Neighbor[] Neighbor = [];
    public vq.GPoint Pos;
}

/// <summary>A portal that the hero can reach on foot after he has arrived at a `DropPos`. `PortalIndex` is an index
/// into `MapPathConfig.Portals`. `Distance` is the length of the path in millimetres.</summary>
public class Neighbor
{
    public int PortalIndex, Distance;
}
