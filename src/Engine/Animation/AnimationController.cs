namespace Larkfield.Engine;

/// What a figure can do and how it gets from one thing to the next. The clips are named here and found in the set that an
/// animator plays, so that many figures share one controller.
///
///     <AnimationController floats="Vertical, BattleMode" bools="Ride" triggers="Hit" clips="Idle, Walk, Run, Attack">
///       <layers>
///         <AnimationLayer>
///           <states>
///             <AnimationState name="Locomotion" by="Vertical">
///               <parts><AnimationPart at="0" clip="Idle" /><AnimationPart at="1" clip="Walk" /></parts>
///             </AnimationState>
///             <AnimationState name="Attack" clip="Attack"><next><AnimationStep to="Locomotion" after="0.8" /></next></AnimationState>
[LayoutData]
public class AnimationController : EngineObject
{
    AnimationGraph? graph;

    public AnimationClip?[] clips = [];
    public string[] floats = [], bools = [], triggers = [];

    /// Lower ones first: each lies over those before it.
    public AnimationLayer[] layers = [];

    /// What clip names begin with and states leave out: clips "Hero_Idle" and "Hero_Walk" with the prefix "Hero_" are
    /// Idle and Walk.
    public string prefix = "";

    internal virtual AnimationController Plan => this;

    internal virtual AnimationClip? FindClip(string name)
        => Array.Find(clips,
            c => c.Alive() && c.Name.StartsWith(prefix, StringComparison.Ordinal)
                && c.Name.AsSpan(prefix.Length).SequenceEqual(name));

    internal AnimationGraph Graph => graph ??= new(this);
}

/// A clip under the name that a controller has for it.
[LayoutData]
public sealed class ClipName
{
    public string name = "";
    public AnimationClip? clip;
}

/// A figure's own clips for a controller that it shares with others. They are found by their names, as the controller's are,
/// or replace one of it by name. What is absent is taken from the controller.
[LayoutData]
public sealed class AnimationSet : AnimationController
{
    public AnimationController? controller;
    public ClipName[] replaces = [];

    /// The clip that stands in for all that this figure can't do; without it, the controller's clips do.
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
    /// The first one is where a figure starts.
    public AnimationState[] states = [];

    /// Steps that may be taken from any state.
    public AnimationStep[] next = [];

    /// The parameter that says how much of this layer shows; empty: all of it.
    public string weight = "";

    /// Only these bones and all below them; none: the whole figure.
    public string[] bones = [];
}

/// A clip, or several that are blended by a parameter: those at the two nearest places share the pose.
[LayoutData]
public class AnimationPart
{
    public string clip = "";
    public string by = "";
    public AnimationPart[] parts = [];
    public float at;
}

[LayoutData]
public sealed class AnimationState : AnimationPart
{
    public string name = "";
    public float speed = 1;
    public AnimationStep[] next = [];

    /// Classes that are told when the state is entered and left: see AnimationMark.
    public string[] marks = [];
}

/// A way into another state, taken by itself.
[LayoutData]
public sealed class AnimationStep
{
    public string to = "";

    /// Seconds in which one state becomes the other.
    public float fade = 0.15f;

    /// The share of the state's clip that must have been played: 1 is its end.
    public float after;

    /// All must hold: "Ride", "!Ride", "Vertical>0.1", "Vertical&lt;0.1". A trigger is used up by it.
    public string[] when = [];
}

/// Told of a state's beginning and end. Each animator has its own one for each state that names the class.
[LayoutData]
public abstract class AnimationMark
{
    public virtual void OnEnter(Animator animator) { }
    public virtual void OnLeave(Animator animator) { }
}
