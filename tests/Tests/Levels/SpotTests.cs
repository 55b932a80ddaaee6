using System.Numerics;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Levels;

public sealed class SpotTests
{
    // If a tree or wall covers a spot, or the ground is raised, an NPC would no longer stand at its marker on the map.
    [Fact]
    public void Every_spot_lies_on_ground_that_can_be_walked()
    {
        var astray = new List<string>();
        foreach (var stage in Arena.Built.Stages.Values)
        {
            Assert.True(stage.Mesh.Value.Alive(), $"Stage {stage.Idx} has no navigation mesh");
            // Without the stage's own rules, no closed gates block the ground.
            var ground = new Arena(stage with { Own = new() }).Field.Ground;
            // Spots that are used only by immobile units, such as banners, may be outside the walkable ground.
            var banners = stage.Spawns.GroupBy(row => row.SPOT_NAME)
                .Where(rows => rows.All(row => Arena.Built.Monsters[row.MOB_IDX].Stats[Arena.Built.Stat.Speed] == 0))
                .Select(rows => rows.Key).ToHashSet();
            foreach (var (name, spot) in stage.Spots.Where(pair => !banners.Contains(pair.Key)))
            {
                var nearest = ground.Nearest(spot.Position);
                if (Vector3.Distance(nearest, spot.Position) > 0.5f)
                    astray.Add($"{stage.Row.FIELD_NAME},{name} at {spot.Position:0.0}: the ground is at {nearest:0.0}");
            }
        }
        Assert.True(astray.Count == 0, string.Join("\n", astray));
    }
}
