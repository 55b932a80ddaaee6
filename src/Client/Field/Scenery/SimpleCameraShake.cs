using System.Numerics;

namespace Larkfield;

/// <summary>Shakes an object while `shakeDuration` is above 0, and keeps it at its original position
/// otherwise.</summary>
[UnusedHere]
public sealed class SimpleCameraShake : Component
{
    /// <summary>The transform to shake. If null, this object's own is used.</summary>
    public Transform? camTransform;

    /// <summary>For how many seconds the object still shakes. A `decreaseFactor` of 2 halves this time.</summary>
    public float shakeDuration, decreaseFactor = 1;

    /// <summary>How far the camera moves while it shakes, in metres at most.</summary>
    public float shakeAmount = 0.7f;

    Vector3 originalPos;

    protected override void OnCreated() => camTransform = camTransform.OrNull() ?? Transform;

    protected override void OnEnabled() => originalPos = camTransform!.LocalPosition;

    protected override void OnUpdate()
    {
        if (!camTransform.Alive())
            return;
        camTransform.LocalPosition = shakeDuration > 0 ? originalPos + PointInUnitSphere() * shakeAmount : originalPos;
        shakeDuration = Math.Max(0, shakeDuration - Clock.GameDelta * decreaseFactor);
    }

    static Vector3 PointInUnitSphere()
    {
        while (true)
        {
            var point = new Vector3(Random.Shared.NextSingle(), Random.Shared.NextSingle(),
                Random.Shared.NextSingle()) * 2 - Vector3.One;
            if (point.LengthSquared() <= 1)
                return point;
        }
    }
}
