using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A range of a mesh's indices that is drawn with one material. If `IsFaceted`, each triangle has the colour
/// and normal of its last vertex.</summary>
public readonly record struct MeshPart(int Start, int Count, bool IsFaceted = false);

/// <summary>The triangles of a model, with three indices each, clockwise as seen from the front.</summary>
public sealed partial class Mesh(string name = "") : EngineObject
{
    MeshVertex[] vertices = [];
    int[] indices = [];
    readonly List<MeshPart> parts = [];

    public override string Name { get; set; } = name;

    public ReadOnlySpan<MeshVertex> Vertices => vertices.AsSpan(0, VertexCount);
    public ReadOnlySpan<int> Indices => indices.AsSpan(0, IndexCount);
    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }
    public IReadOnlyList<MeshPart> Parts => parts;

    public string[] BoneNames { get; set; } = [];
    public Matrix4x4[] BindPoses { get; set; } = [];
    public bool IsSkinned => BindPoses.Length > 0;

    public Bounds Bounds { get; set; }

    /// <summary>Increases with each change of the mesh's data, so that the renderer knows when to upload it
    /// again.</summary>
    public int Version { get; private set; } = 1;

    /// <summary>Whether to free the data after it was uploaded to the graphics card. For meshes that are never read or
    /// changed again.</summary>
    public bool ForgetsAfterUpload { get; set; }

    /// <summary>The renderer's graphics buffers for this mesh.</summary>
    internal object? Gpu;

    /// <summary>The search tree for ray tests, created at the first test.</summary>
    internal MeshTree? Tree;

    /// <summary>Removes all data, but keeps the arrays for reuse.</summary>
    public void Clear()
    {
        VertexCount = IndexCount = 0;
        parts.Clear();
        Bounds = default;
        Version++;
    }

    /// <summary>Replaces the data. The mesh uses the given arrays themselves, not copies.</summary>
    public void Set(MeshVertex[] newVertices, int[] newIndices, ReadOnlySpan<MeshPart> newParts)
    {
        (vertices, indices) = (newVertices, newIndices);
        (VertexCount, IndexCount) = (newVertices.Length, newIndices.Length);
        parts.Clear();
        parts.AddRange(newParts);
        Version++;
    }

    /// <summary>Sets the positions, and so the number of vertices. Added vertices are white and face -z.</summary>
    public void SetVertices(ReadOnlySpan<Vector3> positions)
    {
        if (vertices.Length < positions.Length)
            Array.Resize(ref vertices, Math.Max(positions.Length, vertices.Length * 2));
        for (var i = 0; i < positions.Length; i++)
        {
            if (i >= VertexCount)
                vertices[i] = new() { Color = uint.MaxValue, Normal = 0x810000, Outward = 0x810000 };
            vertices[i].Position = positions[i];
        }
        VertexCount = positions.Length;
        RecalculateBounds();
        Version++;
    }

    public void SetUVs(ReadOnlySpan<Vector2> uvs)
    {
        CheckCount(uvs.Length);
        for (var i = 0; i < uvs.Length; i++)
            vertices[i].UV = uvs[i];
        Version++;
    }

    /// <summary>Sets the colour of all vertices.</summary>
    public void SetColor(Vector4 color)
    {
        var packed = MeshVertex.PackColor(color);
        for (var i = 0; i < VertexCount; i++)
            vertices[i].Color = packed;
        Version++;
    }

    void CheckCount(int count)
    {
        if (count != VertexCount)
            throw new ArgumentException($"{Name} has {VertexCount} corners, not {count}: set the positions first");
    }

    /// <summary>Sets the triangles of one part of the mesh. Removes all later parts, so set the parts in
    /// order.</summary>
    public void SetTriangles(ReadOnlySpan<int> triangles, int part = 0)
    {
        var start = part < parts.Count ? parts[part].Start : IndexCount;
        parts.RemoveRange(Math.Min(part, parts.Count), Math.Max(0, parts.Count - part));
        if (indices.Length < start + triangles.Length)
            Array.Resize(ref indices, Math.Max(start + triangles.Length, indices.Length * 2));
        triangles.CopyTo(indices.AsSpan(start));
        IndexCount = start + triangles.Length;
        parts.Add(new(start, triangles.Length));
        Version++;
    }

    public void RecalculateBounds()
    {
        if (VertexCount == 0)
        {
            Bounds = default;
            return;
        }
        var box = Bounds.Nothing;
        foreach (ref readonly var vertex in Vertices)
            box.Enclose(vertex.Position);
        Bounds = box;
    }

    /// <summary>Returns the memory for `count` quads of four vertices each, which the caller fills. Then call
    /// `TakeQuads`.</summary>
    internal Span<MeshVertex> RentQuads(int count)
    {
        if (vertices.Length < count * 4)
            vertices = new MeshVertex[Math.Max(count, vertices.Length / 2) * 4];
        if (indices.Length < count * 6)
        {
            ReadOnlySpan<int> quad = [0, 1, 2, 0, 2, 3];
            indices = new int[vertices.Length / 4 * 6];
            for (var i = 0; i < indices.Length; i++)
                indices[i] = i / 6 * 4 + quad[i % 6];
        }
        return vertices.AsSpan(0, count * 4);
    }

    internal void TakeQuads(int count, Bounds bounds)
    {
        (VertexCount, IndexCount, Bounds) = (count * 4, count * 6, bounds);
        parts.Clear();
        parts.Add(new(0, count * 6));
        Version++;
    }

    internal void ForgetData() => (vertices, indices) = ([], []);
}
