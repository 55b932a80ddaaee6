using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Computes a figure's pose from controls: turns of its bones, positions of its feet, angles of its arms. Hair and
/// cloth follow by themselves (`ClothMotion`).
/// <code>
///     hips="x y z"                      metres from their position at rest
///     Chest="forward right left"        degrees; any bone by its name
///     look="down right left"            degrees; where the head faces, whatever the body does
///     foot.R="x y z roll turn"          metres from where it stands; rolled over its toes, or with a minus over its heel
///     arm.R="forward out twist bend"    degrees, from hanging down
///     Hand.R="down right left"          degrees, from hanging down: a thing in it points to the front then
///     whole="forward right left"        degrees; turns the finished pose about the hips: a pirouette, a somersault
///     jump="x y z"                      metres; moves the finished pose
///     move.Lid="x y z"                  metres; any bone, away from its parent
///     size.Head="x y z"                 factors; any bone with all that it carries: squash and stretch
///     wind="x y z"                      pushes hair and cloth, in the units of their stiffness
/// </code>
/// </summary>
sealed class Rig
{
    public sealed record Leg(string Control, int Thigh, int Shin, int Foot, float Toe, float Heel, Vector3 Knee);
    public sealed record Arm(string Control, int Upper, int Lower, int Hand);
    public sealed record Cloth(int[] Bones, float Stiffness, float Damping, float Weight, int[] Pushers);

    readonly Bones bones;
    readonly List<Leg> legs = [];
    readonly List<Arm> arms = [];
    readonly int head, neck, root;
    readonly Quaternion[] turns;
    readonly Vector3[] positions;

    public List<Cloth> Cloths { get; } = [];

    public Rig(Bones bones, IEnumerable<Node> nodes)
    {
        this.bones = bones;
        (head, neck, root) = (bones.Find("Head"), bones.Find("Neck"), 0);
        (turns, positions) = (new Quaternion[bones.All.Count], new Vector3[bones.All.Count]);
        foreach (var node in nodes)
        {
            Add(node, n => n);
            if (node.Text("bones").Contains(".R", StringComparison.Ordinal))
                Add(node, n => n.Replace(".R", ".L", StringComparison.Ordinal));
        }
    }

    void Add(Node node, Func<string, string> side)
    {
        var chain = node.Text("bones").Split(' ').Select(b => bones.Find(side(b), node)).ToArray();
        switch (node.Kind)
        {
            case "Leg":
                node.AllowOnly("name", "bones", "toe", "heel", "knee");
                var knee = node.Has("knee") ? node.Numbers("knee", 3) : [0, 0, 1];
                legs.Add(new(side(node.Text("name")), chain[0], chain[1], chain[2], node.Number("toe", 0.1f),
                    node.Number("heel", -0.05f), new(knee[0], knee[1], knee[2])));
                break;
            case "Arm":
                node.AllowOnly("name", "bones");
                arms.Add(new(side(node.Text("name")), chain[0], chain[1], chain[2]));
                break;
            case "Cloth":
                node.AllowOnly("bones", "stiff", "damp", "weight", "pushed");
                var pushers = node.Text("pushed", "").Split(' ', StringSplitOptions.RemoveEmptyEntries)
                    .Select(b => bones.Find(side(b), node)).ToArray();
                Cloths.Add(new(chain, node.Number("stiff", 60), node.Number("damp", 9), node.Number("weight", 1), pushers));
                break;
        }
    }

    /// <summary>How many numbers a control takes; 0 when there is no such control.</summary>
    public int SizeOf(string control) => control switch
    {
        "hips" or "look" or "whole" or "jump" or "wind" => 3,
        _ when control.Split('.', 2) is ["move" or "size", var bone] && bones.Find(bone) >= 0 => 3,
        _ when legs.Exists(l => l.Control == control) => 5,
        _ when arms.Exists(a => a.Control == control) => 4,
        _ when bones.Find(control) >= 0 => 3,
        _ => 0,
    };

    public IEnumerable<string> Controls
        => [.. legs.Select(l => l.Control), .. arms.Select(a => a.Control), "hips", "look",
            .. bones.All.Select(b => b.Name)];

