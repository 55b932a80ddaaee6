namespace Larkfield.Engine;

/// <summary>
/// The states of a figure and the transitions between them. It only names its clips; each figure's set has its own, so
/// that many figures share one controller.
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

    /// <summary>The layers from the bottom up: each is blended over those before it.</summary>
    public AnimationLayer[] layers = [];

    /// <summary>The beginning of the clips' names that states leave out: with "Hero_", the state's clip "Idle" is the
    /// clip "Hero_Idle".</summary>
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

/// <summary>A figure's own clips for a controller that it shares with others. A clip of the same name, or one listed in
/// `replaces`, takes the place of the controller's; all others come from the controller.</summary>
[LayoutData]
public sealed class AnimationSet : AnimationController
{
    public AnimationController? controller;
    public ClipName[] replaces = [];

    /// <summary>The clip to play where this figure has none; empty: the controller's own.</summary>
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

    /// <summary>Transitions from any state.</summary>
    public AnimationTransition[] transitions = [];

    /// <summary>The parameter, from 0 to 1, by which this layer is blended in; empty: always fully.</summary>
    public string weight = "";

    /// <summary>The layer moves only these bones and all below them; none: the whole figure.</summary>
    public string[] bones = [];
}

/// <summary>A clip, or several that are blended by the parameter `by`: of the two children whose `at` is nearest to its
/// value.</summary>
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

    /// <summary>Classes that are told when the state is entered and left: see AnimationMark.</summary>
    public string[] marks = [];
}

/// <summary>A transition that is taken as soon as its conditions hold.</summary>
[LayoutData]
public sealed class AnimationTransition
{
    public string to = "";

    /// <summary>Seconds in which one state becomes the other.</summary>
    public float fade = 0.15f;

    /// <summary>How much of the state's clip must have been played: 1 is its end.</summary>
    public float after;

    /// <summary>The conditions of the transition, which must all hold: "Ride", "!Ride", "Vertical>0.1",
    /// "Vertical&amp;lt;0.1". A trigger is reset when it is taken.</summary>
    public string[] when = [];
}

/// <summary>Told of a state's beginning and end. Each animator has its own one for each state that names the
/// class.</summary>
[LayoutData]
public abstract class AnimationMark
{
    public virtual void OnEnter(Animator animator) { }
    public virtual void OnLeave(Animator animator) { }
}
