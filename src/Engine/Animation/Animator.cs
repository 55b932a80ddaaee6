namespace Larkfield.Engine;

/// <summary>Moves the bones below its object by the states of a controller. States and parameters are named by
/// `StringToHash`; unknown ones are ignored and logged once. Each time the object is shown it starts in the first state
/// with all parameters at 0. It steps itself in every frame; `Step` does so by hand.</summary>
public sealed partial class Animator : Component
{
    static readonly Players<Animator> all = new(a => a.Step(Clock.GameDelta, a.IsSeen));
    static readonly HashSet<(int, int)> reported = [];

    [Kept] AnimationController? controller;
    AnimationGraph? graph;
    float[] values = [];
    (float Target, float Rate)[] damped = [];
    Layer[] layers = [];

    /// <summary>1 is natural, 0 stands still.</summary>
    public float Speed = 1;

    /// <summary>Moves its bones also while no camera sees them, for code that reads their positions.</summary>
    public bool MovesUnseen;

    /// <summary>The number by which a state or parameter is named: the same on every machine. 0 for an empty name. Any
    /// thread may call it.</summary>
    public static int StringToHash(string name)
    {
        if (name.Length == 0)
            return 0;
        var hash = 2166136261u;
        foreach (var c in name)
            hash = (hash ^ c) * 16777619;
        return hash == 0 ? 1 : (int)hash;
    }

    /// <summary>Setting another one starts anew; `ChangeSet` doesn't.</summary>
    public AnimationController? Controller
    {
        get => controller.OrNull();
        set
        {
            if (ReferenceEquals(controller, value))
                return;
            controller = value;
            (graph, easing) = (null, 0);
            if (IsActiveAndEnabled)
                Restart();
        }
    }

    /// <summary>Looks for the bones again, after some were added or replaced, and starts anew.</summary>
    public void Rebind()
    {
        graph = null;
        Restart();
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        Restart();
    }

    protected override void OnDisabled() => all.Remove(this);

    void Restart()
    {
        easing = 0;
        if (!IsReady())
            return;
        Array.Clear(values);
        Array.Clear(damped);
        foreach (var layer in layers)
            layer.Restart();
    }

    /// <summary>Plays the same states with other clips, as when a hero takes a staff instead of a sword: the state goes
    /// on, and the bones ease into the new pose. A set of another controller starts anew.</summary>
    public void ChangeSet(AnimationController set)
    {
        if (ReferenceEquals(controller, set))
            return;
        if (graph == null || !controller.Alive() || controller.Plan != set.Plan)
        {
            Controller = set;
            return;
        }
        var (oldLayers, oldValues, oldDamped) = (layers, values, damped);
        (controller, graph) = (set, null);
        if (!IsReady())
            return;
        (values, damped) = (oldValues, oldDamped);
        for (var i = 0; i < layers.Length; i++)
            layers[i].GoOnFrom(oldLayers[i]);
        BeginEasing();
    }

    bool IsReady()
    {
        if (graph != null)
            return true;
        if (!controller.Alive())
            return false;
        try
        {
            graph = controller.Graph;
        }
        catch (FormatException e)
        {
            Log.Error(e.Message);
            controller = null;
            return false;
        }
        values = new float[graph.ParameterCount];
        damped = new (float, float)[graph.ParameterCount];
        layers = [.. graph.Layers.Select(l => new Layer(this, l))];
        FindBones(graph);
        return true;
    }

    /// <summary>Advances by any number of seconds, through all transitions that fall into them, and poses the
    /// bones.</summary>
    public void Step(float seconds) => Step(seconds, poses: true);

    void Step(float seconds, bool poses)
    {
        if (!IsReady())
            return;
        seconds *= Speed;
        Damp(seconds);
        foreach (var layer in layers)
            layer.Step(seconds);
        isPoseOld = true;
        if (poses)
            Pose(seconds);
    }

    void Damp(float seconds)
    {
        for (var i = 0; i < damped.Length; i++)
        {
            var (target, rate) = damped[i];
            if (rate == 0)
                continue;
            var left = target - values[i];
            if (Math.Abs(left) <= Math.Abs(rate * seconds))
                (values[i], damped[i]) = (target, default);
            else
                values[i] += rate * seconds;
        }
    }

    /// <summary>Fades to a state within `fade` seconds, on every layer that has it. `from` is where in its clip it
    /// begins, from 0 to 1; without it, a state that plays already goes on.</summary>
    public void Play(int state, float fade = 0, float? from = null)
    {
        if (!IsReady())
            return;
        var isKnown = false;
        foreach (var layer in layers)
            isKnown |= layer.Play(state, fade, from);
        if (!isKnown)
            ReportUnknown("state", state);
    }

    public void Play(string state, float fade = 0, float? from = null) => Play(StringToHash(state), fade, from);

    public IEnumerable<string> StateNames => IsReady() ? graph!.Layers[0].States.Select(state => state.Name) : [];

    public bool Has(int state) => IsReady() && Array.Exists(graph!.Layers, l => l.ByHash.ContainsKey(state));

    /// <summary>The state that a layer is in; during a fade still the old one.</summary>
    public int CurrentState(int layer = 0) => IsReady() && layer < layers.Length ? layers[layer].Current : 0;

    /// <summary>How much of the current state's clip was played; each round of a loop counts 1.</summary>
    public float CurrentTime(int layer = 0) => IsReady() && layer < layers.Length ? layers[layer].Time : 0;

    public bool IsFading(int layer = 0) => IsReady() && layer < layers.Length && layers[layer].IsFading;

    /// <summary>Sets a number. With `seconds`, it moves there evenly in that time.</summary>
    public void SetFloat(int parameter, float value, float seconds = 0)
    {
        var index = Find(parameter, "number");
        if (index < 0 || !float.IsFinite(value))
            return;
        damped[index] = seconds > 0 ? (value, (value - values[index]) / seconds) : default;
        if (seconds <= 0)
            values[index] = value;
    }

    public float GetFloat(int parameter) => Find(parameter, "number") is >= 0 and var index ? values[index] : 0;
    public void SetBool(int parameter, bool value) => SetFloat(parameter, value ? 1 : 0);
    public bool GetBool(int parameter) => GetFloat(parameter) != 0;

    /// <summary>Stays set until a transition uses it.</summary>
    public void SetTrigger(int parameter) => SetFloat(parameter, 1);
    public void ResetTrigger(int parameter) => SetFloat(parameter, 0);

    public void SetFloat(string parameter, float value, float seconds = 0) => SetFloat(StringToHash(parameter), value, seconds);
    public float GetFloat(string parameter) => GetFloat(StringToHash(parameter));
    public void SetBool(string parameter, bool value) => SetBool(StringToHash(parameter), value);
    public bool GetBool(string parameter) => GetBool(StringToHash(parameter));
    public void SetTrigger(string parameter) => SetTrigger(StringToHash(parameter));

    int Find(int parameter, string what)
    {
        if (!IsReady())
            return -1;
        var index = graph!.FindParameter(parameter);
        if (index < 0)
            ReportUnknown(what, parameter);
        return index;
    }

    void ReportUnknown(string what, int hash)
    {
        if (reported.Add((controller!.Id, hash)))
            Log.Warning($"{Object.Path}: the controller {controller.Name} has no {what} with the number {hash}");
    }
}