    /// <summary>Computes the rotations of all bones in the model, and the positions of their joints. The arrays are
    /// reused by the next call. `value` returns the numbers of a control, or null if it isn't set.</summary>
    public (Quaternion[] Turns, Vector3[] Positions) Solve(Func<string, float[]?> value)
    {
        for (var i = 0; i < bones.All.Count; i++)
        {
            var bone = bones.All[i];
            var own = value(bone.Name) is { } v ? Angles.ToRotation(new(v[0], v[1], v[2])) : Quaternion.Identity;
            if (bone.Parent < 0)
            {
                positions[i] = bone.Start + (value("hips") is { } h ? new Vector3(h[0], h[1], h[2]) : default);
                turns[i] = own;
                continue;
            }
            positions[i] = PositionOf(i);
            turns[i] = Quaternion.Normalize(turns[bone.Parent] * own);
            if (i == neck && value("look") is { } look)   // the neck turns half of the way
                turns[i] = Quaternion.Slerp(turns[i], Angles.ToRotation(new(look[0], look[1], look[2])), 0.5f);
            if (i == head && value("look") is { } gaze)
                turns[i] = Angles.ToRotation(new(gaze[0], gaze[1], gaze[2]));
            if (arms.Find(a => a.Upper == i) is { } upper && value(upper.Control) is { } a)
                turns[i] = turns[bone.Parent] * Swing(i, a) * Hanging(i);
            if (arms.Find(a => a.Lower == i) is { } lower && value(lower.Control) is { } b)
                turns[i] = turns[bones.All[lower.Upper].Parent] * Swing(lower.Upper,
                    b) * Angles.ToRotation(new(-b[3], 0, 0)) * Hanging(i) * own;
            // The hand's angles are given for an arm that hangs down.
            if (arms.Find(a => a.Hand == i) is { } holder && value(holder.Control) != null)
                turns[i] = turns[bone.Parent] * Quaternion.Conjugate(Hanging(holder.Lower)) * own * Hanging(i);
            if (legs.Find(l => l.Thigh == i) is { } leg)
                SolveLeg(leg, value(leg.Control) ?? new float[5]);
            else if (legs.Exists(l => l.Shin == i || l.Foot == i))
                turns[i] = legTurns[i];
        }
        MoveWhole(VectorOf(value("whole")), VectorOf(value("jump")));
        return (turns, positions);
    }

    public static Vector3 VectorOf(float[]? values, float otherwise = 0)
        => values == null ? new(otherwise) : new(values[0], values[1], values[2]);

    void MoveWhole(Vector3 angles, Vector3 jump)
    {
        var (turn, center) = (Angles.ToRotation(angles), positions[root]);
        for (var i = 0; i < turns.Length; i++)
            (turns[i], positions[i]) = (turn * turns[i], center + Vector3.Transform(positions[i] - center, turn) + jump);
    }

    readonly Dictionary<int, Quaternion> legTurns = [];

    Vector3 PositionOf(int i)
        => positions[bones.All[i].Parent] + Vector3.Transform(bones.All[i].Start - bones.All[bones.All[i].Parent].Start,
            turns[bones.All[i].Parent]);

    // The rotation of an arm that hangs down: first about itself, then out to its side, then forward.
    Quaternion Swing(int upper, float[] v)
    {
        var side = MathF.Sign(bones.All[upper].Start.X);
        return Angles.ToRotation(new(-v[0], 0, 0)) * Angles.ToRotation(new(0, 0, v[1] * side)) * Angles.ToRotation(
            new(0, -v[2] * side, 0));
    }

    // The rotation that lets a bone hang straight down.
    Quaternion Hanging(int i)
    {
        var direction = bones.All[i].End - bones.All[i].Start;
        return Quaternion.CreateFromAxisAngle(Vector3.UnitZ, -MathF.Atan2(direction.X, -direction.Y));
    }

    // Inverse kinematics: puts the foot where its control says, and bends the knee to match.
    void SolveLeg(Leg leg, float[] v)
    {
        var (thigh, shin, foot) = (bones.All[leg.Thigh], bones.All[leg.Shin], bones.All[leg.Foot]);
        var roll = Angles.ToRotation(new(v[3], 0, 0));
        var pivot = new Vector3(foot.Start.X, 0, foot.Start.Z + (v[3] > 0 ? leg.Toe : leg.Heel));
        var turn = Angles.ToRotation(new(0, v[4], 0));
        var ankle = Vector3.Transform(pivot + Vector3.Transform(foot.Start - pivot, roll) - foot.Start, turn) + foot.Start
            + new Vector3(v[0], v[1], v[2]);
        var hip = positions[leg.Thigh];
        var (upper, lower) = (Vector3.Distance(thigh.Start, shin.Start), Vector3.Distance(shin.Start, foot.Start));
        var direction = ankle - hip;
        var distance = Math.Clamp(direction.Length(), MathF.Abs(upper - lower) + 0.01f, (upper + lower) * 0.9995f);
        direction = Vector3.Normalize(direction);
        var front = Vector3.Transform(leg.Knee, Quaternion.Slerp(turns[thigh.Parent], turn, 0.5f));
        front = Vector3.Normalize(front - direction * Vector3.Dot(front, direction));
        var along = (upper * upper - lower * lower + distance * distance) / (2 * distance);
        var knee = hip + direction * along + front * MathF.Sqrt(Math.Max(0, upper * upper - along * along));
        turns[leg.Thigh] = Frame(knee - hip, front) * Quaternion.Conjugate(Frame(shin.Start - thigh.Start, leg.Knee));
        legTurns[leg.Shin] = Frame(hip + direction * distance - knee,
            front) * Quaternion.Conjugate(Frame(foot.Start - shin.Start, leg.Knee));
        legTurns[leg.Foot] = turn * roll;
    }

    static Quaternion Frame(Vector3 direction, Vector3 front)
    {
        var y = Vector3.Normalize(direction);
        var z = Vector3.Normalize(front - y * Vector3.Dot(front, y));
        var x = Vector3.Cross(y, z);
        return Quaternion.CreateFromRotationMatrix(new(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1));
    }
}
