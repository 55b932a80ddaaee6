using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Builds the quads that draw one sprite in a rectangle.</summary>
readonly ref struct SpriteShape
{
    // Widths at the four sides of a sprite, such as those of its border, in layout units.
    readonly record struct Sides(float Left, float Right, float Top, float Bottom);

    readonly Sprite sprite;
    // `size` is the picture's size in pixels, divided by the atlas's `PixelsPerUnit`.
    readonly Vector2 min, max, uvMin, uvMax, size;
    readonly Sides border;

    public SpriteShape(Sprite sprite, Atlas atlas, AtlasSprite picture, Vector2 min, Vector2 max)
    {
        this.sprite = sprite;
        var unit = 1f / atlas.PixelsPerUnit;
        size = new Vector2(picture.Width, picture.Height) * unit;
        // Rows of the texture are counted from the top, but texture coordinates from the bottom.
        var page = atlas.TextureOf(picture);
        uvMin = new(picture.X / (float)page.Width, 1 - (picture.Y + picture.Height) / (float)page.Height);
        uvMax = new((picture.X + picture.Width) / (float)page.Width, 1 - picture.Y / (float)page.Height);
        border = new(picture.Left * unit, picture.Right * unit, picture.Top * unit, picture.Bottom * unit);
        var over = new Sides(picture.OutLeft * unit, picture.OutRight * unit, picture.OutTop * unit, picture.OutBottom * unit);
        if (sprite.flip is Flip.Horizontally or Flip.Both)
        {
            (uvMin.X, uvMax.X) = (uvMax.X, uvMin.X);
            (border, over) = (border with { Left = border.Right, Right = border.Left }, over with
            {
                Left = over.Right,
                Right = over.Left
            });
        }
        if (sprite.flip is Flip.Vertically or Flip.Both)
        {
            (uvMin.Y, uvMax.Y) = (uvMax.Y, uvMin.Y);
            (border, over) = (border with { Top = border.Bottom, Bottom = border.Top }, over with
            {
                Top = over.Bottom,
                Bottom = over.Top
            });
        }
        this.min = min - new Vector2(over.Left, over.Bottom);
        this.max = max + new Vector2(over.Right, over.Top);
    }

    public void Build()
    {
        switch (sprite.type)
        {
            case SpriteType.Sliced: BuildSliced(); break;
            case SpriteType.Tiled: BuildTiled(); break;
            case SpriteType.Filled: BuildFilled(); break;
            default: sprite.Add(min, max, uvMin, uvMax); break;
        }
    }

    void BuildSliced()
    {
        // If the rectangle is smaller than both borders together, shrink them, so that they don't overlap.
        var across = Math.Min(1, (max.X - min.X) / Math.Max(1, border.Left + border.Right));
        var up = Math.Min(1, (max.Y - min.Y) / Math.Max(1, border.Top + border.Bottom));
        ReadOnlySpan<float> x = [min.X, min.X + border.Left * across, max.X - border.Right * across, max.X];
        ReadOnlySpan<float> y = [min.Y, min.Y + border.Bottom * up, max.Y - border.Top * up, max.Y];
        var uv = (uvMax - uvMin) / size;
        ReadOnlySpan<float> u = [uvMin.X, uvMin.X + border.Left * uv.X, uvMax.X - border.Right * uv.X, uvMax.X];
        ReadOnlySpan<float> v = [uvMin.Y, uvMin.Y + border.Bottom * uv.Y, uvMax.Y - border.Top * uv.Y, uvMax.Y];
        for (var row = 0; row < 3; row++)
            for (var column = 0; column < 3; column++)
                if (x[column + 1] > x[column] && y[row + 1] > y[row])
                    sprite.Add(new(x[column], y[row]), new(x[column + 1], y[row + 1]), new(u[column], v[row]),
                        new(u[column + 1], v[row + 1]));
    }

    void BuildTiled()
    {
        var tile = Vector2.Max(size, Vector2.One);
        for (var y = max.Y; y > min.Y; y -= tile.Y)
            for (var x = min.X; x < max.X; x += tile.X)
            {
                var shown = Vector2.Min(tile, new(max.X - x, y - min.Y));
                var part = shown / tile;
                var uvEnd = new Vector2(float.Lerp(uvMin.X, uvMax.X, part.X), float.Lerp(uvMax.Y, uvMin.Y, part.Y));
                sprite.Add(new(x, y - shown.Y), new(x + shown.X, y), new(uvMin.X, uvEnd.Y), new(uvEnd.X, uvMax.Y));
            }
    }

    void BuildFilled()
    {
        var amount = sprite.fillAmount;
        if (amount <= 0)
            return;
        switch (sprite.fillDirection)
        {
            case FillDirection.Horizontal:
                AddPart(sprite.invert ? new(1 - amount, 0) : default, sprite.invert ? Vector2.One : new(amount, 1));
                break;
            case FillDirection.Vertical:
                AddPart(sprite.invert ? new(0, 1 - amount) : default, sprite.invert ? Vector2.One : new(1, amount));
                break;
            case FillDirection.Radial90:
                BuildRadial(Vector2.Zero, sprite.invert ? 0 : 90, 90);
                break;
            case FillDirection.Radial180:
                BuildRadial(new(0.5f, 0), sprite.invert ? 0 : 180, 180);
                break;
            default:
                BuildRadial(new(0.5f, 0.5f), 90, 360);
                break;
        }
    }

    // Adds a part of the rectangle, filled with the same part of the picture. `from` and `to` are its corners, as
    // fractions from (0, 0) to (1, 1).
    void AddPart(Vector2 from, Vector2 to) => sprite.Add(Position(from), Position(to), UV(from), UV(to));

    Vector2 Position(Vector2 at) => min + (max - min) * at;
    Vector2 UV(Vector2 at) => uvMin + (uvMax - uvMin) * at;

    // Adds a fan of triangles around a point, starting at an angle in degrees. It runs clockwise, or counterclockwise
    // if the sprite is inverted.
    void BuildRadial(Vector2 center, float start, float whole)
    {
        var direction = sprite.invert ? 1 : -1;
        var end = whole * sprite.fillAmount;
        var from = Edge(center, start);
        for (var swept = 0f; swept < end;)
        {
            var next = Math.Min(end, NextCorner(center, start, swept, direction));
            var to = Edge(center, start + direction * next);
            AddTriangle(center, from, to);
            (swept, from) = (next, to);
        }
    }

    // Returns the angle from `center` to the rectangle's next corner beyond the angle `swept`. Angles are in degrees,
    // measured from `start`.
    static float NextCorner(Vector2 center, float start, float swept, int direction)
    {
        var best = float.MaxValue;
        for (var i = 0; i < 4; i++)
        {
            var corner = new Vector2(i & 1, i >> 1) - center;
            if (corner == default)
                continue;
            var angle = MathF.Atan2(corner.Y, corner.X) * 180 / MathF.PI;
            var distance = Angles.Wrap((angle - start) * direction);
            if (distance > swept + 0.01f)
                best = Math.Min(best, distance);
        }
        return best;
    }

    // Returns the point where a line from `center` at this angle meets the edge of the unit square.
    static Vector2 Edge(Vector2 center, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        var across = MathF.Abs(cos) < 1e-5f ? float.MaxValue : ((cos > 0 ? 1 : 0) - center.X) / cos;
        var up = MathF.Abs(sin) < 1e-5f ? float.MaxValue : ((sin > 0 ? 1 : 0) - center.Y) / sin;
        return Vector2.Clamp(center + new Vector2(cos, sin) * Math.Min(across, up), Vector2.Zero, Vector2.One);
    }

    void AddTriangle(Vector2 a, Vector2 b, Vector2 c)
    {
        var corners = sprite.AddCorners();
        var color = sprite.PlainColor;
        corners[0] = new(new(Position(a), 0), UV(a), color);
        corners[1] = new(new(Position(b), 0), UV(b), color);
        corners[2] = new(new(Position(c), 0), UV(c), color);
        corners[3] = corners[2];
    }
}
