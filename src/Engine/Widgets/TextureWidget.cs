using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Shows a texture or a part of it. Draws nothing if there is no texture.</summary>
public sealed class TextureWidget : Widget
{
    [Kept] Texture? texture;
    [Kept] Vector4 part = new(0, 0, 1, 1);

    public Texture? mainTexture
    {
        get => texture;
        set
        {
            Change(ref texture, value);
            OnResized();   // the new texture may have a different natural size
        }
    }

    /// <summary>The part of the texture that is shown: x, y from the bottom left, width and height, each from 0 to
    /// 1.</summary>
    public Vector4 uvRect
    {
        get => part;
        set => Change(ref part, value);
    }

    /// <summary>Whether to fill the rectangle without distortion, by cropping two sides of the picture. Meant for
    /// backdrops.</summary>
    public bool cover
    {
        get;
        set => Change(ref field, value);
    }

    protected override (int Width, int Height) NaturalSize => texture.Alive() ? (texture.Width, texture.Height) : (0, 0);

    internal override Texture? DrawnTexture => texture;

    internal override void BuildGeometry()
    {
        if (!texture.Alive())
            return;
        var bounds = LocalBounds;
        var half = new Vector2(part.Z, part.W) * 0.5f;
        var middle = new Vector2(part.X, part.Y) + half;
        if (cover && width > 0 && height > 0)
        {
            var stretch = Vector2.Abs(LocalSize / (half * new Vector2(texture.Width, texture.Height)));
            half *= stretch / Math.Max(stretch.X, stretch.Y);
        }
        AddQuad(new(bounds.Min.X, bounds.Min.Y), new(bounds.Max.X, bounds.Max.Y), middle - half, middle + half, VertexColor);
    }
}
