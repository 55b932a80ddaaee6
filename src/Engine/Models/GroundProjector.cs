using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Projects a material onto the scenery, for example a marker on uneven ground. It projects along the object's
/// forward axis, but not onto characters.</summary>
public sealed class GroundProjector : Component
{
    static readonly List<GroundProjector> all = [];

    internal static IReadOnlyList<GroundProjector> All => all;

    /// <summary>Half the height of the projected image in metres, and its ratio of width to height.</summary>
    public float orthographicSize = 1, aspectRatio = 1;

    /// <summary>How far the projection extends before and behind the object, in metres.</summary>
    public float reach = 4;

    /// <summary>A bit mask of the layers on which the image is projected; -1 for all layers.</summary>
    public int layers = -1;

    [Kept] Material? material;

    public Material? Material
    {
        get => material.OrNull();
        set => material = value;
    }

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>The matrix from world space to the projection's space, in which the image and its depth range from -1
    /// to 1.</summary>
    internal Matrix4x4 WorldToPicture
    {
        get
        {
            var turn = Quaternion.Conjugate(Transform.Rotation);
            var size = Math.Max(1e-3f, orthographicSize);
            return Matrix4x4.CreateTranslation(-Transform.Position) * Matrix4x4.CreateFromQuaternion(turn)
                * Matrix4x4.CreateScale(1 / (size * Math.Max(1e-3f, aspectRatio)), 1 / size, 1 / Math.Max(1e-3f, reach));
        }
    }
}
