using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Converts between glTF and the engine. glTF is right-handed with linear colours; the engine is left-handed
/// with sRGB colours.</summary>
static class GltfSpace
{
    public static Vector3 Turn(Vector3 v) => v with { X = -v.X };
    public static Quaternion Turn(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    public static Matrix4x4 Turn(Matrix4x4 m)
    {
        var mirror = Matrix4x4.CreateScale(-1, 1, 1);
        return mirror * m * mirror;
    }

    public static Vector4 ToScreen(Vector4 linear) => new(ToScreen(linear.X), ToScreen(linear.Y), ToScreen(linear.Z), linear.W);
    public static Vector4 ToLinear(Vector4 screen) => new(ToLinear(screen.X), ToLinear(screen.Y), ToLinear(screen.Z), screen.W);

    static float ToScreen(float c) => c <= 0.0031308f ? c * 12.92f : 1.055f * MathF.Pow(c, 1 / 2.4f) - 0.055f;
    static float ToLinear(float c) => c <= 0.04045f ? c / 12.92f : MathF.Pow((c + 0.055f) / 1.055f, 2.4f);
}
