using System.Numerics;

namespace Larkfield;

/// <summary>Base class for developer tools that record or log where the player taps.</summary>
public abstract class TapWatcher : Component
{
    [State] public bool record;

    /// <summary>The game time in seconds when the last tap was recorded or, before the first tap, when the recording
    /// began.</summary>
    [State] public float tt;
    [State] public int idx;

    public void StartRecord() => (record, tt) = (true, (float)Clock.GameTime);
    public void EndRecord() => (record, tt) = (false, (float)Clock.GameTime);

    protected override void OnUpdate()
    {
        if (!record)
            return;
        foreach (var touch in Input.Touches)
            if (touch is { FingerId: 0, Phase: TouchPhase.Began })
                OnTap(touch.Position);
    }

    protected abstract void OnTap(Vector2 position);

    /// <summary>Returns the last five parts of the object's path: its own name and those of up to four
    /// parents.</summary>
    internal static string PathOf(SceneObject o) => string.Join('/', o.Path.Split('/').TakeLast(5));
}

/// <summary>Records the player's taps, with the pauses between them, as steps of a UI test. The steps become child
/// objects of this component's object.</summary>
public class ClickRecorder : TapWatcher
{
    protected override void OnTap(Vector2 position)
    {
        var step = Add<PositionClicker>();
        (step.wait_time, step.pos) = (TakePause(), new(position, 0));
    }

    /// <summary>Records a tap on the object `go`. The replay taps this object, even if it is then elsewhere on the
    /// screen.</summary>
    public void AddRecord(SceneObject go)
    {
        var step = Add<ObjectFindAndClicker>();
        (step.wait_time, step.duration, step.find_key) = (TakePause(), 10, PathOf(go));
    }

    T Add<T>() where T : UnitTester, new() => new SceneObject($"Record_{idx++:D4}", Object).AddComponent<T>();

    float TakePause()
    {
        var pause = (float)Clock.GameTime - tt;
        tt = (float)Clock.GameTime;
        return pause;
    }
}

/// <summary>Logs the paths of all objects under each tap. They can be used as search keys in test steps.</summary>
[UnusedHere]
public class GetPathController : TapWatcher
{
    protected override void OnTap(Vector2 position)
    {
        if (PositionClicker.FindCamera() is not { } camera)
            return;
        foreach (var hit in BoxCollider.AllHit(camera, position))
            if (hit.GetComponent<UIButtonHandler>().Alive() || hit.GetComponent<EventTrigger>().Alive()
                || hit.GetComponent<Widget>().Alive())
                Log.Error(PathOf(hit));
    }
}
