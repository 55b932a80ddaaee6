namespace Larkfield;

/// <summary>
/// Shows the steps of a tutorial one after the other, and ends it after the last. The steps are the children of its
/// object, but for those whose names begin with "_": these stay as they are.
///
/// A step moves on by the message NextScene to this object, also while it is being shown.
/// </summary>
public class TutorialController : Component
{
    [State] public List<SceneObject> s_list = [];
    [State] public int idx;
    [State] public bool started;

    // Requested steps in order; null: the next one. They wait until the present step is fully shown, so that all its
    // components run and short steps don't nest.
    readonly Queue<SceneObject?> asked = new();
    bool isMoving;

    /// <summary>Hides the steps before their own hooks run.</summary>
    protected override void OnCreated() => HideSteps();

    protected override void OnStarted()
    {
        started = true;
        InitScene();
    }

    protected override void OnEnabled()
    {
        if (started)
            InitScene();
    }

    void HideSteps()
    {
        s_list = [.. Object.Children.Where(child => !child.Name.StartsWith('_'))];
        foreach (var step in s_list)
            step.SetActive(false);
    }

    void InitScene()
    {
        HideSteps();
        idx = 0;
        asked.Clear();
        Guard(() => Show(0));
    }

    public void NextScene() => Go(null);

    public void GeScene(SceneObject go)
    {
        if (s_list.Contains(go))
            Go(go);
    }

    void Go(SceneObject? step)
    {
        asked.Enqueue(step);
        if (!isMoving)
            Guard(() => { });
    }

    // Runs the action and then all moves that were asked for meanwhile.
    void Guard(Action first)
    {
        isMoving = true;
        try
        {
            first();
            while (this.Alive() && asked.TryDequeue(out var step))
                Show(step.Alive() ? s_list.IndexOf(step) : idx + 1);
        }
        finally
        {
            isMoving = false;
        }
    }

    void Show(int i)
    {
        if (i >= s_list.Count)
        {
            GetComponent<TutorialCloser>().OrNull()?.SetForceOff();   // marks the end as reached, and not as a skip
            Object.Destroy();
            return;
        }
        if (i != idx)
            s_list[idx].SetActive(false);
        idx = i;
        s_list[i].SetActive(true);
    }
}

/// <summary>A step that ends by itself.</summary>
public class TutorialTimer : Component
{
    public float delay = 3;

    protected override void OnEnabled() => CallLater(nameof(End), delay);

    /// <summary>Cancels the step's end: a tap may have ended it before its time.</summary>
    protected override void OnDisabled() => CancelCalls(nameof(End));

    void End()
    {
        if (GetComponentAbove<Panel>() is { alpha: 0 })
            // starts the time anew: while a dialog hid the tutorial, nobody could read the step
            CallLater(nameof(End), delay);
        else
            Object.Parent.OrNull()?.Send(nameof(TutorialController.NextScene));
    }
}
