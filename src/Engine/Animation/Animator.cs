namespace Larkfield.Engine;

/// <summary>Animates the bones below its object according to the states of a controller. States and parameters are
/// identified by `StringToHash`; unknown ones are ignored and logged once. Whenever the object is shown, the animation
/// restarts in the first state with all parameters at 0. It advances automatically in each frame, or manually with
/// `Step`.</summary>
public sealed partial class Animator : Component
{
    static readonly Players<Animator> all = new(a => a.Step(Clock.GameDelta, a.IsSeen));
    static readonly HashSet<(int, int)> reported = [];

    [Kept] AnimationController? controller;
    AnimationGraph? graph;
    float[] values = [];
    (float Target, float Rate)[] damped = [];
    Layer[] layers = [];

    /// <summary>The speed factor: 1 is normal, 0 pauses the animation.</summary>
    public float Speed = 1;

    /// <summary>Whether to move the bones even while no camera sees them. Needed by code that reads their
    /// positions.</summary>
    public bool MovesUnseen;

    /// <summary>Returns the number by which animators identify the state or parameter with this name. It is the same on
    /// every machine. Returns 0 for an empty name. Thread-safe.</summary>
    public static int StringToHash(string name)
    {
        if (name.Length == 0)
            return 0;
        var hash = 2166136261u;
        foreach (var c in name)
            hash = (hash ^ c) * 16777619;
        return hash == 0 ? 1 : (int)hash;
    }

    /// <summary>The controller to play. Setting a different one restarts the animation; use `ChangeSet` to continue
    /// it.</summary>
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

    /// <summary>Searches for the bones again after some were added or replaced, and restarts the animation.</summary>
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

    /// <summary>Replaces the clips, for example when a hero changes weapons. The current states continue, and the bones
    /// move smoothly to the new pose. If the set belongs to another controller, the animation restarts.</summary>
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

    /// <summary>Advances the animation by any number of seconds, including all transitions in that time, and updates
    /// the bones.</summary>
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

    /// <summary>Fades to a state within `fade` seconds, on every layer that has it. `from` is the start position in its
    /// clip, from 0 to 1. Without `from`, a state that is already playing continues.</summary>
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

    /// <summary>Returns the current state of a layer. During a fade, this is still the old state.</summary>
    public int CurrentState(int layer = 0) => IsReady() && layer < layers.Length ? layers[layer].Current : 0;

    /// <summary>Returns how much of the current state's clip has been played. For a loop, each repetition adds
    /// 1.</summary>
    public float CurrentTime(int layer = 0) => IsReady() && layer < layers.Length ? layers[layer].Time : 0;

    public bool IsFading(int layer = 0) => IsReady() && layer < layers.Length && layers[layer].IsFading;

    /// <summary>Sets a number. If `seconds` is above 0, the value changes linearly over that time.</summary>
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

    /// <summary>Sets a trigger. It stays set until a transition uses it.</summary>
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
