using System.Numerics;

namespace Larkfield;

/// <summary>A text that floats upwards from a random position near its own, and then destroys its parent.</summary>
public class TextUp : Component
{
    /// <summary>`speed`: how many UI units the text rises per second. `time`: for how many seconds it moves. `delay`:
    /// how many seconds it waits before that.</summary>
    public float speed = 1, time = 1, delay;

    /// <summary>How far from its own position the text may start, and how fast it may drift sideways. Both are random
    /// up to these limits.</summary>
    public float AwakeArea_XY, Velocity_X;
    public bool destroyOnEnd = true;
    Vector3 org;
    float h;
    double startTime;

    protected override void OnCreated() => org = Transform.LocalPosition;

    protected override void OnEnabled()
    {
        h = Within(Velocity_X);
        Transform.LocalPosition = org + new Vector3(Within(AwakeArea_XY), Within(AwakeArea_XY), 0);
    }

    static float Within(float bound) => (Random.Shared.NextSingle() * 2 - 1) * bound;

    protected override void OnStarted() => startTime = Clock.GameTime;

    protected override void OnUpdate()
    {
        var t = Clock.GameTime - startTime;
        if (t < delay)
            return;
        if (t <= delay + time)
            Transform.LocalPosition += new Vector3(h, speed, 0) * Clock.GameDelta;
        else if (destroyOnEnd)
            Object.Parent.Destroy();
        else
            Object.SetActive(false);
    }

    protected override void OnDisabled() => Object.Parent.Destroy();
}
