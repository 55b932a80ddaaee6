using System.Globalization;

namespace Larkfield.Engine;

/// <summary>The states of an animated model, with the clips that it plays in each of them.</summary>
sealed class AnimationGraph
{
    public enum Kind { Float, Bool, Trigger }

    public sealed class State
    {
        public string Name = "";
        public int Hash;
        public float Speed;
        public Node Root = null!;
        public Transition[] Transitions = [];
        public Type[] Marks = [];
    }

    /// <summary>What an animation state plays: a single clip, or a blend of what its child nodes play.</summary>
    public sealed class Node
    {
        public AnimationClip? Clip;
        public BoneMap? Map;
        public int Parameter = -1;
        public float[] Thresholds = [];
        public Node[] Children = [];
    }

    public readonly record struct Condition(int Parameter, Kind Kind, char Sign, float Value);

    public sealed record Transition(int To, float Fade, float After, Condition[] When);

    public sealed class Layer
    {
        public State[] States = [];
        public Transition[] Transitions = [];
        public int Weight = -1;
        public string[] Bones = [];
        public readonly Dictionary<int, int> ByHash = [];
    }

    readonly Dictionary<int, int> parameters = [];
    readonly List<Kind> kinds = [];
    readonly List<string> bones = [];
    readonly Dictionary<string, int> slots = new(StringComparer.Ordinal);
    readonly AnimationController owner;

    public Layer[] Layers { get; }

    /// <summary>All bones that are moved by at least one clip.</summary>
    public IReadOnlyList<string> Bones => bones;
    public int ParameterCount => kinds.Count;
    public Kind KindOf(int parameter) => kinds[parameter];

    public AnimationGraph(AnimationController owner)
    {
        this.owner = owner;
        var plan = owner.Plan;
        AddParameters(plan.floats, Kind.Float);
        AddParameters(plan.bools, Kind.Bool);
        AddParameters(plan.triggers, Kind.Trigger);
        Layers = [.. plan.layers.Select(Make)];
    }

    void AddParameters(string[] names, Kind kind)
    {
        foreach (var name in names)
        {
            parameters.TryAdd(Animator.StringToHash(name), kinds.Count);
            kinds.Add(kind);
        }
    }

    /// <summary>Returns the index of a parameter, or -1 if it doesn't exist.</summary>
    public int FindParameter(int hash) => parameters.GetValueOrDefault(hash, -1);

    int FindParameter(string name)
        => FindParameter(Animator.StringToHash(name)) is >= 0 and var index
            ? index : throw new FormatException($"The controller {owner.Plan.Name} has no parameter {name}");

    Layer Make(AnimationLayer from)
    {
        var layer = new Layer { Bones = from.bones, Weight = from.weight.Length > 0 ? FindParameter(from.weight) : -1 };
        for (var i = 0; i < from.states.Length; i++)
            layer.ByHash[Animator.StringToHash(from.states[i].name)] = i;
        layer.States = [.. from.states.Select(s => Make(s, layer))];
        layer.Transitions = [.. from.transitions.Select(s => Make(s, layer))];
        return layer;
    }

    State Make(AnimationState from, Layer layer) => new()
    {
        Name = from.name,
        Hash = Animator.StringToHash(from.name),
        Speed = from.speed,
        Root = MakeNode(from),
        Transitions = [.. from.transitions.Select(s => Make(s, layer))],
        Marks = [.. from.marks.Select(FindMark)],
    };

    static Type FindMark(string name) => TypeTable.Find(name) is { } type && typeof(AnimationMark).IsAssignableFrom(type) ? type
        : throw new FormatException($"There is no AnimationMark {name}.{TypeTable.Suggest(name)}");

    Node MakeNode(AnimationNode from)
    {
        if (from.children.Length > 0)
            return new()
            {
                Parameter = FindParameter(from.by),
                Thresholds = [.. from.children.Select(p => p.at)],
                Children = [.. from.children.Select(MakeNode)],
            };
        var clip = from.clip.Length > 0 ? owner.FindClip(from.clip) : null;
        return new() { Clip = clip, Map = clip.Alive() ? new(clip, SlotOf) : null };
    }

    int SlotOf(string bone)
    {
        if (slots.TryGetValue(bone, out var slot))
            return slot;
        bones.Add(bone);
        return slots[bone] = bones.Count - 1;
    }

    Transition Make(AnimationTransition from, Layer layer)
    {
        if (!layer.ByHash.TryGetValue(Animator.StringToHash(from.to), out var to))
            throw new FormatException($"The controller {owner.Plan.Name} has no state {from.to}");
        return new(to, from.fade, from.after, [.. from.when.Select(ParseCondition)]);
    }

    Condition ParseCondition(string text)
    {
        var sign = text.IndexOfAny(['<', '>']);
        if (sign > 0)
            return new(FindParameter(text[..sign].Trim()), Kind.Float, text[sign],
                float.Parse(text[(sign + 1)..], CultureInfo.InvariantCulture));
        var isOff = text.StartsWith('!');
        var parameter = FindParameter(isOff ? text[1..] : text);
        return new(parameter, kinds[parameter], isOff ? '!' : '=', 1);
    }
}
