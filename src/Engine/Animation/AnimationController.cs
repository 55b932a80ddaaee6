namespace Larkfield.Engine;

/// <summary>
/// The states of a figure's animation and the transitions between them. Many figures can share one
/// controller, because an `AnimationSet` replaces its clips by a figure's own.
/// <code><![CDATA[
///     <AnimationController floats="Vertical, BattleMode" bools="Ride" triggers="Hit" clips="Idle, Walk, Run, Attack">
///       <layers>
///         <AnimationLayer>
///           <states>
///             <AnimationState name="Locomotion" by="Vertical">
///               <children><AnimationNode at="0" clip="Idle" /><AnimationNode at="1" clip="Walk" /></children>
///             </AnimationState>
///             <AnimationState name="Attack" clip="Attack">
///               <transitions><AnimationTransition to="Locomotion" after="0.8" /></transitions>
///             </AnimationState>
/// ]]></code>
/// </summary>
[LayoutData]
public class AnimationController : EngineObject
{
    AnimationGraph? graph;

    public AnimationClip?[] clips = [];
    public string[] floats = [], bools = [], triggers = [];

    /// <summary>The layers of the animation. Later layers override earlier ones.</summary>
    public AnimationLayer[] layers = [];

    /// <summary>The common prefix of the clips' names. States omit it: with "Hero_", a state's clip "Idle" means
    /// "Hero_Idle".</summary>
    public string prefix = "";

    internal virtual AnimationController Plan => this;

    internal virtual AnimationClip? FindClip(string name)
        => Array.Find(clips,
            c => c.Alive() && c.Name.StartsWith(prefix, StringComparison.Ordinal)
                && c.Name.AsSpan(prefix.Length).SequenceEqual(name));

    internal AnimationGraph Graph => graph ??= new(this);
}

/// <summary>The clip that a figure plays when the controller asks for the clip called `name`.</summary>
[LayoutData]
public sealed class ClipName
{
    public string name = "";
    public AnimationClip? clip;
}

/// <summary>A figure's own clips for a controller that several figures share. Clips with the same name, or listed in
/// `replaces`, replace those of the controller. The others come from the controller.</summary>
[LayoutData]
public sealed class AnimationSet : AnimationController
{
    public AnimationController? controller;
    public ClipName[] replaces = [];

    /// <summary>The clip that this figure plays if it doesn't have the requested one. If empty, it plays the requested
    /// clip of the shared `controller`.</summary>
    public string otherwise = "";

    internal override AnimationController Plan => controller.Alive() ? controller.Plan : this;

    internal override AnimationClip? FindClip(string name)
    {
        if (Array.Find(replaces, r => r.name == name)?.clip is { IsDestroyed: false } own)
            return own;
        return base.FindClip(name).OrNull() ?? (otherwise.Length > 0
            ? base.FindClip(otherwise) : controller.Alive() ? controller.FindClip(name) : null);
    }
}

[LayoutData]
public sealed class AnimationLayer
{
    /// <summary>The states of the layer. The first one is the initial state.</summary>
    public AnimationState[] states = [];

    /// <summary>Transitions that are possible from any state.</summary>
    public AnimationTransition[] transitions = [];

    /// <summary>The name of the parameter that sets this layer's weight, from 0 to 1. If empty, the weight is always
    /// 1.</summary>
    public string weight = "";

    /// <summary>The bones that this layer animates, including their descendants. If empty, it animates the whole
    /// figure.</summary>
    public string[] bones = [];
}

/// <summary>Plays a clip. If the node has children, it instead blends the two whose `at` is nearest to the parameter
/// `by`.</summary>
[LayoutData]
public class AnimationNode
{
    public string clip = "";
    public string by = "";
    public AnimationNode[] children = [];
    public float at;
}

[LayoutData]
public sealed class AnimationState : AnimationNode
{
    public string name = "";
    public float speed = 1;
    public AnimationTransition[] transitions = [];

    /// <summary>The names of `AnimationMark` classes to notify when the state is entered or left.</summary>
    public string[] marks = [];
}

/// <summary>A transition to another state. It starts as soon as its conditions are met.</summary>
[LayoutData]
public sealed class AnimationTransition
{
    public string to = "";

    /// <summary>How long the new state's animation takes to fade in over the old one's, in seconds.</summary>
    public float fade = 0.15f;

    /// <summary>How much of the state's clip must have been played before the transition can start. 1 is the end of the
    /// clip.</summary>
    public float after;

    /// <summary>The conditions for the transition, such as "Ride", "!Ride", "Vertical>0.1" or "Vertical&lt;0.1". All of
    /// them must be met.</summary>
    public string[] when = [];
}

/// <summary>Base class for code that runs when an animator enters or leaves a state.</summary>
[LayoutData]
public abstract class AnimationMark
{
    public virtual void OnEnter(Animator animator) { }
    public virtual void OnLeave(Animator animator) { }
}
