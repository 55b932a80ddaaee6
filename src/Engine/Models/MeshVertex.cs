using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>A vertex in the memory layout of the graphics library.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
public record struct MeshVertex
{
    public Vector3 Position;

    /// <summary>The texture coordinates, from the bottom left.</summary>
    public Vector2 UV;

    /// <summary>The normal, and the direction in which an outline moves the vertex. Each has one signed byte per
    /// axis.</summary>
    public uint Normal, Outward;

    /// <summary>The colour, with red in the lowest byte. On opaque materials, the highest byte says how much light
    /// affects the surface: 255 is normal, and at 0 the surface glows by itself.</summary>
    public uint Color;

    /// <summary>Four bone slots of the mesh and their weights, which are bytes with a sum of 255.</summary>
    public ulong Bones;
    public uint Weights;

    public static uint PackDirection(Vector3 direction)
    {
        var d = Vector3.Clamp(direction, new(-1), new(1)) * 127;
        return (byte)(sbyte)MathF.Round(d.X) | (uint)(byte)(sbyte)MathF.Round(
            d.Y) << 8 | (uint)(byte)(sbyte)MathF.Round(d.Z) << 16;
    }

    public static Vector3 UnpackDirection(uint packed)
        => new Vector3((sbyte)packed, (sbyte)(packed >> 8), (sbyte)(packed >> 16)) / 127;

    public static uint PackColor(Vector4 color)
    {
        var c = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return (uint)c.X | (uint)c.Y << 8 | (uint)c.Z << 16 | (uint)c.W << 24;
    }

    public readonly int BoneAt(int index) => (ushort)(Bones >> index * 16);
}
