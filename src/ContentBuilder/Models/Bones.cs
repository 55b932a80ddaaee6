using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>A bone at rest, from `Start` to `End` in the model. At rest no bone is rotated, so the same angles turn all
/// of them in the same direction.</summary>
sealed record Bone(string Name, int Parent, Vector3 Start, Vector3 End);

/// <summary>The bones of a figure, parents first.</summary>
sealed class Bones
{
    readonly Dictionary<string, int> byName = new(StringComparer.Ordinal);
    public List<Bone> All { get; } = [];

    /// <summary>`&lt;Bone name="Hips" at="0 0.9 0">&lt;Bone name="Spine" at="0 1 0" end="0 1.1 0" />&lt;/Bone>`:
    /// positions in the model. A bone ends where its first child begins. A bone whose name ends in ".R" also gets a
    /// mirrored twin, ".L".</summary>
    public static Bones Read(IEnumerable<Node> nodes)
    {
        var bones = new Bones();
        foreach (var node in nodes)
            bones.Add(node, -1, isTwin: false);
        return bones;
    }

    void Add(Node node, int parent, bool isTwin)
    {
        node.AllowOnly("name", "at", "end");
        var start = Place(node, "at", isTwin);
        var end = node.Has("end") ? Place(node, "end", isTwin)
            : node.Children.Any() ? Place(node.Children.First(), "at", isTwin)
            : throw node.Error("A last bone needs an end");
        var name = isTwin ? Twin(node.Text("name")) : node.Text("name");
        if (!byName.TryAdd(name, All.Count))
            throw node.Error($"There are two bones {name}");
        var index = All.Count;
        All.Add(new(name, parent, start, end));
        foreach (var child in node.Children)
        {
            Add(child, index, isTwin);
            if (!isTwin && child.Text("name").EndsWith(".R", StringComparison.Ordinal)
                && !node.Text("name").EndsWith(".R", StringComparison.Ordinal))
                Add(child, index, isTwin: true);
        }
    }

    static Vector3 Place(Node node, string name, bool isTwin)
    {
        var n = node.Numbers(name, 3);
        return new(isTwin ? -n[0] : n[0], n[1], n[2]);
    }

    public static string Twin(string name) => name.EndsWith(".R", StringComparison.Ordinal) ? name[..^2] + ".L"
        : name.EndsWith(".L", StringComparison.Ordinal) ? name[..^2] + ".R" : name;

    public int Find(string name, Node at) => byName.TryGetValue(name, out var index) ? index
        : throw at.Error($"There is no bone {name}.{Engine.TypeTable.Suggest(name, byName.Keys)}");

    public int Find(string name) => byName.GetValueOrDefault(name, -1);

    /// <summary>Moves a bone with its descendants, and its twin in the mirrored direction.</summary>
    public void Shift(int bone, Vector3 by)
    {
        ShiftTree(bone, by);
        if (TwinOf(bone) != bone)
            ShiftTree(TwinOf(bone), by with { X = -by.X });
    }

    void ShiftTree(int bone, Vector3 by)
    {
        All[bone] = All[bone] with { Start = All[bone].Start + by, End = All[bone].End + by };
        for (var i = bone + 1; i < All.Count; i++)
            if (All[i].Parent == bone)
                ShiftTree(i, by);
    }

    /// <summary>The bone's twin on the other side; for a bone in the middle, itself.</summary>
    public int TwinOf(int bone) => byName.GetValueOrDefault(Twin(All[bone].Name), bone);
}

/// <summary>Assigns the vertices of a shape to the bones of a chain. Near a joint, two bones share them. With `around`,
/// as for a skirt, the lower part follows bones that stand around the shape, each of them on its own side.</summary>
sealed class BoneChain(Bones bones, int[] chain, int[] around, float softness)
{
    public Corner Place(Vector3 place, Vector3 center)
    {
        if (around.Length > 0)
            return new(place, HoldAround(place, center));
        for (var i = chain.Length - 1; i > 0; i--)
        {
            var (joint, last) = (bones.All[chain[i]], bones.All[chain[i - 1]]);
            var way = Vector3.Normalize(Direction(last.Start, joint.Start) + Direction(joint.Start, joint.End));
            var past = Vector3.Dot(center - joint.Start, way) / softness * 0.5f + 0.5f;
            if (past >= 1)
                return new(place, new(chain[i]));
            if (past > 0)
                return new(place, new(chain[i], chain[i - 1], ShareB: 1 - past * past * (3 - 2 * past)));
        }
        return new(place, new(chain[0]));
    }

    // The weights of the two nearest bones of `around`; above those, the chain's first bone takes over.
    Hold HoldAround(Vector3 place, Vector3 center)
    {
        var way = Vector3.Normalize((place - center) with { Y = 0 } + new Vector3(0, 0, 1e-6f));
        var near = around.OrderByDescending(b => Vector3.Dot(way, SideOf(b))).Take(2).ToArray();
        var (first, second) = (Math.Max(0, Vector3.Dot(way, SideOf(near[0]))), Math.Max(0, Vector3.Dot(way, SideOf(near[1]))));
        var share = second * second / (first * first + second * second);
        var below = Math.Clamp((bones.All[near[0]].Start.Y - place.Y) / softness, 0, 1);
        return new(near[0], near[1], chain[0], ShareB: share * below, ShareC: 1 - below);
    }

    Vector3 SideOf(int bone)
        => Vector3.Normalize((bones.All[bone].Start - bones.All[bones.All[bone].Parent].Start) with { Y = 0 });

    static Vector3 Direction(Vector3 from, Vector3 to) => Vector3.Normalize(to - from + new Vector3(0, 1e-6f, 0));
}
