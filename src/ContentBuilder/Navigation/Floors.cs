using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>The positions where a unit can stand: points of a grid, on any number of floors above each other. Each spot
/// is linked to those of its four neighbours that a unit can step to.</summary>
sealed class Floors
{
    public const int East = 0, North = 1, West = 2, South = 3;

    readonly SolidColumns columns;
    readonly NavMeshSettings settings;
    readonly int[] firstSpot, columnOf, links;
    readonly float[] heights, ceilings;
    Vector2[] toBorder = [];

    public int Count { get; }
    public int Width => columns.Width;
    public int CellMillimetres => columns.CellMillimetres;

    public Floors(SolidColumns columns, NavMeshSettings settings)
    {
        (this.columns, this.settings) = (columns, settings);
        firstSpot = new int[columns.Width * columns.Depth + 1];
        var found = new List<(int Column, float Height, float Ceiling)>();
        for (var column = 0; column < firstSpot.Length - 1; column++)
        {
            firstSpot[column] = found.Count;
            for (var at = columns.First(column); at >= 0; at = columns[at].Next)
                if (CanStand(columns[at], out var ceiling))
                    found.Add((column, columns[at].Surface, ceiling));
        }
        firstSpot[^1] = Count = found.Count;
        columnOf = [.. found.Select(f => f.Column)];
        heights = [.. found.Select(f => f.Height)];
        ceilings = [.. found.Select(f => f.Ceiling)];
        links = new int[Count * 4];
        Array.Fill(links, -1);
        for (var spot = 0; spot < Count; spot++)
        {
            Link(spot, East, X(spot) + 1 < columns.Width ? columnOf[spot] + 1 : -1);
            Link(spot, North, Z(spot) + 1 < columns.Depth ? columnOf[spot] + columns.Width : -1);
        }
    }

    bool CanStand(in SolidColumns.Solid solid, out float ceiling)
    {
        ceiling = float.MaxValue;
        if (solid.Kind != SolidColumns.Kind.Ground)
            return false;
        if (solid.Next < 0)
            return true;
        ref readonly var above = ref columns[solid.Next];
        ceiling = above.Min;
        return !above.ClosesBody && ceiling - solid.Surface >= settings.Height;
    }

    public int X(int spot) => columnOf[spot] % columns.Width;
    public int Z(int spot) => columnOf[spot] / columns.Width;
    public int Column(int spot) => columnOf[spot];
    public int ColumnStep(int side) => side switch { East => 1, North => columns.Width, West => -1, _ => -columns.Width };
    public float Height(int spot) => heights[spot];

    /// <summary>Returns the position of a spot (a grid point where a unit can stand), in whole millimetres from the
    /// world's origin.</summary>
    public (int X, int Z) Position(int spot)
        => ((columns.OriginX + X(spot)) * CellMillimetres, (columns.OriginZ + Z(spot)) * CellMillimetres);

    public int Beside(int spot, int side) => spot < 0 ? -1 : links[spot * 4 + side];

    /// <summary>Returns the diagonal neighbour between the directions `side` and `turn`. Returns -1 unless it can be
    /// reached both ways around the corner.</summary>
    public int Diagonal(int spot, int side, int turn)
    {
        var one = Beside(Beside(spot, side), turn);
        return one >= 0 && one == Beside(Beside(spot, turn), side) ? one : -1;
    }

    void Link(int spot, int side, int column)
    {
        if (column < 0 || Nearest(spot, column) is not (>= 0 and var other) || Nearest(other, columnOf[spot]) != spot)
            return;
        links[spot * 4 + side] = other;
        links[other * 4 + (side + 2) % 4] = spot;
    }

    int Nearest(int spot, int column)
    {
        var best = -1;
        var least = settings.StepHeight + 1e-4f;
        for (var other = firstSpot[column]; other < firstSpot[column + 1]; other++)
        {
            var step = MathF.Abs(heights[other] - heights[spot]);
            var room = MathF.Min(ceilings[other], ceilings[spot]) - MathF.Max(heights[other], heights[spot]);
            if (step < least && room >= settings.Height)
                (best, least) = (other, step);
        }
        return best;
    }

