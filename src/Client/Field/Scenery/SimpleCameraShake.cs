using System.Numerics;

namespace Larkfield;

/// <summary>Shakes an object for as long as `shakeDuration` lasts, and holds it in its place otherwise.</summary>
public sealed class SimpleCameraShake : Component
{
    /// <summary>The transform to shake; null: this object's own.</summary>
    public Transform? camTransform;

    /// <summary>Seconds left, which run down `decreaseFactor` times as fast as the clock.</summary>
    public float shakeDuration, decreaseFactor = 1;

    /// <summary>How far the object is thrown about, in metres.</summary>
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
