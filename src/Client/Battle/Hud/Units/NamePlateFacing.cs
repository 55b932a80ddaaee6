using System.Numerics;

namespace Larkfield;

/// Keeps a name plate, which stands in the world, facing the field's camera at a readable size: one unit below it is about
/// one unit of the interface, however far its unit is.
public class NamePlateFacing : Component
{
    /// Metres from the camera: it shrinks to `farScale` on the way there, and isn't drawn beyond.
    public float farthest = 30, farScale = 0.75f;

    protected override void OnLateUpdate()
    {
        if (KBattleScript.s_instance.OrNull()?.mainCamera.OrNull() is not { } camera)
            return;
        var depth = camera.WorldToViewport(Transform.Position).Z;
        var metresPerUnit = 2 * depth * MathF.Tan(float.DegreesToRadians(camera.FieldOfView / 2)) / Screen.VirtualHeight;
        var size = depth <= 0 || depth > farthest ? 0 : metresPerUnit * float.Lerp(1, farScale, depth / farthest);
        Transform.Rotation = camera.Transform.Rotation;
        Transform.LocalScale = new(size / ParentScale);
    }

    float ParentScale => Object.Parent.OrNull() is { } parent
        ? MathF.Max(0.01f, Vector3.TransformNormal(Vector3.UnitY, parent.Transform.LocalToWorld).Length()) : 1;
}
