namespace Larkfield;

/// <summary>Runs an automatic test of the UI in a running client. Its child objects are the test's steps, which find
/// objects, tap them and compare what they show. Failures are logged as errors.</summary>
public class MainUnitTestController : Component
{
    const float StartDelay = 3, StepDelay = 0.1f, SkipDelay = 1;

    readonly Dictionary<string, SceneObject> go_dic = [];
    readonly Dictionary<string, string> str_dic = [];
    List<SceneObject> unit_list = [];

    // The number of test steps started so far.
    int idx;

    protected override void OnStarted() => CallLater(nameof(Begin), StartDelay);

    // Runs the steps of this UI test, unless the `ClickRecorder` is recording new ones.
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

    /// <summary>Called by each test step when it has finished.</summary>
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

    /// <summary>Restarts the automatic UI test from its first step.</summary>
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

/// <summary>Base class for a step of an automatic UI test, which `MainUnitTestController` runs in the client.
/// `StartTest` starts the step, and it must report its result exactly once.</summary>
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

/// <summary>A test step that first waits and then searches for an object until it times out.</summary>
public abstract class FindingTester : UnitTester
{
    /// <summary>How long the test step searches for the object, in seconds.</summary>
    public int duration = 10;

    /// <summary>The name or path of the object to find.</summary>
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

    /// <summary>Handles the object that was found by `find_key`. Called in every frame until it calls `End`, or the
    /// time is up.</summary>
    protected abstract void Try(SceneObject found);

    protected void End(bool result, string msg = "")
    {
        check = false;
        Report(result, msg);
    }
}
