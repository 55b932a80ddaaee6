using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Generates shapes that consist of rings, such as limbs, bodies, hair and towers.</summary>
sealed partial class Sculptor
{
    // A cross-section of a tube. `Width`, `Front` and `Back` are the distances from the centre to the sides, the front
    // and the back. `Square` is 0 for a round ring and 1 for a rectangular one.
    readonly record struct Ring(Vector3 Center, float Width, float Front, float Back, float Square, Quaternion Turn,
        string? Color)
    {
        public Ring Times(float girth) => this with { Width = Width * girth, Front = Front * girth, Back = Back * girth };
    }

    void DrawTube(Node node, Setting setting, Solid into)
    {
        Allow(node, "sides", "ends", "inside", "arc", "square", "phase", "around", "level");
        var rings = node.Children.Select(r => ReadRing(r, node.Number("square", 0)).Times(setting.Girth)).ToList();
        if (rings.Count < 2)
            throw node.Error("A <Tube> needs two <Ring>s at least");
        Sweep(node, setting, into, rings, Sides(node, 8), node.Text("ends", "flat flat"));
    }

    Ring ReadRing(Node node, float square)
    {
        if (node.Kind != "Ring")
            throw node.Error($"A <Tube> has <Ring>s, but no <{node.Kind}>");
        node.AllowOnly("at", "on", "size", "square", "turn", "color");
        var at = node.Has("at") ? node.Vector("at") : Vector3.Zero;
        if (node.Has("on"))
        {
            var on = node.Text("on").Split(' ');
            var bone = bones == null ? throw node.Error("This model has no bones") : bones.All[bones.Find(on[0], node)];
            at += Vector3.Lerp(bone.Start, bone.End, on.Length > 1 ? float.Parse(on[1]) : 0);
        }
        var count = node.Text("size").Split(' ', StringSplitOptions.RemoveEmptyEntries).Length;
        // The ring's width, and its depth to the front and to the back. A missing number equals the one before it.
        var size = node.Numbers("size", count is 1 or 2 ? count : 3);
        return new(at, size[0], size[Math.Min(1, size.Length - 1)], size[^1], node.Number("square", square),
            node.Has("turn") ? Angles.ToRotation(node.Vector("turn")) : Quaternion.Identity,
            node.Has("color") ? node.Text("color") : null);
    }

    // Connects rings with faces to form a tube. `arc` limits it to a range of angles, for example for a cape.
    void Sweep(Node node, Setting setting, Solid into, List<Ring> rings, int sides, string ends)
    {
        var arc = node.Has("arc") ? node.Numbers("arc", 2) : [0, 360];
        var isClosed = arc[1] - arc[0] >= 360;
        var phase = node.Number("phase", 0) * MathF.PI / 180;
        // Whether all rings of the tube lie flat. Otherwise, they are perpendicular to the tube's direction.
        var isLevel = node.Text("level", "false") == "true";
        var chain = ChainOf(node, setting);
        var columns = isClosed ? sides : sides + 1;
        var grid = new Corner[rings.Count, columns];
        var centers = new Corner[rings.Count];
        var sideBefore = Vector3.Zero;
        for (var i = 0; i < rings.Count; i++)
        {
            var (side, front) = Across(isLevel ? Vector3.UnitY : DirectionAt(rings, i));
            // Where a tube bends from lying to standing, `Across` turns by half: it would be pinched there.
            if (isClosed && Vector3.Dot(side, sideBefore) < 0)
            {
                (side, front) = (-side, -front);
                rings[i] = rings[i] with { Front = rings[i].Back, Back = rings[i].Front };
            }
            sideBefore = side;
            var center = Vector3.Transform(rings[i].Center, setting.ToModel);
            centers[i] = Attach(center);
            for (var j = 0; j < columns; j++)
            {
                var angle = (arc[0] + (arc[1] - arc[0]) * j / sides) * MathF.PI / 180 + phase;
                grid[i, j] =
                    Attach(Vector3.Transform(rings[i].Center + Vector3.Transform(PointOn(rings[i], angle, side, front),
                        rings[i].Turn), setting.ToModel));
            }

            Corner Attach(Vector3 position) => chain?.Attach(position, center) ?? new(position);
        }
        var color = setting.Color;
        for (var i = 0; i + 1 < rings.Count; i++)
        {
            color = rings[i].Color ?? color;
            for (var j = 0; j < sides; j++)
            {
                var k = (j + 1) % columns;
                into.AddQuad(grid[i, j], grid[i + 1, j], grid[i + 1, k], grid[i, k], Paint(node, color, setting), setting.Glow);
                if (node.Has("inside"))
                    into.AddQuad(grid[i, j], grid[i, k], grid[i + 1, k], grid[i + 1, j],
                        Paint(node, node.Text("inside"), setting), setting.Glow);
            }
        }
        if (!isClosed || ends.Split(' ') is not [var first, var last])
            return;
        for (var j = 0; j < sides; j++)
        {
            var k = (j + 1) % sides;
            if (first == "flat")
                into.Add(centers[0], grid[0, j], grid[0, k], Paint(node, rings[0].Color ?? setting.Color, setting), setting.Glow);
            if (last == "flat")
                into.Add(centers[^1], grid[rings.Count - 1, k], grid[rings.Count - 1, j],
                    Paint(node, rings[^1].Color ?? color, setting), setting.Glow);
        }
    }

