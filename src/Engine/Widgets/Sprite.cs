using System.Numerics;

namespace Larkfield.Engine;

public enum SpriteType
{
    /// <summary>Stretches the whole sprite.</summary>
    Simple,
    /// <summary>Keeps the corners at their original size and only stretches the parts between them. For windows and
    /// buttons.</summary>
    Sliced,
    /// <summary>Repeats the sprite at its original size.</summary>
    Tiled,
    /// <summary>Shows only a part of the picture, according to `fillAmount`.</summary>
    Filled,
}

public enum FillDirection { Horizontal, Vertical, Radial90, Radial180, Radial360 }

public enum Flip { None, Horizontally, Vertically, Both }

/// <summary>Shows a picture from an atlas. Draws nothing if the name is unknown or empty. Pictures with a border are
/// drawn as `Sliced` unless the layout sets another type.</summary>
public class Sprite : ShadedWidget, ILayoutChecked
{
    [Kept] Atlas? ownAtlas;
    [Kept] string name = "";
    [Kept] SpriteType? ownType;
    [Kept] FillDirection direction;
    [Kept] float amount = 1, angle;
    [Kept] bool inverted;
    [Kept] Flip flipped;
    Vector4 part = new(0, 0, 1, 1);

    public Atlas? atlas
    {
        get => ownAtlas.Alive() ? ownAtlas : Atlas.Default;
        set => Change(ref ownAtlas, value);
    }

    public string spriteName
    {
        get => name;
        set => Change(ref name, value ?? "");
    }

    public SpriteType type
    {
        get => ownType ?? (Picture is { HasBorder: true } ? SpriteType.Sliced : SpriteType.Simple);
        set => Change(ref ownType, value);
    }

    /// <summary>The visible fraction of a filled sprite, from 0 to 1.</summary>
    public float fillAmount
    {
        get => amount;
        set => Change(ref amount, Math.Clamp(value, 0, 1));
    }

    public FillDirection fillDirection
    {
        get => direction;
        set => Change(ref direction, value);
    }

    /// <summary>Whether to fill the sprite from the opposite side.</summary>
    public bool invert
    {
        get => inverted;
        set => Change(ref inverted, value);
    }

    public Flip flip
    {
        get => flipped;
        set => Change(ref flipped, value);
    }

    /// <summary>Rotates the picture about its centre, in degrees. The object itself isn't rotated.</summary>
    public float rotationAngle
    {
        get => angle;
        set => Change(ref angle, value);
    }

    /// <summary>The part of the rectangle to draw, from (0, 0) to (1, 1). Progress bars use it to show their
    /// value.</summary>
    internal Vector4 DrawnPart
    {
        get => part;
        set => Change(ref part, value);
    }

    public AtlasSprite? Picture => atlas is { } from ? from.Find(name) : null;

    void ILayoutChecked.CheckLayout(Action<string> error)
    {
        if (name.Length > 0 && atlas is { } from && from.Find(name) == null)
            error($"The atlas {from.Name} has no sprite {name}.{TypeTable.Suggest(name, from.Sprites.Select(s => s.Name))}");
    }

    protected override (int Width, int Height) NaturalSize => Picture is { } p
        ? ((p.Width - p.OutLeft - p.OutRight) / atlas!.PixelsPerUnit,
            (p.Height - p.OutTop - p.OutBottom) / atlas.PixelsPerUnit) : (0, 0);

    internal override Texture? DrawnTexture
        => atlas is { } from ? from.Pages[from.Pages.Count > 1 ? Picture?.Page ?? 0 : 0] : null;

    internal override void BuildGeometry()
    {
        if (atlas is not { } from || from.Find(name) is not { } picture)
            return;
        var bounds = LocalBounds;
        var size = new Vector2(bounds.Size.X, bounds.Size.Y);
        var min = new Vector2(bounds.Min.X, bounds.Min.Y) + new Vector2(part.X, part.Y) * size;
        var max = new Vector2(bounds.Min.X, bounds.Min.Y) + new Vector2(part.Z, part.W) * size;
        if (min.X >= max.X || min.Y >= max.Y)
            return;
        new SpriteShape(this, from, picture, min, max).Build();
        if (angle != 0)
            TurnVertices((min + max) * 0.5f);
        if (applyGradient)
            ShadeVertices(min.Y, max.Y);
    }

    internal void Add(Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax) => AddQuad(min, max, uvMin, uvMax, VertexColor);
    internal Span<UIVertex> AddCorners() => Reserve(4);
    internal uint PlainColor => VertexColor;

    void TurnVertices(Vector2 middle)
    {
        var turn = Matrix3x2.CreateRotation(angle * MathF.PI / 180, middle);
        foreach (ref var vertex in vertices.AsSpan(0, vertexCount))
            vertex.Position = new(Vector2.Transform(new(vertex.Position.X, vertex.Position.Y), turn), 0);
    }

    void ShadeVertices(float from, float to)
    {
        foreach (ref var vertex in vertices.AsSpan(0, vertexCount))
            vertex.Color = Pack(Vector4.Lerp(gradientBottom, gradientTop,
                (vertex.Position.Y - from) / (to - from)) * (color * Tint) with { W = 1 });
    }
}
