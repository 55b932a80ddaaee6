/*
 * Turns a mesh into a byte array and back. `Write` stores the parts, bone names, bind poses,
 * bounds, vertices and indices behind a mark, and the private `Read` takes them in exactly that
 * order, so a change to one needs the same change in the other. `Read` calls `Check` before it
 * hands the arrays to the mesh, and takes the bounds from the file instead of calculating them.
 */
using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

/// <summary>The file format of meshes in bundles. It stores the arrays as the graphics library needs them, so that
/// loading only copies them.</summary>
public static class MeshFile
{
    static ReadOnlySpan<byte> Mark => "LFM1"u8;

    public static byte[] Write(Mesh mesh)
    {
        var stream = new MemoryStream();
        var writer = new BinaryWriter(stream, Encoding.UTF8);
        writer.Write(Mark);
        writer.Write(mesh.Parts.Count);
        foreach (var part in mesh.Parts)
        {
            writer.Write(part.Start);
            writer.Write(part.Count);
            writer.Write(part.IsFaceted);
        }
        writer.WriteNames(mesh.BoneNames);
        writer.WriteArray<Matrix4x4>(mesh.BindPoses);
        writer.WriteArray([mesh.Bounds.Min, mesh.Bounds.Max]);
        writer.WriteArray(mesh.Vertices);
        // The highest index is one less than the vertex count, so it fits in 16 bits here. The
        // flag tells `Read` which width follows.
        var isShort = mesh.VertexCount <= ushort.MaxValue;
        writer.Write(isShort);
        if (isShort)
            writer.WriteArray<ushort>([.. mesh.Indices.ToArray().Select(i => (ushort)i)]);
        else
            writer.WriteArray(mesh.Indices);
        return stream.ToArray();
    }

    public static Mesh Read(string name, ReadOnlyMemory<byte> file)
        => DataReader.ReadFile(file, "mesh", reader => Read(name, reader));

    static Mesh Read(string name, DataReader reader)
    {
        reader.Expect(Mark);
        // A part takes 9 bytes: two ints of 4 and a bool of 1.
        var parts = new MeshPart[reader.ReadCount(9)];
        for (var i = 0; i < parts.Length; i++)
            parts[i] = new(reader.Read<int>(), reader.Read<int>(), reader.Read<byte>() != 0);
        var bones = reader.ReadNames();
        var mesh = new Mesh(name) { BoneNames = bones, BindPoses = reader.ReadArray<Matrix4x4>() };
        var box = reader.ReadArray<Vector3>();
        var vertices = reader.ReadArray<MeshVertex>();
        var indices = reader.Read<byte>() != 0 ? Array.ConvertAll(reader.ReadArray<ushort>(), i => (int)i)
            : reader.ReadArray<int>();
        Check(parts, bones, mesh.BindPoses, vertices, indices);
        mesh.Set(vertices, indices, parts);
        mesh.Bounds = new() { Min = box[0], Max = box[1] };
        return mesh;
    }

    // Checks all indices, because the graphics library would otherwise read beyond the mesh's data.
    static void Check(MeshPart[] parts, string[] bones, Matrix4x4[] bindPoses, MeshVertex[] vertices, int[] indices)
    {
        // The sum is a long, because 2147483647 + 3 would wrap to a negative int and pass. As a
        // uint, -1 becomes 4294967295, so one comparison rejects both negative and too large
        // indices.
        if (bones.Length != bindPoses.Length
            || parts.Any(p => p.Start < 0 || p.Count < 0 || p.Count % 3 != 0 || (long)p.Start + p.Count > indices.Length)
            || indices.Any(i => (uint)i >= vertices.Length))
            throw new FormatException();
        // All four slots must be valid, even those with a weight of 0.
        foreach (ref readonly var vertex in vertices.AsSpan())
            for (var i = 0; i < 4 && bones.Length > 0; i++)
                if (vertex.BoneAt(i) >= bones.Length)
                    throw new FormatException();
    }
}
