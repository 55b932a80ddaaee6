using System.Numerics;

namespace Larkfield.Engine;

public enum NavObstacleShape { Box, Capsule }

/// <summary>An obstacle that blocks the navigation mesh at its object's position while it is enabled. Changes apply
/// from the next query on. Paths keep the same distance from it as from walls.</summary>
public sealed class NavObstacle : Component
{
    int seen;

    [field: Kept] public NavObstacleShape Shape { get; set => Set(ref field, value); }

    /// <summary>The centre of the obstacle's shape, in the object's local space.</summary>
    [field: Kept] public Vector3 Center { get; set => Set(ref field, value); }

    /// <summary>The size of the obstacle if its shape is a box.</summary>
    [field: Kept] public Vector3 Size { get; set => Set(ref field, value); } = Vector3.One;

    /// <summary>The radius and height if its shape is a capsule, which is always upright.</summary>
    [field: Kept] public float Radius { get; set => Set(ref field, value); } = 0.5f;
    [field: Kept] public float Height { get; set => Set(ref field, value); } = 2;

    static void Set<T>(ref T field, T value)
    {
        field = value;
        Navigation.MarkObstaclesChanged();
    }

    internal bool HasMoved => Transform.Revision != seen;

    internal NavHole Hole(float margin)
    {
        ref readonly var toWorld = ref Transform.LocalToWorld;
        seen = Transform.Revision;
        if (Shape == NavObstacleShape.Box)
            return NavHole.AroundBox(Center, Size, toWorld, margin);
        var scale = Vector3.Abs(Transform.WorldScale);
        var height = Height * scale.Y;
        return NavHole.AroundPillar(Vector3.Transform(Center, toWorld) - new Vector3(0, height / 2, 0), height,
            Radius * MathF.Max(scale.X, scale.Z), margin);
    }

    protected override void OnEnabled() => Navigation.Add(this);
    protected override void OnDisabled() => Navigation.Remove(this);
}
