using System.Numerics;

namespace Larkfield;

public static class ColorUtil
{
    /// <summary>Formats the colour as "RRGGBB", for the markup of labels.</summary>
    public static string GetHexaDecimal(Vector4 c) => $"{(int)(c.X * 255):X2}{(int)(c.Y * 255):X2}{(int)(c.Z * 255):X2}";
}
