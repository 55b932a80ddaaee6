using System.Numerics;
using vq;

namespace Larkfield;

/// <summary>One hop of a route between stages. `length` is the total in millimetres from the start to this hop's
/// landing.</summary>
public record struct WayResult(int dropStageIndex, int stageIndex, int npcIndex, GPoint pos, Vector3 dropPos, int length);

/// <summary>A node of the search: having landed through a portal, `length` millimetres from the start.</summary>
public sealed record WayPoint(WayPoint? from, int length, int portalIndex, int dropIndex) : IComparable<WayPoint>
{
    public int CompareTo(WayPoint? other) => length.CompareTo(other?.length);

    /// <summary>The hops from the first one to this.</summary>
    public List<WayResult> Result(MapPathConfig mapInfo)
    {
        var hops = from?.Result(mapInfo) ?? [];
        var (portal, drop) = (mapInfo.Portals[portalIndex], mapInfo.Drops[dropIndex]);
        hops.Add(new(drop.StageIndex, portal.StageIndex, portal.NPCIndex, portal.Pos, drop.Pos.toVector3, length));
        return hops;
    }
}

/// <summary>Finds the shortest sequence of portals to another stage. Not reentrant: the filter must not start a
/// search.</summary>
public sealed class MapPathFinder
{
    // Stands for the distance to a portal when the start is unknown, in millimetres.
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

    /// <summary>Finds the route to a stage; null when there is none. `check` tells whether the portal NPC of a stage
    /// can be used.</summary>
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
