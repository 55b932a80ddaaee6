using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The point of a widget's rectangle that is placed at the widget's position.</summary>
public enum Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight }

public static class Pivots
{
    /// <summary>Returns the pivot's position in the rectangle, from (0, 0) at the bottom left to (1, 1).</summary>
    public static Vector2 Fraction(this Pivot pivot) => new((int)pivot % 3 * 0.5f, 1 - (int)pivot / 3 * 0.5f);
}