    /// <summary>Smooths the heights of stairs, so that units move up and down evenly.</summary>
    public void RampOverSteps()
    {
        var slope = MathF.Tan(settings.MaxSlope * MathF.PI / 180) * columns.Cell + 0.02f;
        var reach = (int)MathF.Ceiling(0.3f / columns.Cell);
        var near = new bool[Count];
        for (var spot = 0; spot < Count; spot++)
            for (var side = 0; side < 2; side++)
                if (Beside(spot, side) is >= 0 and var other && MathF.Abs(heights[other] - heights[spot]) > slope)
                    Around(spot, reach, s => near[s] = true);
        for (var pass = 0; pass < 2; pass++)
        {
            var old = (float[])heights.Clone();
            for (var spot = 0; spot < Count; spot++)
            {
                if (!near[spot])
                    continue;
                var (sum, count) = (0f, 0);
                Around(spot, reach, s => (sum, count) = (sum + old[s], count + 1));
                heights[spot] = sum / count;
            }
        }
    }

    // Visits all spots on the same floor within `reach` steps to each side.
    void Around(int spot, int reach, Action<int> visit)
    {
        Along(spot, East, reach, inRow => Along(inRow, North, reach, visit));

        void Along(int from, int side, int steps, Action<int> act)
        {
            act(from);
            foreach (var direction in (ReadOnlySpan<int>)[side, side + 2])
                for (int at = Beside(from, direction), step = 0; at >= 0 && step < steps; at = Beside(at, direction), step++)
                    act(at);
        }
    }

    /// <summary>For each grid point where a unit can stand, calculates the vector to the closest wall or drop, in
    /// cells.</summary>
    public void MeasureBorders()
    {
        toBorder = new Vector2[Count];
        Array.Fill(toBorder, new(1e6f));
        for (var spot = 0; spot < Count; spot++)
            for (var side = 0; side < 4; side++)
            {
                if (Beside(spot, side) < 0)
                    Shorten(spot, Step(side) * DistanceToBorder(spot, side));
                else if (Beside(spot, (side + 1) % 4) >= 0 && Diagonal(spot, side, (side + 1) % 4) < 0)
                    Shorten(spot, (Step(side) + Step((side + 1) % 4)) * 0.5f);
            }
        for (var pass = 0; pass < 2; pass++)
        {
            for (var spot = 0; spot < Count; spot++)
                Take(spot, South, West);
            for (var spot = Count - 1; spot >= 0; spot--)
                Take(spot, North, East);
        }

        void Take(int spot, int ahead, int beside)
        {
            From(Beside(spot, beside), Step(beside));
            From(Beside(spot, ahead), Step(ahead));
            From(Diagonal(spot, ahead, beside), Step(ahead) + Step(beside));
            From(Diagonal(spot, ahead, (beside + 2) % 4), Step(ahead) - Step(beside));

            void From(int other, Vector2 step)
            {
                if (other >= 0)
                    Shorten(spot, toBorder[other] + step);
            }
        }
    }

    void Shorten(int spot, Vector2 vector)
    {
        if (vector.LengthSquared() < toBorder[spot].LengthSquared())
            toBorder[spot] = vector;
    }

    static Vector2 Step(int side)
        => side switch { East => Vector2.UnitX, North => Vector2.UnitY, West => -Vector2.UnitX, _ => -Vector2.UnitY };

    // Estimates how far the edge of the floor is from a spot, in grid cells. Only for a side on which units can't leave
    // the spot.
    float DistanceToBorder(int spot, int side)
    {
        var (x, z) = (X(spot) + (int)Step(side).X, Z(spot) + (int)Step(side).Y);
        if (x < 0 || z < 0 || x >= columns.Width || z >= columns.Depth)
            return 0.01f;
        for (var at = columns.First(x + z * columns.Width); at >= 0; at = columns[at].Next)
            if (columns[at].Min < heights[spot] + settings.Height && columns[at].Max > heights[spot] - settings.StepHeight)
                return columns[at].Kind == SolidColumns.Kind.Blocked ? 1 : 0.5f;
        return 0.01f;
    }

    /// <summary>Returns how far a spot is inside the mesh, in metres; negative outside.</summary>
    public float Inside(int spot) => toBorder[spot].Length() * columns.Cell - settings.Radius;
}
