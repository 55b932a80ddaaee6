using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Divides the mesh into regions that have no parts above each other, so that each can be triangulated in two
/// dimensions. A region consists of grid squares. The number of a square is that of its corner with the lowest x and
/// z.</summary>
sealed class Regions
{
    readonly Floors floors;
    readonly int[] regionOf;

    /// <summary>The numbers of the grid squares in each region.</summary>
    public List<List<int>> Squares { get; } = [];

    public Regions(Floors floors, NavMeshSettings settings, List<Vector3> reached)
    {
        this.floors = floors;
        regionOf = new int[floors.Count];
        Array.Fill(regionOf, -1);
        var all = new List<int>();
        for (var square = 0; square < floors.Count; square++)
            if (IsInside(square))
                all.Add(square);
        foreach (var piece in GroupConnected(all))
            if (IsWanted(piece, settings, reached))
            {
                var first = Squares.Count;
                Divide(piece);
                JoinAgain(first);
            }
    }

    public int RegionOf(int square) => square < 0 ? -1 : regionOf[square];

    /// <summary>Returns the four spots at the corners of a square, counter-clockwise as seen from above.</summary>
    public (int A, int B, int C, int D) Corners(int square)
        => (square, floors.Beside(square, Floors.East), floors.Diagonal(square, Floors.East,
            Floors.North), floors.Beside(square, Floors.North));

    /// <summary>Returns the neighbouring square. `side` is 0 for south, 1 for east, 2 for north and 3 for
    /// west.</summary>
    public int Across(int square, int side) => floors.Beside(square, (side + 3) % 4);

    bool IsInside(int square)
    {
        var (a, b, c, d) = Corners(square);
        return c >= 0 && (floors.Inside(a) > 0 || floors.Inside(b) > 0 || floors.Inside(c) > 0 || floors.Inside(d) > 0);
    }

    bool IsWanted(List<int> piece, NavMeshSettings settings, List<Vector3> reached)
    {
        var cell = floors.CellMillimetres / 1000f;
        if (reached.Count == 0)
            return piece.Count * cell * cell >= settings.SmallestPiece;
        foreach (var square in piece)
        {
            var (x, z) = floors.Position(square);
            var position = new Vector3(x / 1000f, floors.Height(square), z / 1000f);
            foreach (var wanted in reached)
                if (MathF.Abs(wanted.Y - position.Y) < settings.Height
                    && Vector3.DistanceSquared(wanted with { Y = 0 }, position with { Y = 0 }) < 1)
                    return true;
        }
        return false;
    }

    // Divides a connected part of the mesh in half until no part overlaps itself vertically. Each resulting part
    // becomes a region.
    void Divide(List<int> piece)
    {
        var taken = new HashSet<int>();
        if (piece.TrueForAll(square => taken.Add(floors.Column(square))))
        {
            foreach (var square in piece)
                regionOf[square] = Squares.Count;
            Squares.Add(piece);
            return;
        }
        int minX = piece.Min(floors.X), maxX = piece.Max(floors.X), minZ = piece.Min(floors.Z), maxZ = piece.Max(floors.Z);
        var alongX = maxX - minX >= maxZ - minZ;
        var middle = alongX ? (minX + maxX + 1) / 2 : (minZ + maxZ + 1) / 2;
        var halves = piece.ToLookup(square => (alongX ? floors.X(square) : floors.Z(square)) < middle);
        foreach (var half in halves)
            foreach (var part in GroupConnected([.. half]))
                Divide(part);
    }

    // Merges regions that `Divide` has separated unnecessarily, to reduce the number of borders.
    void JoinAgain(int first)
    {
        // the square that the current region has in each vertical column
        var taken = new Dictionary<int, int>();
        for (var region = first; region < Squares.Count - 1; region++)
        {
            taken.Clear();
            Squares[region].ForEach(square => taken.Add(floors.Column(square), square));
            for (var other = region + 1; other < Squares.Count; other++)
            {
                if (!Squares[other].Exists(square => Touches(square, region))
                    || !Squares[other].TrueForAll(square => FitsBeside(square, taken)))
                    continue;
                Squares[other].ForEach(square => taken.Add(floors.Column(square), square));
                Squares[region].AddRange(Squares[other]);
                Squares.RemoveAt(other);
                for (var moved = region; moved < Squares.Count; moved++)
                    foreach (var square in Squares[moved])
                        regionOf[square] = moved;
                other = region;
            }
        }
    }

    bool Touches(int square, int region)
    {
        for (var side = 0; side < 4; side++)
            if (RegionOf(Across(square, side)) == region)
                return true;
        return false;
    }

    // Whether a square can be added to a region. Two floors that lie above each other must not end up in one region.
    bool FitsBeside(int square, Dictionary<int, int> taken)
    {
        var column = floors.Column(square);
        if (taken.ContainsKey(column))
            return false;
        for (var side = 0; side < 4; side++)
        {
            var turn = (side + 1) % 4;
            int ahead = floors.ColumnStep(side), diagonal = ahead + floors.ColumnStep(turn);
            if (taken.TryGetValue(column + ahead, out var beside) && beside != floors.Beside(square, side)
                || taken.TryGetValue(column + diagonal, out beside) && beside != floors.Diagonal(square, side, turn))
                return false;
        }
        return true;
    }

    // Divides the grid squares into groups. Squares belong to the same group if they are connected inside the
    // navigation mesh.
    List<List<int>> GroupConnected(List<int> squares)
    {
        const int Waiting = -2;
        foreach (var square in squares)
            regionOf[square] = Waiting;
        var found = new List<List<int>>();
        foreach (var start in squares)
        {
            if (regionOf[start] != Waiting)
                continue;
            var piece = new List<int> { start };
            regionOf[start] = -1;
            for (var i = 0; i < piece.Count; i++)
            {
                var (a, b, c, d) = Corners(piece[i]);
                Add(0, a, b);
                Add(1, b, c);
                Add(2, c, d);
                Add(3, d, a);

                void Add(int side, int from, int to)
                {
                    if (floors.Inside(from) <= 0 && floors.Inside(to) <= 0
                        || Across(piece[i], side) is not (>= 0 and var next) || regionOf[next] != Waiting)
                        return;
                    regionOf[next] = -1;
                    piece.Add(next);
                }
            }
            found.Add(piece);
        }
        return found;
    }
}
