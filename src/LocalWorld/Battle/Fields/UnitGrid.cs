using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Finds the units near a point without checking all units. `Field` refills it at the start of each
/// step.</summary>
sealed class UnitGrid
{
    const int Side = 64;   // cells per side of the grid
    const float Cell = 6;

    // Additional search radius in metres, for large units and for units that have moved since the start of the step.
    const float Margin = 2.5f;

    readonly Unit?[] firsts = new Unit?[Side * Side];

    public void Fill(List<Unit> units)
    {
        Array.Clear(firsts);
        foreach (var unit in units)
        {
            ref var first = ref firsts[Index(CellOf(unit.Position.X), CellOf(unit.Position.Z))];
            unit.NextInCell = first;
            first = unit;
        }
    }

    /// <summary>Replaces the contents of the list with the living units whose bodies touch the circle.</summary>
    public List<Unit> Find(Vector3 centre, float radius, List<Unit> found)
    {
        found.Clear();
        int left = CellOf(centre.X - radius - Margin), near = CellOf(centre.Z - radius - Margin);
        var right = Math.Min(CellOf(centre.X + radius + Margin), left + Side - 1);
        var far = Math.Min(CellOf(centre.Z + radius + Margin), near + Side - 1);
        for (var z = near; z <= far; z++)
            for (var x = left; x <= right; x++)
                for (var unit = firsts[Index(x, z)]; unit != null; unit = unit.NextInCell)
                    if (Flat.Distance(unit.Position, centre) <= radius + unit.Radius && unit.IsAlive)
                        found.Add(unit);
        return found;
    }

    static int CellOf(float coordinate) => (int)MathF.Floor(coordinate / Cell);
    static int Index(int x, int z) => (z & (Side - 1)) * Side + (x & (Side - 1));
}
