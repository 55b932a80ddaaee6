using System.Numerics;

namespace Larkfield;

/// <summary>Moves a popup back onto the screen if it extends beyond the right or top edge.</summary>
[UnusedHere]
public class InCameraController : Component
{
    Vector3 defaultLocalPos;

    protected override void OnCreated() => defaultLocalPos = Transform.LocalPosition;

    protected override void OnEnabled()
    {
        if (EventCamera.Main is not { } cam || Object.GetComponentBelow<Widget>() is not { } widget)
            return;
        var size = new Vector3(widget.LocalSize, 0);
        var corner = defaultLocalPos + size;
        var seen = cam.Camera.WorldToViewport(Object.Parent.Alive() ? Object.Parent.Transform.ToWorld(corner) : corner);
        Transform.LocalPosition = defaultLocalPos - size * new Vector3(seen.X >= 1 ? 1 : 0, seen.Y >= 1 ? 1 : 0, 0);
    }
}
