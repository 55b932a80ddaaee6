namespace Larkfield.Engine;

/// <summary>
/// What a figure can do and how it gets from one thing to the next. The clips are named here and found in the set that an
/// animator plays, so that many figures share one controller.
/// <code><![CDATA[
///     <AnimationController floats="Vertical, BattleMode" bools="Ride" triggers="Hit" clips="Idle, Walk, Run, Attack">
///       <layers>
///         <AnimationLayer>
///           <states>
///             <AnimationState name="Locomotion" by="Vertical">
///               <parts><AnimationPart at="0" clip="Idle" /><AnimationPart at="1" clip="Walk" /></parts>
///             </AnimationState>
///             <AnimationState name="Attack" clip="Attack"><next><AnimationStep to="Locomotion" after="0.8" /></next></AnimationState>
/// ]]></code>
/// </summary>
[LayoutData]
public class AnimationController : EngineObject
{
    AnimationGraph? graph;

    public AnimationClip?[] clips = [];
    public string[] floats = [], bools = [], triggers = [];

    /// <summary>Lower ones first: each lies over those before it.</summary>
    public AnimationLayer[] layers = [];

    /// <summary>What clip names begin with and states leave out: clips "Hero_Idle" and "Hero_Walk" with the prefix
    /// "Hero_" are Idle and Walk.</summary>
    public string prefix = "";

    internal virtual AnimationController Plan => this;

    internal virtual AnimationClip? FindClip(string name)
        => Array.Find(clips,
            c => c.Alive() && c.Name.StartsWith(prefix, StringComparison.Ordinal)
                && c.Name.AsSpan(prefix.Length).SequenceEqual(name));

    internal AnimationGraph Graph => graph ??= new(this);
}

/// <summary>A clip under the name that a controller has for it.</summary>
[LayoutData]
public sealed class ClipName
{
    public string name = "";
    public AnimationClip? clip;
}

/// <summary>A figure's own clips for a controller that it shares with others. They are found by their names, as the
/// controller's are, or replace one of it by name. What is absent is taken from the controller.</summary>
[LayoutData]
public sealed class AnimationSet : AnimationController
{
    public AnimationController? controller;
    public ClipName[] replaces = [];

    /// <summary>The clip that stands in for all that this figure can't do; without it, the controller's clips do.</summary>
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
    /// <summary>The first one is where a figure starts.</summary>
    public AnimationState[] states = [];

    /// <summary>Steps that may be taken from any state.</summary>
    public AnimationStep[] next = [];

    /// <summary>The parameter that says how much of this layer shows; empty: all of it.</summary>
    public string weight = "";

    /// <summary>Only these bones and all below them; none: the whole figure.</summary>
    public string[] bones = [];
}

/// <summary>A clip, or several that are blended by a parameter: those at the two nearest places share the pose.</summary>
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

    /// <summary>Classes that are told when the state is entered and left: see AnimationMark.</summary>
    public string[] marks = [];
}

/// <summary>A way into another state, taken by itself.</summary>
[LayoutData]
public sealed class AnimationStep
{
    public string to = "";

    /// <summary>Seconds in which one state becomes the other.</summary>
    public float fade = 0.15f;

    /// <summary>The share of the state's clip that must have been played: 1 is its end.</summary>
    public float after;

    /// <summary>All must hold: "Ride", "!Ride", "Vertical>0.1", "Vertical&amp;lt;0.1". A trigger is used up by it.</summary>
    public string[] when = [];
}

/// <summary>Told of a state's beginning and end. Each animator has its own one for each state that names the class.</summary>
[LayoutData]
public abstract class AnimationMark
{
    public virtual void OnEnter(Animator animator) { }
    public virtual void OnLeave(Animator animator) { }
}
