using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>A bone in the rest pose, from `Start` to `End` in model space.</summary>
sealed record Bone(string Name, int Parent, Vector3 Start, Vector3 End);

/// <summary>The bones of a figure, with parents before their children.</summary>
sealed class Bones
{
    readonly Dictionary<string, int> byName = new(StringComparer.Ordinal);
    public List<Bone> All { get; } = [];

    /// <summary>Reads bones from elements such as `&lt;Bone name="Hips" at="0 0.9 0">&lt;Bone name="Spine" at="0 1 0"
    /// end="0 1.1 0" />&lt;/Bone>`. Positions are in model space. A bone without `end` ends where its first child
    /// begins. A bone whose name ends in ".R" also gets a mirrored twin, ".L".</summary>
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
        var start = ReadPosition(node, "at", isTwin);
        var end = node.Has("end") ? ReadPosition(node, "end", isTwin)
            : node.Children.Any() ? ReadPosition(node.Children.First(), "at", isTwin)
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

    static Vector3 ReadPosition(Node node, string name, bool isTwin)
    {
        var n = node.Numbers(name, 3);
        return new(isTwin ? -n[0] : n[0], n[1], n[2]);
    }

    public static string Twin(string name) => name.EndsWith(".R", StringComparison.Ordinal) ? name[..^2] + ".L"
        : name.EndsWith(".L", StringComparison.Ordinal) ? name[..^2] + ".R" : name;

    public int Find(string name, Node at) => byName.TryGetValue(name, out var index) ? index
        : throw at.Error($"There is no bone {name}.{Engine.TypeTable.Suggest(name, byName.Keys)}");

    public int Find(string name) => byName.GetValueOrDefault(name, -1);

    /// <summary>Moves a bone and its descendants. Moves its twin on the other side in the mirrored direction.</summary>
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

    /// <summary>Returns the index of the bone's twin on the other side. A bone in the middle is its own twin.</summary>
    public int TwinOf(int bone) => byName.GetValueOrDefault(Twin(All[bone].Name), bone);
}

/// <summary>Binds the vertices of a shape to the bones that move them. `chain` lists the bones along the shape. For a
/// shape such as a skirt, `around` lists the bones in a ring around it.</summary>
sealed class BoneChain(Bones bones, int[] chain, int[] around, float softness)
{
    /// <summary>Creates a vertex that moves with the nearest bones. `center` is the centre of the shape's cross-section
    /// through the vertex.</summary>
    public Corner Attach(Vector3 position, Vector3 center)
    {
        if (around.Length > 0)
            return new(position, WeightsAround(position, center));
        for (var i = chain.Length - 1; i > 0; i--)
        {
            var (joint, last) = (bones.All[chain[i]], bones.All[chain[i - 1]]);
            var direction = Vector3.Normalize(Direction(last.Start, joint.Start) + Direction(joint.Start, joint.End));
            var past = Vector3.Dot(center - joint.Start, direction) / softness * 0.5f + 0.5f;
            if (past >= 1)
                return new(position, new(chain[i]));
            if (past > 0)
                return new(position, new(chain[i], chain[i - 1], WeightB: 1 - past * past * (3 - 2 * past)));
        }
        return new(position, new(chain[0]));
    }

    // Attaches a vertex to the two bones that lie nearest on its side of the body.
    BoneWeights WeightsAround(Vector3 position, Vector3 center)
    {
        var direction = Vector3.Normalize((position - center) with { Y = 0 } + new Vector3(0, 0, 1e-6f));
        var near = around.OrderByDescending(b => Vector3.Dot(direction, SideOf(b))).Take(2).ToArray();
        var first = Math.Max(0, Vector3.Dot(direction, SideOf(near[0])));
        var second = Math.Max(0, Vector3.Dot(direction, SideOf(near[1])));
        var weight = second * second / (first * first + second * second);
        var below = Math.Clamp((bones.All[near[0]].Start.Y - position.Y) / softness, 0, 1);
        return new(near[0], near[1], chain[0], WeightB: weight * below, WeightC: 1 - below);
    }

    Vector3 SideOf(int bone)
        => Vector3.Normalize((bones.All[bone].Start - bones.All[bones.All[bone].Parent].Start) with { Y = 0 });

    static Vector3 Direction(Vector3 from, Vector3 to) => Vector3.Normalize(to - from + new Vector3(0, 1e-6f, 0));
}
