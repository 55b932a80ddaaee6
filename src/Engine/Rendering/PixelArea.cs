using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A rectangle of whole pixels, counted from the bottom left.</summary>
public readonly record struct PixelArea(int X, int Y, int Width, int Height)
{
    public bool IsEmpty => Width <= 0 || Height <= 0;

    /// <summary>Returns the pixels whose centres lie inside a rectangle, given as x, y, width and height.</summary>
    public static PixelArea Around(Vector4 rectangle)
    {
        var (left, bottom) = (Round(rectangle.X), Round(rectangle.Y));
        return new(left, bottom, Round(rectangle.X + rectangle.Z) - left, Round(rectangle.Y + rectangle.W) - bottom);

        static int Round(float edge) => (int)MathF.Floor(Math.Clamp(edge, -1e6f, 1e6f) + 0.5f);
    }

    public PixelArea Within(PixelArea other)
    {
        var (left, bottom) = (Math.Max(X, other.X), Math.Max(Y, other.Y));
        return new(left, bottom, Math.Min(X + Width, other.X + other.Width) - left,
            Math.Min(Y + Height, other.Y + other.Height) - bottom);
    }
}
