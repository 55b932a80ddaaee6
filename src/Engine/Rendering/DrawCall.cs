using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A vertex of a widget's quad: position in its panel, position in the texture, colour (red in the lowest
/// byte, not premultiplied).</summary>
public record struct UIVertex(Vector3 Position, Vector2 UV, uint Color);

public enum UIEffect { None, Gray }

/// <summary>Quads of one panel that share a texture. The panel keeps it from frame to frame, and the renderer uploads
/// the vertices only when `Version` has changed.</summary>
public sealed class DrawCall
{
    public Texture? Texture { get; set; }
    public UIEffect Effect { get; set; }

    /// <summary>Four for each quad: bottom left, top left, top right, bottom right.</summary>
    public UIVertex[] Vertices = [];
    public int VertexCount;
    public int Version;

    /// <summary>The matrix from the panel's space into the world's.</summary>
    public Matrix4x4 PanelToWorld = Matrix4x4.Identity;

    /// <summary>The rectangle that the quads are cut to, in pixels of the render size from the bottom left: x, y,
    /// width, height. Null doesn't cut them.</summary>
    public Vector4? Clip;

    /// <summary>The pixels over which the quads fade out at the edges of `Clip`, horizontally and vertically.</summary>
    public Vector2 ClipSoftness;

    /// <summary>Opacity of the whole panel.</summary>
    public float Alpha = 1;

    /// <summary>The renderer's buffer for it.</summary>
    internal object? Buffer;
}
