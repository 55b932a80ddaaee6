using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Writes quads into a mesh that changes in each frame, without allocating memory.</summary>
ref struct QuadWriter(Mesh mesh, int most)
{
    readonly Span<MeshVertex> corners = mesh.RentQuads(most);
    Bounds box = Bounds.Nothing;
    int count;

    /// <summary>Adds a quad. `positions` has one position per corner, or a single one for all. `offsets` move the
    /// corners in the plane that faces the camera. `along` is only needed for a ribbon: its direction.</summary>
    public void Add(scoped ReadOnlySpan<Vector3> positions, scoped ReadOnlySpan<Vector2> offsets,
        scoped ReadOnlySpan<Vector4> colors, Vector3 along = default)
    {
        var normal = MeshVertex.PackDirection(along);
        for (var i = 0; i < 4; i++)
        {
            corners[count * 4 + i] = new()
            {
                Position = positions[positions.Length > 1 ? i : 0], UV = offsets[i], Normal = normal,
                Color = MeshVertex.PackColor(colors[colors.Length > 1 ? i : 0])
            };
            box.Enclose(positions[positions.Length > 1 ? i : 0] - new Vector3(offsets[i].Length()));
            box.Enclose(positions[positions.Length > 1 ? i : 0] + new Vector3(offsets[i].Length()));
        }
        count++;
    }

    public readonly void Finish() => mesh.TakeQuads(count, count == 0 ? default : box);
}
