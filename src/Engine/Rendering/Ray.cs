using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A ray in world space. Its direction must have a length of 1.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}
