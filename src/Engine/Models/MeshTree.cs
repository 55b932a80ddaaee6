/*
 * Copies a mesh's triangles into a binary tree of boxes, so that a ray skips those in boxes it
 * misses. `Fill` splits the triangles recursively by reordering a list of their numbers, and the
 * constructor then stores the corners in that order, so that each leaf covers one unbroken run.
 * `FirstHit` walks the tree with its own stack and tests the triangles of leaves with `Hit`. Later
 * changes to the mesh don't reach the tree.
 */
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A tree of bounding boxes around a mesh's triangles, for finding the first triangle that a ray
/// hits.</summary>
sealed class MeshTree
{
    // A leaf contains `Count` triangles from `First`. Any other node has a `Count` of 0 and two child nodes from
    // `First`.
    struct Node
    {
        public Vector3 Min, Max;
        public int First, Count;
    }

    const int MostInLeaf = 4;

    readonly Vector3[] corners;
    readonly Node[] nodes;
    int nodeCount = 1;

    public int Version { get; }

    public MeshTree(Mesh mesh)
    {
        Version = mesh.Version;
        var count = mesh.IndexCount / 3;
        corners = new Vector3[count * 3];
        for (var i = 0; i < corners.Length; i++)
            corners[i] = mesh.Vertices[mesh.Indices[i]].Position;
        var order = new int[count];
        var middles = new Vector3[count];
        for (var i = 0; i < count; i++)
            (order[i], middles[i]) = (i, (corners[i * 3] + corners[i * 3 + 1] + corners[i * 3 + 2]) / 3);
        // Each leaf has at least one triangle, so n triangles need at most 2n - 1 nodes. An empty
        // mesh still needs the root.
        nodes = new Node[Math.Max(1, count * 2)];
        Fill(0, 0, count, order, middles);
        var sorted = new Vector3[corners.Length];
        // For example, corner 7 comes from `order[2] * 3 + 1`.
        for (var i = 0; i < corners.Length; i++)
            sorted[i] = corners[order[i / 3] * 3 + i % 3];
        corners = sorted;
    }

    void Fill(int node, int first, int count, int[] order, Vector3[] middles)
    {
        var (min, max, low, high) = (new Vector3(float.MaxValue), new Vector3(float.MinValue), new Vector3(float.MaxValue),
            new Vector3(float.MinValue));
        for (var i = first; i < first + count; i++)
        {
            for (var c = 0; c < 3; c++)
                (min, max) = (Vector3.Min(min, corners[order[i] * 3 + c]), Vector3.Max(max, corners[order[i] * 3 + c]));
            (low, high) = (Vector3.Min(low, middles[order[i]]), Vector3.Max(high, middles[order[i]]));
        }
        var size = high - low;
        nodes[node] = new() { Min = min, Max = max, First = first, Count = count };
        // If all middles coincide, no axis can separate them, so such a leaf may exceed
        // `MostInLeaf`.
        if (count <= MostInLeaf || size == Vector3.Zero)
            return;
        var axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        // Sorts only this node's run, so those of other nodes stay intact. Halving it, such as 5
        // into 2 and 3, keeps the tree shallow however the triangles are spread.
        order.AsSpan(first, count).Sort((a, b) => middles[a][axis].CompareTo(middles[b][axis]));
        var children = nodeCount;
        nodeCount += 2;
        nodes[node] = nodes[node] with { First = children, Count = 0 };
        Fill(children, first, count / 2, order, middles);
        Fill(children + 1, first + count / 2, count - count / 2, order, middles);
    }

    /// <summary>Returns the distance to the first triangle that the ray hits, as a multiple of `direction`. Returns
    /// `reach` if there is no hit before that.</summary>
    public float FirstHit(Vector3 from, Vector3 direction, float reach)
    {
        // Halving an int count gives fewer than 32 levels, and each leaves at most one sibling
        // waiting, so 64 places are enough.
        Span<int> open = stackalloc int[64];
        var count = 1;
        open[0] = 0;
        while (count > 0)
        {
            ref readonly var node = ref nodes[open[--count]];
            if (!Bounds.IsHit(node.Min, node.Max, from, direction, reach))
                continue;
            if (node.Count == 0)
            {
                (open[count], open[count + 1]) = (node.First, node.First + 1);
                count += 2;
                continue;
            }
            // A miss returns `float.MaxValue` and leaves `reach` as it is. A closer hit shortens
            // it for the box tests that follow.
            for (var i = node.First; i < node.First + node.Count; i++)
                reach = Math.Min(reach, Hit(i * 3, from, direction));
        }
        return reach;
    }

    /// <summary>
    /// Solves `from + distance * direction = a + u * ab + v * ac`. An `area` near 0 means that the
    /// ray is parallel to the triangle or the triangle is degenerate. Its sign doesn't matter, so
    /// both sides can be hit.
    /// </summary>
    float Hit(int first, Vector3 from, Vector3 direction)
    {
        var (a, ab, ac) = (corners[first], corners[first + 1] - corners[first], corners[first + 2] - corners[first]);
        var p = Vector3.Cross(direction, ac);
        var area = Vector3.Dot(ab, p);
        if (MathF.Abs(area) < 1e-12f)
            return float.MaxValue;
        var t = from - a;
        var u = Vector3.Dot(t, p) / area;
        var q = Vector3.Cross(t, ab);
        var v = Vector3.Dot(direction, q) / area;
        var distance = Vector3.Dot(ac, q) / area;
        return u < 0 || v < 0 || u + v > 1 || distance < 0 ? float.MaxValue : distance;
    }
}
