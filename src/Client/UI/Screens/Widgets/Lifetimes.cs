namespace Larkfield;

/// <summary>Keeps its object when another scene is loaded, until the return to the title screen. If an object with the
/// same `cacheKey` is already being kept, this one is destroyed.</summary>
public class DontDestroyObject : Component
{
    /// <summary>The `cacheKey` of each object that is being kept while other scenes are loaded.</summary>
    internal static readonly HashSet<string> objectRegistered = [];

    [ResetAt(Moment.Exit)]
    static void Forget() => objectRegistered.Clear();

    public bool in_use = true;

    /// <summary>Identifies the object among those that are kept when the scene changes; by default, its name. If
    /// another object with the same key is already kept, this one is destroyed.</summary>
    public string cacheKey = "";
    bool isRegistered;

    protected override void OnCreated()
    {
        if (!in_use)
            return;
        if (cacheKey == "")
            cacheKey = Object.Name;
        isRegistered = objectRegistered.Add(cacheKey);
        if (isRegistered)
            World.Keep(Object);
        else
            Object.Destroy();
    }

    public void DestoryThis()
    {
        if (in_use)
            Object.Destroy();
    }

    protected override void OnDestroyed()
    {
        if (isRegistered)
            objectRegistered.Remove(cacheKey);
    }
}

/// <summary>Keeps its object across scene loads until the return to the title.</summary>
public class DontDestroyObjectR : Component
{
    protected override void OnCreated() => World.Keep(Object);
}

/// <summary>Destroys its object after some time, or when it is hidden.</summary>
public class Self_destroy : Component
{
    /// <summary>The lifetime in seconds, and its maximum random deviation.</summary>
    public float LifeTime, Variation;

    /// <summary>Whether to hide the object at the end of its lifetime instead of destroying it.</summary>
    public bool InActive;

    protected override void OnStarted()
    {
        var seconds = LifeTime + Variation * (Random.Shared.NextSingle() * 2 - 1);
        CallLater(InActive ? nameof(Hide) : nameof(End), seconds);
    }

    void Hide() => Object.SetActive(false);
    public void End() => Object.Destroy();

    protected override void OnDisabled()
    {
        if (!InActive)
            End();
    }
}

/// <summary>Hides its object `duration` seconds of real time after it is shown.</summary>
[UnusedHere]
public class DelayedInactiveScript : Component
{
    public float duration;

    /// <summary>Whether to restart the object's animation each time it is shown.</summary>
    public bool forcePlayAnimation;

    double start;
    ClipPlayer? ani;

    protected override void OnCreated() => ani = GetComponent<ClipPlayer>();

    protected override void OnEnabled()
    {
        start = Clock.RealTime;
        if (!forcePlayAnimation || !ani.Alive())
            return;
        ani.Stop();
        ani.Play();
    }

    protected override void OnUpdate()
    {
        if (Clock.RealTime - start >= duration)
            Object.SetActive(false);
    }
}

/// <summary>Names the pivot, a point of a unit's model, to which this object is attached. If `pivotAt` is empty, the
/// caller's default applies.</summary>
public class PivotAt : Component
{
    public string pivotAt = "";

    public static string GetPivot(Component component, string defaultPivot) => GetPivot(component.Object, defaultPivot);

    public static string GetPivot(SceneObject o, string defaultPivot)
        => o.GetComponent<PivotAt>() is { } own && own.pivotAt.Trim() is { Length: > 0 } name ? name : defaultPivot;
}
