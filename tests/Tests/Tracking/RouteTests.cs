namespace Larkfield.Tests.Tracking;

public sealed class RouteTests
{
    // An NPC's number tells where its portal leads: NPC 12 leads from stage 1 to stage 2. The shortest way to NPC 14
    // leads through stage 2 and back to stage 1.
    static readonly MapPathConfig Map = new()
    {
        Portals =
        [
            Portal(1, 12, 10_000, 0), Portal(1, 13, 1_000, 1, 90_000), Portal(2, 23, 0, 1), Portal(2, 21, 0, 2), Portal(1,
                14, 900_000, 3)
        ],
        Drops = [Drop(2, (2, 20_000), (3, 5_000)), Drop(3), Drop(1, (4, 1_000), (0, 1_000)), Drop(4)],
    };

    static MWFPortal Portal(int stage, int npc, int x, int drop, int warp = 0)
        => new() { StageIndex = stage, NPCIndex = npc, Pos = new(x, 0, 0), DropIndex = drop, WarpLength = warp };

    static DropPos Drop(int stage, params (int Portal, int Distance)[] walks)
        => new()
        {
            StageIndex = stage, Neighbor =
            [
                .. walks.Select(walk => new Neighbor { PortalIndex = walk.Portal, Distance = walk.Distance })
            ]
        };

    [Theory]
    [InlineData(1, 2, 0, "12>2:10000")]
    [InlineData(1, 3, 0, "12>2:10000 23>3:30000")]
    [InlineData(1, 3, 23, "13>3:91000")]
    // The way to stage 4 leads through stage 2 and back to stage 1. The result must contain only the last portal.
    [InlineData(1, 4, 0, "14>4:16000")]
    [InlineData(1, 2, 12, null)]
    [InlineData(3, 1, 0, null)]
    [InlineData(1, 9, 0, null)]
    public void The_shortest_route_through_open_portals_is_found(int from, int to, int closed, string? expected)
    {
        var finder = new MapPathFinder(Map);
        // An earlier search with the same object must not change the result of the next one.
        finder.FindWayToStage(1, default, 4, null);
        var route = finder.FindWayToStage(from, default, to, (_, npc) => npc != closed);
        Assert.Equal(expected, route == null
            ? null : string.Join(' ', route.Select(hop => $"{hop.npcIndex}>{hop.dropStageIndex}:{hop.length}")));
    }
}
