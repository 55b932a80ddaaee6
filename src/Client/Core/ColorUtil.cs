using System.Numerics;

namespace Larkfield;

public static class ColorUtil
{
    /// <summary>"RRGGBB", as the colour markup of labels takes it.</summary>
    public static string GetHexaDecimal(Vector4 c) => $"{(int)(c.X * 255):X2}{(int)(c.Y * 255):X2}{(int)(c.Z * 255):X2}";
}
