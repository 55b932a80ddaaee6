using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Builds a mesh from single triangles. Equal vertices are shared. A part in which each triangle has a single
/// colour and normal is stored as a faceted part, which needs fewer vertices.</summary>
public sealed class MeshBuilder
{
    readonly List<List<MeshVertex>> parts = [];

    /// <summary>Adds a triangle to a part of the mesh. Its corners must be clockwise as seen from the front.</summary>
    public void Add(int part, in MeshVertex a, in MeshVertex b, in MeshVertex c)
    {
        while (parts.Count <= part)
            parts.Add([]);
        parts[part].AddRange([a, b, c]);
    }

    public Mesh Build(string name)
    {
        SetOutward();
        var (vertices, indices, made) = (new List<MeshVertex>(), new List<int>(), new List<MeshPart>());
        foreach (var corners in parts)
        {
            var start = indices.Count;
            var isFaceted = AreFlat(corners);
            if (isFaceted)
                AddFacets(corners, vertices, indices);
            else
                AddShared(corners, vertices, indices);
            made.Add(new(start, indices.Count - start, isFaceted));
        }
        var mesh = new Mesh(name);
        mesh.Set([.. vertices], [.. indices], [.. made]);
        mesh.RecalculateBounds();
        return mesh;
    }

    // Sets each vertex's `Outward` to the mean normal of all triangles that meet at its position, weighted by their
    // angles there. Where a surface has an inner side, such as a skirt, only the normals of the outer one count, because both
    // would cancel each other out. At its hems, `Outward` also points away from it.
    void SetOutward()
    {
        var sums = new Dictionary<Vector3, Vector3>();
        var outer = new HashSet<(Vector3, Vector3, Vector3)>();
        foreach (var corners in parts)
            for (var i = 0; i < corners.Count; i += 3)
            {
                var (a, b, c) = (corners[i].Position, corners[i + 1].Position, corners[i + 2].Position);
                // The inner side has the same triangles the other way round.
                var isInner = outer.Contains((c, b, a)) || outer.Contains((b, a, c)) || outer.Contains((a, c, b));
                if (!isInner)
                    outer.Add((a, b, c));
                AddCorner(a, b, c, isInner);
                AddCorner(b, c, a, isInner);
                AddCorner(c, a, b, isInner);
            }
        foreach (var corners in parts)
            for (var i = 0; i < corners.Count; i++)
                if (sums.GetValueOrDefault(corners[i].Position) is var sum && sum.LengthSquared() > 1e-8f)
                    corners[i] = corners[i] with { Outward = MeshVertex.PackDirection(Vector3.Normalize(sum)) };

        void AddCorner(Vector3 here, Vector3 next, Vector3 last, bool isInner)
        {
            var normal = Vector3.Cross(next - here, last - here);
            if (normal.LengthSquared() == 0)
                return;
            normal = Vector3.Normalize(normal);
            var (toNext, toLast) = (Vector3.Normalize(next - here), Vector3.Normalize(last - here));
            // The inner side adds the directions away from the triangle, at right angles to its two edges. Those of neighbours
            // cancel each other out, so that only hems keep one.
            sums[here] = sums.GetValueOrDefault(here) + (isInner ? Vector3.Cross(toNext - toLast, normal)
                : normal * MathF.Acos(Math.Clamp(Vector3.Dot(toNext, toLast), -1, 1)));
        }
    }

    static bool AreFlat(List<MeshVertex> corners)
    {
        for (var i = 0; i < corners.Count; i += 3)
            for (var j = i + 1; j < i + 3; j++)
                if (corners[j].Normal != corners[i].Normal || corners[j].Color != corners[i].Color)
                    return false;
        return true;
    }

    static void AddShared(List<MeshVertex> corners, List<MeshVertex> vertices, List<int> indices)
    {
        var known = new Dictionary<MeshVertex, int>();
        foreach (var corner in corners)
        {
            if (!known.TryGetValue(corner, out var index))
            {
                known[corner] = index = vertices.Count;
                vertices.Add(corner);
            }
            indices.Add(index);
        }
    }

    // Adds triangles of a single colour each. Only the last vertex of a triangle determines its colour.
    static void AddFacets(List<MeshVertex> corners, List<MeshVertex> vertices, List<int> indices)
    {
        var verticesAt = new Dictionary<MeshVertex, List<int>>();
        var taken = new HashSet<int>();
        Span<int> chosen = stackalloc int[3];
        for (var i = 0; i < corners.Count; i += 3)
        {
            var carrier = -1;
            // One of the triangle's vertices stores its normal and colour. If possible, use one that has these values
            // already.
            for (var wish = 0; wish < 3 && carrier < 0; wish++)
                for (var c = 0; c < 3 && carrier < 0; c++)
                {
                    var here = At(corners[i + c]);
                    var found = wish switch
                    {
                        0 => here.FindIndex(v => taken.Contains(v) && vertices[v].Normal == corners[i].Normal
                            && vertices[v].Color == corners[i].Color),
                        1 => here.FindIndex(v => !taken.Contains(v)),
                        _ => AddCorner(here, corners[i + c]),
                    };
                    if (found < 0)
                        continue;
                    carrier = c;
                    chosen[c] = here[found];
                    taken.Add(here[found]);
                    vertices[here[found]] = corners[i + c];
                }
            for (var c = 0; c < 3; c++)
                if (c != carrier)
                    chosen[c] = At(corners[i + c])[0];
            for (var c = 1; c <= 3; c++)
                indices.Add(chosen[(carrier + c) % 3]);
        }

        List<int> At(MeshVertex corner)
        {
            var key = corner with { Normal = 0, Color = 0 };
            if (verticesAt.TryGetValue(key, out var here))
                return here;
            verticesAt[key] = here = [];
            AddCorner(here, corner);
            return here;
        }

        int AddCorner(List<int> here, MeshVertex corner)
        {
            here.Add(vertices.Count);
            vertices.Add(corner);
            return here.Count - 1;
        }
    }
}
