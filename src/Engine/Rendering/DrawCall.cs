using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A vertex of a widget's quad: its position in the panel, its texture coordinates, and its colour (red in the
/// lowest byte, not premultiplied).</summary>
public record struct UIVertex(Vector3 Position, Vector2 UV, uint Color);

public enum UIEffect { None, Gray }

/// <summary>A batch of quads from one panel that share a texture. It is reused for each frame. The renderer uploads the
/// vertices only when `Version` has changed.</summary>
public sealed class DrawCall
{
    public Texture? Texture { get; set; }
    public UIEffect Effect { get; set; }

    /// <summary>Four vertices per quad: bottom left, top left, top right, bottom right.</summary>
    public UIVertex[] Vertices = [];
    public int VertexCount;
    public int Version;

    /// <summary>Transforms from the panel's space to world space.</summary>
    public Matrix4x4 PanelToWorld = Matrix4x4.Identity;

    /// <summary>The clip rectangle in rendered pixels from the bottom left: x, y, width and height. Null for no
    /// clipping.</summary>
    public Vector4? Clip;

    /// <summary>The width in pixels of the fade-out at the edges of `Clip`, horizontally and vertically.</summary>
    public Vector2 ClipSoftness;

    /// <summary>Opacity of the whole panel.</summary>
    public float Alpha = 1;

    /// <summary>The renderer's vertex buffer for this batch.</summary>
    internal object? Buffer;
}
