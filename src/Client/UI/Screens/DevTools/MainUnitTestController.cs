namespace Larkfield;

/// <summary>Tries out the screens of a running client: its children are steps that look for things, tap them and
/// compare what they show, one after the other. What it finds stands in the log, as errors, so that it can't be
/// overlooked.</summary>
public class MainUnitTestController : Component
{
    const float StartDelay = 3, StepDelay = 0.1f, SkipDelay = 1;

    readonly Dictionary<string, SceneObject> go_dic = [];
    readonly Dictionary<string, string> str_dic = [];
    List<SceneObject> unit_list = [];

    // The number of steps that were begun.
    int idx;

    protected override void OnStarted() => CallLater(nameof(Begin), StartDelay);

    // Begins the test, unless its steps are still being recorded.
    void Begin()
    {
        if (GetComponent<ClickRecorder>() is not { record: true })
            Collect();
    }

    void Collect()
    {
        unit_list = [.. Object.Children];
        StartNext();
    }

    void StartNext()
    {
        if (idx > 0 && unit_list[idx - 1].Alive())
            unit_list[idx - 1].SetActive(false);
        if (idx == unit_list.Count)
        {
            Log.Error("Test Success");
            return;
        }
        var step = unit_list[idx++];
        Log.Error($"Testing ({idx}/{unit_list.Count})  {step.Name}");
        if (step.GetComponent<UnitTester>().Alive())
            step.Send("StartTest");
        else
            CallLater(nameof(StartNext), SkipDelay);
    }

    /// <summary>Called by a step when it has ended.</summary>
    public void SetResult(SceneObject go, bool result, string msg)
    {
        if (result)
        {
            CallLater(nameof(StartNext), StepDelay);
            return;
        }
        Log.Error($"Result : {go.Name}  {result}  {msg}");
        Log.Error("Test Fail");
    }

    public void SaveObject(string key, SceneObject go) => go_dic[key] = go;
    public SceneObject? GetSavedObject(string key) => go_dic.GetValueOrDefault(key);
    public void SaveStringValue(string key, string val) => str_dic[key] = val;
    public string GetStringValue(string key) => str_dic.GetValueOrDefault(key, "");

    /// <summary>Runs all steps again, and those that were recorded since.</summary>
    public void Restart()
    {
        CancelCalls();
        idx = 0;
        foreach (var step in unit_list)
            if (step.Alive())
                step.SetActive(true);
        Collect();
    }
}

/// <summary>A step of the test. `StartTest` begins it, and it reports its result once.</summary>
public abstract class UnitTester : Component
{
    [State] public MainUnitTestController? mtc;

    protected override void OnCreated() => mtc = Object.Parent.OrNull()?.GetComponent<MainUnitTestController>();

    public virtual void StartTest() { }

    protected void Report(bool result, string msg = "")
    {
        if (mtc.Alive())
            mtc.SetResult(Object, result, msg);
    }
}

/// <summary>A step that waits, and then looks for an object until its time is over.</summary>
public abstract class FindingTester : UnitTester
{
    /// <summary>Seconds to look for it.</summary>
    public int duration = 10;

    /// <summary>The object's name, or its path.</summary>
    public string find_key = "";

    [State] public bool check;
    [State] public float xx;

    protected abstract float WaitTime { get; }

    public override void StartTest() => CallLater(nameof(Begin), WaitTime);

    void Begin()
    {
        xx = (float)Clock.GameTime + duration;
        check = true;
    }

    protected override void OnUpdate()
    {
        if (!check)
            return;
        if (Clock.GameTime > xx)
            End(false, "Find Time Over");
        else if (World.Find(find_key) is { } found)
            Try(found);
    }

    /// <summary>Ends the step, or leaves it to another try in the next frame.</summary>
    protected abstract void Try(SceneObject found);

    protected void End(bool result, string msg = "")
    {
        check = false;
        Report(result, msg);
    }
}
