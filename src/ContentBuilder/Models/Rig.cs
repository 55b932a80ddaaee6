using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Calculates a figure's pose from controls, which set the rotation of bones, the position of feet and the angles of
/// arms. `ClothMotion` then moves hair and cloth.
/// <code>
///     hips="x y z"                      offset from the rest position, in metres
///     Chest="forward right left"        rotation of any bone, by its name, in degrees
///     look="down right left"            direction of the head in degrees, independent of the body
///     foot.R="x y z roll turn"          offset in metres; positive roll lifts the heel, negative roll lifts the toes
///     arm.R="forward out twist bend"    degrees; 0 means that the arm hangs down
///     Hand.R="down right left"          degrees; at 0 with a hanging arm, a held item points forward
///     whole="forward right left"        rotates the finished pose around the hips, in degrees, e.g. for a somersault
///     jump="x y z"                      moves the finished pose, in metres
///     move.Lid="x y z"                  moves any bone away from its parent, in metres
///     size.Head="x y z"                 scales any bone and everything attached to it
///     wind="x y z"                      force on hair and cloth, in the same units as their stiffness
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

    /// <summary>Returns how many numbers set this control of a figure's pose, such as the 4 angles of "arm.R". Returns
    /// 0 if there is no such control.</summary>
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

    /// <summary>Calculates the rotations of a figure's bones and the positions of its joints, relative to the model.
    /// `value` returns the pose's numbers for a part of the figure, such as the angles for "arm.R", or null if the pose
    /// doesn't set them. The next call overwrites the returned arrays.</summary>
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
            if (i == neck && value("look") is { } look)   // The neck turns halfway towards the direction of the head.
                turns[i] = Quaternion.Slerp(turns[i], Angles.ToRotation(new(look[0], look[1], look[2])), 0.5f);
            if (i == head && value("look") is { } gaze)
                turns[i] = Angles.ToRotation(new(gaze[0], gaze[1], gaze[2]));
            if (arms.Find(a => a.Upper == i) is { } upper && value(upper.Control) is { } a)
                turns[i] = turns[bone.Parent] * Swing(i, a) * Hanging(i);
            if (arms.Find(a => a.Lower == i) is { } lower && value(lower.Control) is { } b)
                turns[i] = turns[bones.All[lower.Upper].Parent] * Swing(lower.Upper,
                    b) * Angles.ToRotation(new(-b[3], 0, 0)) * Hanging(i) * own;
            // The hand's angles are given as if the arm hung straight down, so convert them to the arm's actual
            // position.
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

    // Returns the rotation of an arm relative to hanging down. It first twists, then moves out to the side, then
    // forward.
    Quaternion Swing(int upper, float[] v)
    {
        var side = MathF.Sign(bones.All[upper].Start.X);
        return Angles.ToRotation(new(-v[0], 0, 0)) * Angles.ToRotation(new(0, 0, v[1] * side)) * Angles.ToRotation(
            new(0, -v[2] * side, 0));
    }

    // Returns the rotation that makes a bone point straight down.
    Quaternion Hanging(int i)
    {
        var direction = bones.All[i].End - bones.All[i].Start;
        return Quaternion.CreateFromAxisAngle(Vector3.UnitZ, -MathF.Atan2(direction.X, -direction.Y));
    }

    // Moves the foot as `v` says, and bends the knee so that the leg reaches it. `v` contains the numbers of a control
    // such as "foot.R".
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
