namespace Larkfield;

/// How one gets from stage to stage: portals, and the places they lead to.
public partial class MapPathConfig
{
    public MWFPortal[] Portals = [];
    public DropPos[] Drops = [];
}

/// A portal NPC. DropIndex counts in MapPathConfig.Drops; WarpLength is what using it adds to a path, in millimetres.
public partial class MWFPortal
{
    public int StageIndex, NPCIndex;
    public vq.GPoint Pos;
    public int DropIndex, WarpLength;
}

/// Where a portal leads to, and the portals to be reached from there on foot.
public partial class DropPos
{
    public int StageIndex;
    public Neighbor[] Neighbor = [];
    public vq.GPoint Pos;
}

/// A way on foot to a portal, in millimetres. PortalIndex counts in MapPathConfig.Portals.
public partial class Neighbor
{
    public int PortalIndex, Distance;
}
