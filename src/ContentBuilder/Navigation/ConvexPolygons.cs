/*
 * Starts with each triangle as its own polygon and removes shared edges, longest first, while the
 * merged shape stays convex. `next` and `before` link the edges around each polygon into a ring,
 * and `group` leads from a triangle to its polygon. The constructor does all the work and ends
 * with `Number`, which fills `Corners` and turns `group` into polygon numbers, so `TryRemove` and
 * `Find` can't be used after it.
 */
namespace Larkfield.ContentBuilder;

/// <summary>Merges triangles into convex polygons. Fewer polygons make pathfinding faster.</summary>
sealed class ConvexPolygons
{
    readonly Triangulation triangles;
    readonly int[] next, before, group;

    public ConvexPolygons(Triangulation triangles)
    {
        this.triangles = triangles;
        next = [.. Enumerable.Range(0, triangles.Count * 3).Select(Triangulation.Next)];
        before = [.. Enumerable.Range(0, triangles.Count * 3).Select(Triangulation.Before)];
        group = [.. Enumerable.Range(0, triangles.Count)];
        // `Twin(e) > e` picks each shared edge once and leaves out the outer ones, which have no
        // twin.
        foreach (var edge in Enumerable.Range(0, next.Length).Where(e => triangles.Twin(e) > e).OrderByDescending(Length))
            TryRemove(edge);
        Number();
    }

    /// <summary>The corner points of each polygon, counter-clockwise.</summary>
    public List<int[]> Corners { get; } = [];
    public int PolygonOf(int triangle) => group[triangle];

    double Length(int edge)
    {
        var (a, b) = (triangles.Position(triangles.Start(edge)), triangles.Position(triangles.End(edge)));
        return Math.Pow(a.X - b.X, 2) + Math.Pow(a.Z - b.Z, 2);
    }

    void TryRemove(int edge)
    {
        var twin = triangles.Twin(edge);
        int one = Find(edge / 3), two = Find(twin / 3);
        if (one == two || next[edge] == triangles.Twin(before[twin]) || before[edge] == triangles.Twin(next[twin]))
            // The polygons are already one, or they share a neighbouring edge too, which would remain inside the merged
            // polygon.
            return;
        // At both ends of the edge, the corner that the merge would form must not turn clockwise.
        // Zero, a straight line, is allowed.
        if (Turn(before[edge], next[twin]) < 0 || Turn(before[twin], next[edge]) < 0)
            return;
        // If edge 2 of triangle 0 is the twin of edge 3 of triangle 1, the rings 0-1-2 and 3-4-5
        // become 0-1-4-5.
        Join(before[edge], next[twin]);
        Join(before[twin], next[edge]);
        next[edge] = next[twin] = -1;
        group[two] = one;
    }

    long Turn(int edge, int following)
        => triangles.Turn(triangles.Start(edge), triangles.Start(following), triangles.End(following));

    void Join(int edge, int following) => (next[edge], before[following]) = (following, edge);

    int Find(int triangle)
    {
        while (group[triangle] != triangle)
            triangle = group[triangle] = group[group[triangle]];
        return triangle;
    }

    void Number()
    {
        var numbers = new Dictionary<int, int>();
        for (var edge = 0; edge < next.Length; edge++)
        {
            if (next[edge] < 0 || !numbers.TryAdd(Find(edge / 3), Corners.Count))
                continue;
            var corners = new List<int>();
            var at = edge;
            do
                corners.Add(triangles.Start(at));
            while ((at = next[at]) != edge);
            Corners.Add([.. corners]);
        }
        // `Find` still needs the old values of `group`, so all numbers are collected before any is
        // overwritten.
        var found = Enumerable.Range(0, triangles.Count).Select(t => numbers[Find(t)]).ToArray();
        found.CopyTo(group, 0);
    }
}