    static Vector3 DirectionAt(List<Ring> rings, int i)
    {
        var direction = rings[Math.Min(i + 1, rings.Count - 1)].Center - rings[Math.Max(i - 1, 0)].Center;
        return direction.LengthSquared() > 1e-10f ? Vector3.Normalize(direction) : Vector3.UnitY;
    }

    static Vector3 PointOn(Ring ring, float angle, Vector3 side, Vector3 front)
    {
        var (sin, cos) = MathF.SinCos(angle);
        var out1 = 1 / Math.Max(MathF.Abs(sin), MathF.Abs(cos));
        var reach = 1 + (out1 - 1) * ring.Square;
        return side * (cos * reach * ring.Width) + front * (sin * reach * (sin > 0 ? ring.Front : ring.Back));
    }

    // Creates a pointed strand, for example of hair. It runs from `from` to `to` and is bent towards `by`.
    void DrawTuft(Node node, Setting setting, Solid into)
    {
        Allow(node, "sides", "from", "by", "to", "size", "steps", "tip", "phase");
        var (from, to) = (node.Vector("from"), node.Vector("to"));
        var by = node.Has("by") ? node.Vector("by") : (from + to) / 2;
        var size = node.Numbers("size", 2);
        var steps = quality == 0 ? (int)node.Number("steps", 3) : 2;
        var tip = node.Number("tip", 0);
        var rings = new List<Ring>();
        for (var i = 0; i <= steps; i++)
        {
            var t = i / (float)steps;
            var position = Vector3.Lerp(Vector3.Lerp(from, by, t), Vector3.Lerp(by, to, t), t);
            var left = float.Lerp(MathF.Sqrt(1 - t * t * 0.999f), 1, tip);
            rings.Add(new(position, size[0] * left, size[1] * left, size[1] * left, 0, Quaternion.Identity, null));
        }
        Sweep(node, setting, into, rings, Sides(node, 5), "flat flat");
    }

    void DrawBall(Node node, Setting setting, Solid into)
    {
        Allow(node, "sides", "rings", "size", "phase", "square");
        var size = node.Numbers("size", 3);
        var count = Math.Max(3, (int)node.Number("rings", 5) - quality);
        var rings = new List<Ring>();
        for (var i = 0; i <= count; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.PI / count);
            if (i == 0 || i == count)
                sin = 0;
            rings.Add(new(new(0, -cos * size[1], 0), sin * size[0], sin * size[2], sin * size[2], node.Number("square", 0),
                Quaternion.Identity, null));
        }
        Sweep(node, setting, into, rings, Sides(node, 8), "open open");
    }
}
