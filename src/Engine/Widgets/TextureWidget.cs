using System.Numerics;

namespace Larkfield.Engine;

/// Shows a whole texture, or a part of it. Without one it draws nothing.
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
            OnResized();   // the natural size may be another
        }
    }

    /// The part that is shown: x, y from the bottom left, width and height, each from 0 to 1.
    public Vector4 uvRect
    {
        get => part;
        set => Change(ref part, value);
    }

    protected override (int Width, int Height) NaturalSize => texture.Alive() ? (texture.Width, texture.Height) : (0, 0);

    internal override Texture? DrawnTexture => texture;

    internal override void BuildGeometry()
    {
        if (!texture.Alive())
            return;
        var bounds = LocalBounds;
        AddQuad(new(bounds.Min.X, bounds.Min.Y), new(bounds.Max.X, bounds.Max.Y), new(part.X, part.Y), new(part.X + part.Z, part.Y + part.W), VertexColor);
    }
}
