using System.Numerics;

namespace Larkfield;

[UnusedHere]
public class ChangeLayerPositionUtil : Component
{
    public SceneObject?[]? targets;
    public Vector3 Distance;

    /// <summary>Moves the targets by `Distance`. Repeated calls move them further.</summary>
    public void ChangePosition()
    {
        foreach (var target in targets ?? [])
            if (target.Alive())
                target.Transform.LocalPosition += Distance;
    }

    /// <summary>Switches the picture of the main camera between greyscale and colour.</summary>
    public void SetGray()
    {
        if (World.Find("Main Camera") is not { } camera)
            return;
        if (camera.GetComponents<ColorCorrection>().Find(c => c.saturation == 0) is { } effect)
            effect.Enabled = !effect.Enabled;
        else
            camera.AddComponent<ColorCorrection>().saturation = 0;
    }
}
