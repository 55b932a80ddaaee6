using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A corner of a widget's quad: place in its panel, place in the texture, colour (red in the lowest byte, not
/// premultiplied).</summary>
public record struct UIVertex(Vector3 Position, Vector2 UV, uint Color);

public enum UIEffect { None, Gray }

/// <summary>Quads of one panel that share a texture. Kept from frame to frame: the renderer uploads them again only
/// when Version rose.</summary>
public sealed class DrawCall
{
    public Texture? Texture { get; set; }
    public UIEffect Effect { get; set; }

    /// <summary>Four a quad: bottom left, top left, top right, bottom right.</summary>
    public UIVertex[] Vertices = [];
    public int VertexCount;
    public int Version;

    /// <summary>From the panel into the world.</summary>
    public Matrix4x4 PanelToWorld = Matrix4x4.Identity;

    /// <summary>What is drawn is cut to this rectangle, in pixels of the render size from the bottom left: x, y, width,
    /// height. None: not cut.</summary>
    public Vector4? Clip;

    /// <summary>How many pixels the edges of Clip take to fade out, across and up.</summary>
    public Vector2 ClipSoftness;

    /// <summary>Opacity of the whole panel.</summary>
    public float Alpha = 1;

    /// <summary>Where the renderer keeps its buffer.</summary>
    internal object? Buffer;
}
