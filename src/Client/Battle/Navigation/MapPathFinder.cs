using System.Numerics;
using vq;

namespace Larkfield;

/// <summary>One portal hop of a route between stages. `length` is the total length from the start of the route to the
/// end of this hop, in millimetres.</summary>
public record struct WayResult(int dropStageIndex, int stageIndex, int npcIndex, GPoint pos, Vector3 dropPos, int length);

/// <summary>A portal that the search has reached. `length` is the distance from the start, in millimetres.</summary>
public sealed record WayPoint(WayPoint? from, int length, int portalIndex, int dropIndex) : IComparable<WayPoint>
{
    public int CompareTo(WayPoint? other) => other == null ? 1 : length.CompareTo(other.length);

    /// <summary>Returns the portals to use on the way from the start to this node.</summary>
    public List<WayResult> Result(MapPathConfig mapInfo)
    {
        var hops = from?.Result(mapInfo) ?? [];
        var (portal, drop) = (mapInfo.Portals[portalIndex], mapInfo.Drops[dropIndex]);
        hops.Add(new(drop.StageIndex, portal.StageIndex, portal.NPCIndex, portal.Pos, drop.Pos.toVector3, length));
        return hops;
    }
}

/// <summary>Finds the shortest sequence of portals to another stage. Not reentrant, so the `check` callback must not
/// start another search.</summary>
public sealed class MapPathFinder
{
    // The distance to assume between the start and a portal if the start position is unknown, in millimetres.
    const int UnknownDistance = 10000;

    readonly MapPathConfig mapInfo;
    readonly VLHeap<WayPoint> openSet = new();
    readonly HashSet<int> closeSet = [];
    Dictionary<int, int[]> stageToPortalIndexes = [];

    public MapPathFinder(MapPathConfig mapInfo)
    {
        this.mapInfo = mapInfo;
        Init();
    }

    public void Init() => stageToPortalIndexes = Enumerable.Range(0, mapInfo.Portals.Length)
        .GroupBy(i => mapInfo.Portals[i].StageIndex).ToDictionary(stage => stage.Key, stage => stage.ToArray());

    public int FindLength(GPoint point, GPoint target) => 0;

    /// <summary>Finds the route from a point in the current stage to another stage, or returns null if there is none.
    /// `check` receives a stage and a portal NPC, and returns whether the portal can be used.</summary>
    public List<WayResult>? FindWayToStage(int currentStageIndex, GPoint point, int targetStageIndex, Func<int, int, bool>? check)
    {
        openSet.Clear();
        closeSet.Clear();
        foreach (var portal in stageToPortalIndexes.GetValueOrDefault(currentStageIndex, []))
        {
            var metres = Vector3.Distance(point.toVector3, mapInfo.Portals[portal].Pos.toVector3);
            Consider(null, portal, float.IsNaN(metres) ? UnknownDistance : (int)(metres * GPoint.RATIO));
        }
        while (!openSet.isEmpty)
        {
            var node = openSet.Pop();
            var drop = mapInfo.Drops[node.dropIndex];
            if (drop.StageIndex == targetStageIndex)
            {
                var hops = node.Result(mapInfo);
                return hops[hops.FindLastIndex(hop => hop.stageIndex == currentStageIndex)..];
            }
            closeSet.Add(node.dropIndex);
            foreach (var neighbor in drop.Neighbor)
                Consider(node, neighbor.PortalIndex, node.length + neighbor.Distance);
        }
        return null;

        void Consider(WayPoint? from, int index, int lengthToPortal)
        {
            var portal = mapInfo.Portals[index];
            if (!closeSet.Contains(portal.DropIndex) && check?.Invoke(portal.StageIndex, portal.NPCIndex) != false)
                openSet.Push(new(from, lengthToPortal + portal.WarpLength, index, portal.DropIndex));
        }
    }
}
