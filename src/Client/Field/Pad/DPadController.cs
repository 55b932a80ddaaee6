using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>The on-screen direction pad. The knob follows a finger, and the base moves along when the finger leaves
/// its radius. Without a finger, the keys W, A, S, D and the arrow keys move the knob.
///
/// It updates when `hitPosWithKey` is read, at most once per frame. Its object needs a box collider.</summary>
public class DPadController : Component
{
    const float FullPush = 100;

    /// <summary>Whether the player can steer the hero with the on-screen direction pad now.</summary>
    public static bool isAvailable = true;

    /// <summary>The direction pad that is currently enabled, or null.</summary>
    public static DPadController? instance;

    /// <summary>The parts of the on-screen pad: the knob that the finger moves, and the base below it.</summary>
    public SceneObject? stick, bg;
    public float radius = 60;

    /// <summary>The area in which the base (`bg`) of the on-screen direction pad can follow the finger, relative to
    /// this object.</summary>
    public Vector2 max = new(300, 300), min = new(-100, -100);

    int lastFrameCount;
    Vector2? hitPos;
    IEnumerator? it;
    Vector3 origPos;
    BoxCollider? coll;
    VLTouch? txx;

    /// <summary>How far the player pushes the on-screen direction pad, by touch or with keys, from -100 to 100 on each
    /// axis. Null while he doesn't use it.</summary>
    public static Vector2? hitPosWithKey
    {
        get
        {
            if (!isAvailable)
                return null;
            VLTouch.UpdateInput();
            if (!instance.Alive())
                return null;
            if (instance.lastFrameCount != Clock.Frame)
            {
                instance.lastFrameCount = Clock.Frame;
                instance.UpdateX();
            }
            return instance.hitPos;
        }
    }

    /// <summary>Returns the direction in the field in which the player pushes the direction pad, in degrees from the x
    /// axis towards the z axis. Null if the pad isn't used.</summary>
    public static float? Angle(Camera? camera)
    {
        if (hitPosWithKey is not { } push || !camera.Alive())
            return null;
        var yaw = Angles.ToRotation(new(0, camera.Transform.LocalEuler.Y, 0));
        var direction = Vector3.Transform(new Vector3(push.X, 0, push.Y), yaw);
        return float.RadiansToDegrees(MathF.Atan2(direction.Z, direction.X));
    }

    public void UpdateX() => it?.MoveNext();

    protected override void OnCreated()
    {
        origPos = bg!.Transform.LocalPosition;
        coll = GetComponent<BoxCollider>();
    }

    protected override void OnEnabled()
    {
        instance = this;
        it = Track();
    }

    protected override void OnDisabled()
    {
        if (ReferenceEquals(instance, this))
            instance = null;
        txx?.phase = TouchPhase.Canceled;
        it = null;
        Release();
    }

    IEnumerator Track()
    {
        if (!coll.Alive())
        {
            Log.Error("No Collider");
            yield break;
        }
        while (true)
        {
            if (txx != null && txx.IsEnd())
                Release();
            var camera = EventCamera.Find(Object.Layer).OrNull()?.Camera;
            if (camera.Alive() && (txx ??= FindNewTouch(camera)) is { } touch)
                FollowTouch(camera.ScreenToWorld(new(touch.pos, 0)));
            else
                FollowKeys();
            yield return null;
        }
    }

    // Finds a new touch on this pad. Ignores touches on other widgets that cover the pad.
    VLTouch? FindNewTouch(Camera camera)
    {
        if (KBattleScript.cutsceneCount > 0)
            return null;
        foreach (var touch in VLTouch.getNew())
        {
            var front = Pointers.ObjectAt(touch.pos);
            if (front.Alive() ? front == Object : coll!.Raycast(camera.ScreenRay(touch.pos), float.MaxValue, out _))
                return touch;
        }
        return null;
    }

    void FollowTouch(Vector3 worldPoint)
    {
        var fromBase = bg!.Transform.ToLocal(worldPoint).AsVector2();
        hitPos = WithinRim(fromBase) / radius * FullPush;

        var point = Transform.ToLocal(worldPoint).AsVector2();
        var center = bg.Transform.LocalPosition.AsVector2();
        var offset = WithinRim(point - center);
        if (Vector2.Distance(point, center) > radius)
            center = Vector2.Clamp(point - offset, min, max);
        bg.Transform.LocalPosition = new(center, origPos.Z);
        stick!.Transform.LocalPosition = new(center + offset, 0);
    }

    Vector2 WithinRim(Vector2 offset) => offset.Length() > radius ? Vector2.Normalize(offset) * radius : offset;

    void FollowKeys()
    {
        var direction = new Vector2(
            Held(Key.D, Key.Right) - Held(Key.A, Key.Left),
            Held(Key.W, Key.Up) - Held(Key.S, Key.Down));
        if (direction == Vector2.Zero || KBattleScript.cutsceneCount > 0)
        {
            Release();
            return;
        }
        direction = Vector2.Normalize(direction);
        hitPos = direction * FullPush;
        stick!.Transform.LocalPosition = new(origPos.AsVector2() + direction * radius, 0);
    }

    static int Held(Key letter, Key arrow) => FieldInput.IsHeld(letter) || FieldInput.IsHeld(arrow) ? 1 : 0;

    void Release()
    {
        txx = null;
        hitPos = null;
        if (bg.Alive())
            bg.Transform.LocalPosition = origPos;
        if (stick.Alive())
            stick.Transform.LocalPosition = Vector3.Zero;
    }
}
