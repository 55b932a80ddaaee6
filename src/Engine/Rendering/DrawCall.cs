using System.Numerics;

namespace Larkfield.Engine;

/// A corner of a widget's quad: place in its panel, place in the texture, colour (red in the lowest byte, not premultiplied).
public record struct UIVertex(Vector3 Position, Vector2 UV, uint Color);

public enum UIEffect { None, Gray }

/// Quads of one panel that share a texture. Kept from frame to frame: the renderer uploads them again only when Version rose.
public sealed class DrawCall
{
    public Texture? Texture { get; set; }
    public UIEffect Effect { get; set; }

    /// Four a quad: bottom left, top left, top right, bottom right.
    public UIVertex[] Vertices = [];
    public int VertexCount;
    public int Version;

    /// From the panel into the world.
    public Matrix4x4 PanelToWorld = Matrix4x4.Identity;

    /// What is drawn is cut to this rectangle, in pixels of the render size from the bottom left: x, y, width, height.
    /// None: not cut.
    public Vector4? Clip;

    /// How many pixels the edges of Clip take to fade out, across and up.
    public Vector2 ClipSoftness;

    /// Opacity of the whole panel.
    public float Alpha = 1;

    /// Where the renderer keeps its buffer.
    internal object? Buffer;
}
