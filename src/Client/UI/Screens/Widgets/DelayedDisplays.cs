using System.Collections;

namespace Larkfield;

/// <summary>Shows objects while the lists in `DetectTargets` keep changing, and hides them `DelayTime` seconds after
/// the last change.</summary>
[UnusedHere]
public class VLDelayHideChecker : Component
{
    /// <summary>The lists to watch. A list has changed when its grid or table is laid out again.</summary>
    public SceneObject?[]? DetectTargets;
    public float DelayTime = 1;

    /// <summary>The objects to hide when no list in `DetectTargets` has changed for `DelayTime` seconds. The next
    /// change shows `toggleObjects` again, but not `hideObjects`.</summary>
    public SceneObject?[]? toggleObjects, hideObjects;
    Routine? delayCo;

    protected override void OnEnabled() => Listen(true);

    protected override void OnDisabled()
    {
        Listen(false);
        delayCo?.Stop();
    }

    void Listen(bool on)
    {
        if (DetectTargets == null)
        {
            Log.Error("No DetectTarget");
            return;
        }
        foreach (var target in DetectTargets)
        {
            if (!target.Alive())
                continue;
            if (target.GetComponent<UIGrid>() is { } grid)
                grid.onReposition = on ? grid.onReposition + StartCheck : grid.onReposition - StartCheck;
            if (target.GetComponent<Table>() is { } table)
                table.onReposition = on ? table.onReposition + StartCheck : table.onReposition - StartCheck;
        }
    }

    public void StartCheck()
    {
        if (!Object.ActiveInHierarchy)
            return;
        Each(toggleObjects, Show);
        delayCo?.Stop();
        delayCo = StartRoutine(HideLater());
    }

    IEnumerator HideLater()
    {
        yield return new WaitSeconds(DelayTime);
        Each(hideObjects, Hide);
        Each(toggleObjects, Hide);
    }

    public void HideObjectActive() => Each(hideObjects, Show);

    static void Each(SceneObject?[]? objects, Action<SceneObject> act)
    {
        foreach (var o in objects ?? [])
            if (o.Alive())
                act(o);
    }

    static void Show(SceneObject o)
    {
        if (!TryFade(o, 1, 1))
            o.SetActive(true);
    }

    static void Hide(SceneObject o)
    {
        if (!TryFade(o, null, 0))
            o.SetActive(false);
    }

    // Fades an object to the opacity `to`. If `from` is null, the fade starts at the current opacity.
    static bool TryFade(SceneObject o, float? from, float to)
    {
        if (o.GetComponent<TweenAlpha>() is not { } tween)
            return false;
        (tween.from, tween.to) = (from ?? tween.value, to);
        tween.ResetToBeginning();
        tween.PlayForward();
        return true;
    }
}

/// <summary>Shows or hides other objects some time after this object was shown. Until then, they have the opposite
/// state.</summary>
public class VLDelayDisplayer : Component
{
    public float DelayTime = 1;

    /// <summary>Whether the objects appear after the delay. Otherwise, they disappear then.</summary>
    public bool show = true;
    public SceneObject? targetObject;

    /// <summary>The path of a second object to show or hide, such as "Window/Ok". The path can begin at any active
    /// object in the scene.</summary>
    public string path = "";

    /// <summary>If true, `targetObject` and the object at `path` change when this object is hidden. If false, they
    /// change `DelayTime` seconds after it was shown.</summary>
    public bool triger_disable;

    /// <summary>Whether to act only the first time that this object is shown.</summary>
    public bool forOnce;

    protected override void OnEnabled()
    {
        if (!forOnce)
            Begin();
    }

    protected override void OnStarted()
    {
        if (forOnce)
            Begin();
    }

    protected override void OnDisabled()
    {
        if (triger_disable)
            Display(show);
    }

    void Begin()
    {
        Display(!show);
        if (!triger_disable)
            VLUtil.Invoke2(this, () => Display(show), DelayTime, "");
    }

    void Display(bool on)
    {
        if (targetObject.Alive())
            targetObject.SetActive(on);
        if (path.Length > 0 && TransformUtil.Find(path) is { } found)
            found.SetActive(on);
    }
}

/// <summary>Scrolls a text through its panel from right to left. Longer texts take longer. Needs a label and a position
/// tween on this object.</summary>
public class VLLabelScroll : Component
{
    public Panel? UIPanel;
    public float DefaultDuration = 3;

    /// <summary>By how many seconds the scrolling takes longer for each UI unit of the text's width.</summary>
    public float AddSecPerLetter = 0.005f;

    /// <summary>Whether the scrolling starts when the object is shown, after `DelayStart` seconds. Otherwise it must be
    /// started by code.</summary>
    public bool SetOnEnable;
    public float DelayStart;

    protected override void OnEnabled()
    {
        if (SetOnEnable)
            SetPos();
        else if (DelayStart > 0)
            VLUtil.Invoke2(this, SetPos, DelayStart, "");
    }

    public void SetPos()
    {
        if (!UIPanel.Alive() || Object.GetComponent<Label>() is not { } label
            || Object.GetComponent<TweenPosition>() is not { } tween)
            return;
        var sides = UIPanel.Sides;
        tween.from.X = sides[2].X;
        tween.to.X = sides[0].X - label.width;
        tween.duration = DefaultDuration + AddSecPerLetter * label.width;
    }
}
