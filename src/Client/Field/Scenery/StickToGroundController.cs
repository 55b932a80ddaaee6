namespace Larkfield;

/// <summary>Tracks the height of the ground below its object. It does not move the object.</summary>
public sealed class StickToGroundController : Component
{
    const int Attempts = 10;
    const float FirstRadius = 2, LastRadius = 32;

    [State] public float lastZ;

    /// <summary>Returns the height of the ground at a point, or `y` if there is none. `last` is the unit's previous
    /// height, which tells whether it is on a bridge or below it.</summary>
    public static float GetGround(float x, float y, float z, float last)
    {
        var (probe, radius) = (y, FirstRadius);
        for (var attempt = 0; attempt < Attempts && radius <= LastRadius; attempt++)
        {
            if (!Navigation.Sample(new(x, probe, z), radius, out var ground))
                radius *= 2;
            else if (ground.Y <= probe || Math.Abs(ground.Y - last) < 1)
                return ground.Y;
            else
                probe += (ground.Y - probe) * 0.9f;
        }
        return y;
    }

    public static float GetGround(System.Numerics.Vector3 position, float last)
        => GetGround(position.X, position.Y, position.Z, last);

    protected override void OnLateUpdate() => lastZ = GetGround(Transform.Position, lastZ);
}
