/*
 * Copies the vertices, indices, parts and bones of several meshes one after another, with a
 * running offset for each kind. Whatever refers to a place within its own mesh is moved by the
 * matching offset, bone slots by `MoveSlots`.
 */
namespace Larkfield.Engine;

public sealed partial class Mesh
{
    /// <summary>Joins several meshes into one, for example a character and its clothes. Keeps all parts in order, so
    /// that each can have its own material, and appends the bones of each mesh.</summary>
    public static Mesh Combine(string name, IReadOnlyList<Mesh> meshes)
    {
        var all = new MeshVertex[meshes.Sum(m => m.VertexCount)];
        var triangles = new int[meshes.Sum(m => m.IndexCount)];
        var joined = new List<MeshPart>();
        var box = Bounds.Nothing;
        int corner = 0, index = 0, bone = 0;
        foreach (var mesh in meshes)
        {
            mesh.Vertices.CopyTo(all.AsSpan(corner));
            MoveSlots(all.AsSpan(corner, mesh.VertexCount), bone);
            // After 100 earlier vertices, index 5 becomes 105.
            for (var i = 0; i < mesh.IndexCount; i++)
                triangles[index + i] = mesh.indices[i] + corner;
            foreach (var part in mesh.parts)
                joined.Add(part with { Start = part.Start + index });
            // An empty mesh can have default bounds, which would stretch the box to the origin.
            if (mesh.VertexCount > 0)
                box.Enclose(mesh.Bounds);
            corner += mesh.VertexCount;
            index += mesh.IndexCount;
            bone += mesh.BindPoses.Length;
        }
        // Slots have 16 bits. Beyond this limit, the sums in `MoveSlots` could carry into the
        // neighbouring slot.
        if (bone > ushort.MaxValue)
            throw new ArgumentException($"{name} would have {bone} bones; {ushort.MaxValue} is the most");
        var result = new Mesh(name)
        {
            BindPoses = [.. meshes.SelectMany(m => m.BindPoses)],
            BoneNames = [.. meshes.SelectMany(m => m.BoneNames)],
            Bounds = corner == 0 ? default : box,
        };
        result.Set(all, triangles, [.. joined]);
        return result;
    }

    static void MoveSlots(Span<MeshVertex> corners, int by)
    {
        if (by == 0)
            return;
        // For 3, this is 0x0003_0003_0003_0003, so one addition moves all four slots.
        var four = (ulong)by * 0x0001_0001_0001_0001;
        foreach (ref var corner in corners)
            corner.Bones += four;
    }
}
