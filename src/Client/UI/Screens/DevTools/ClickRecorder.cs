using System.Numerics;

namespace Larkfield;

/// Writes down taps, or what they hit, while it records.
public abstract class TapWatcher : Component
{
    [State] public bool record;

    /// The game time of the last record.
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

    /// The object's name with those of the four above it.
    internal static string PathOf(SceneObject o) => string.Join('/', o.Path.Split('/').TakeLast(5));
}

/// Makes steps of the player's taps, with the pauses between them. On the object of a test they are its steps.
public class ClickRecorder : TapWatcher
{
    protected override void OnTap(Vector2 position)
    {
        var step = Add<PositionClicker>();
        (step.wait_time, step.pos) = (TakePause(), new(position, 0));
    }

    /// A tap on this object, wherever it is then.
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

/// Logs the paths of what lies under each tap, for steps that look for objects.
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
