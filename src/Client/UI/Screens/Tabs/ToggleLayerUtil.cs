namespace Larkfield;

/// <summary>Shows, hides, toggles or instantiates other objects when this object is clicked, hovered, shown or
/// hidden.</summary>
public class ToggleLayerUtil : Component
{
    public enum Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick, WhenEnabled, WhenDisabled, None }
    public enum Action { Toggle, Hide, Show, Instantiate }

    public SceneObject?[]? targets;
    public Trigger trigger;
    public Action action;

    /// <summary>The parent of instantiated objects. If null, they are created at the top level of the scene.</summary>
    public SceneObject? InstantiateParent;

    /// <summary>The objects whose methods `preloadFunction` and `postloadFunction` are called before and after the
    /// action. If null, this object is used.</summary>
    public SceneObject? preloadTarget, postloadTarget;
    public string preloadFunction = "", postloadFunction = "";

    /// <summary>An object that can prevent the action. Its method named in `exeConditionFunction` gets a dictionary and
    /// must set "RESULT" to true in it, or the action doesn't run.</summary>
    public SceneObject? exeConditionTarget;
    public string exeConditionFunction = "";
    bool mStarted, mHighlighted;

    protected override void OnStarted() => mStarted = true;

    protected override void OnEnabled()
    {
        if (mStarted && mHighlighted)
            OnHover(ReferenceEquals(Pointers.Hovered, Object));
        SendAt(Trigger.WhenEnabled);
    }

    protected override void OnDisabled() => SendAt(Trigger.WhenDisabled);

    void SendAt(Trigger now)
    {
        if (Enabled && trigger == now)
            Send();
    }

    public void OnHover(bool isOver)
    {
        SendAt(isOver ? Trigger.OnMouseOver : Trigger.OnMouseOut);
        if (Enabled)
            mHighlighted = isOver;
    }

    public void OnPress(bool isPressed) => SendAt(isPressed ? Trigger.OnPress : Trigger.OnRelease);
    public void OnClick() => SendAt(Trigger.OnClick);
    public void OnDoubleClick() => SendAt(Trigger.OnDoubleClick);

    /// <summary>Runs `action`, whatever event `trigger` is set to. Other components call this.</summary>
    public void OnToggleOff()
    {
        if (Enabled)
            Send();
    }

    public void Send()
    {
        if (exeConditionFunction.Length > 0 && exeConditionTarget.Alive())
        {
            var answer = new Dictionary<string, bool>();
            exeConditionTarget.Send(exeConditionFunction, answer);
            if (!answer.GetValueOrDefault("RESULT"))
                return;
        }
        Tell(preloadTarget, preloadFunction);
        foreach (var target in targets ?? [])
            if (target.Alive())
                Act(target);
            else
                Log.Warning("############## TOGGLE TARGET LOST!!!! " + Name);
        Tell(postloadTarget, postloadFunction);
    }

    void Tell(SceneObject? target, string function)
    {
        if (function.Length > 0)
            (target.OrNull() ?? Object).Send(function);
    }

    void Act(SceneObject target)
    {
        switch (action)
        {
            case Action.Toggle: target.SetActive(!target.ActiveSelf); break;
            case Action.Hide: target.SetActive(false); break;
            case Action.Show: target.SetActive(true); break;
            case Action.Instantiate: Copy(target); break;
        }
    }

    void Copy(SceneObject target)
    {
        if (!InstantiateParent.Alive())
        {
            target.Instantiate();
            return;
        }
        target.Instantiate(InstantiateParent, prepare: copy =>
        {
            var at = InstantiateParent.Transform.Position;
            copy.Transform.Position = at with { Z = copy.Transform.Position.Z };
        });
    }
}
