using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Shakes a camera at random. Events of a cut scene's clip start and stop it.</summary>
[UnusedHere]
public class CameraShake : Component
{
    public enum SHAKETYPE { UPDOWN, LEFTRIGHT, ULRB, TYPEEND }

    public Transform?[] m_Camera = [];

    /// <summary>Index in `m_Camera` of the camera to shake. A float, so that a clip can animate it.</summary>
    public float m_iCameraNumber;
    public float shakeAmount = 0.7f;

    /// <summary>The seconds between two movements of the shaking camera.</summary>
    public float m_Speed;

    readonly bool[] stops = new bool[(int)SHAKETYPE.TYPEEND];

    Transform? Shaken => m_Camera.ElementAtOrDefault((int)m_iCameraNumber);

    public void ShakeStart(int type)
    {
        if (type is < 0 or >= (int)SHAKETYPE.TYPEEND || Shaken.OrNull() is not { } shaken)
            return;
        var axes = (SHAKETYPE)type switch
        {
            SHAKETYPE.UPDOWN => Vector3.UnitY,
            SHAKETYPE.LEFTRIGHT => Vector3.UnitX,
            _ => new(1, 1, 0),
        };
        StartRoutine(Shake(type, axes));
        shaken.LocalPosition = default;
    }

    public void ShakeEnd(int type)
    {
        if (type is >= 0 and < (int)SHAKETYPE.TYPEEND)
            stops[type] = true;
    }

    protected override void OnCreated() => m_iCameraNumber = 0;

    static Vector3 InsideUnitSphere()
    {
        Vector3 point;
        do
            point = new(Any(), Any(), Any());
        while (point.LengthSquared() > 1);
        return point;

        static float Any() => Random.Shared.NextSingle() * 2 - 1;
    }

    IEnumerator Shake(int type, Vector3 axes)
    {
        while (!stops[type])
        {
            Shaken.OrNull()?.LocalPosition = InsideUnitSphere() * shakeAmount * axes;
            yield return new WaitSeconds(m_Speed);
        }
        stops[type] = false;
    }
}
