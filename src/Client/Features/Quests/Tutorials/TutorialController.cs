namespace Larkfield;

/// <summary>
/// Shows the steps of a tutorial one after the other, and destroys the tutorial after the last. The steps are the
/// children of this object, except those whose names begin with "_".
///
/// A step sends the message `NextScene` to this object to advance, and may do so while it is still being activated.
/// </summary>
public class TutorialController : Component
{
    [State] public List<SceneObject> s_list = [];
    [State] public int idx;
    [State] public bool started;

    // The tutorial steps to show next, in order; null stands for the step after the current one. They wait until the
    // current step is fully activated, so that all its components run.
    readonly Queue<SceneObject?> asked = new();
    bool isMoving;

    /// <summary>Hides all steps at first, so that none of them starts before its turn.</summary>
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

    // Runs `first`, then all step changes that were requested in the meantime.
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
            // The tutorial is complete. Without this call, it would be logged as skipped.
            GetComponent<TutorialCloser>().OrNull()?.SetForceOff();
            Object.Destroy();
            return;
        }
        if (i != idx)
            s_list[idx].SetActive(false);
        idx = i;
        s_list[i].SetActive(true);
    }
}

/// <summary>A step that ends after `delay` seconds.</summary>
public class TutorialTimer : Component
{
    public float delay = 3;

    protected override void OnEnabled() => CallLater(nameof(End), delay);

    /// <summary>Cancels the timer, because a tap can end the tutorial step before its time is up.</summary>
    protected override void OnDisabled() => CancelCalls(nameof(End));

    void End()
    {
        if (GetComponentAbove<Panel>() is { alpha: 0 })
            // restart the timer: a dialog hid the tutorial, so the player couldn't read the step
            CallLater(nameof(End), delay);
        else
            Object.Parent.OrNull()?.Send(nameof(TutorialController.NextScene));
    }
}
