using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Projects a material onto the scenery, for marks on uneven ground. It looks along its object's forward axis;
/// figures are never painted.</summary>
public sealed class GroundProjector : Component
{
    static readonly List<GroundProjector> all = [];

    internal static IReadOnlyList<GroundProjector> All => all;

    /// <summary>Half the height of the picture, in metres, and its width by its height.</summary>
    public float orthographicSize = 1, aspectRatio = 1;

    /// <summary>Metres before and behind its object within which things are painted.</summary>
    public float reach = 4;

    /// <summary>Layers that are painted.</summary>
    public int layers = -1;

    [Kept] Material? material;

    public Material? Material
    {
        get => material.OrNull();
        set => material = value;
    }

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    /// <summary>Leads from the world to the picture's space: -1 to 1 in x and y is the picture, in z its
    /// reach.</summary>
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
