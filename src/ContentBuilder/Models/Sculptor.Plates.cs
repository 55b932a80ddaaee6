using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Generates shapes with flat sides, such as beams, walls, blades and eyes.</summary>
sealed partial class Sculptor
{
    // Creates a box centred at the origin. `top` scales its upper side, and `bevel` cuts off its vertical edges.
    void DrawBlock(Node node, Setting setting, Solid into)
    {
        Allow(node, "size", "top", "shift", "bevel");
        var size = node.Numbers("size", 3);
        var top = node.Has("top") ? node.Numbers("top", 2) : [1, 1];
        var shift = node.Has("shift") ? node.Numbers("shift", 2) : [0, 0];
        var (x, y, z) = (size[0] / 2, size[1] / 2, size[2] / 2);
        var cut = node.Number("bevel", 0);
        Vector2[] outline = cut > 0 && quality == 0
            ? [new(-x + cut, -z), new(x - cut, -z), new(x, -z + cut), new(x, z - cut), new(x - cut, z), new(-x + cut, z),
                new(-x, z - cut), new(-x, -z + cut)]
            : [new(-x, -z), new(x, -z), new(x, z), new(-x, z)];
        Extrude(node, setting, into, outline.Length,
            i => new(outline[i].X, -y, outline[i].Y),
            i => new(outline[i].X * top[0] + shift[0], y, outline[i].Y * top[1] + shift[1]));
    }

    // Creates a plate from an outline in x and y, counter-clockwise as seen from the front. `edge` shrinks the front
    // side, for a blade or a cut gem: 0 keeps its size, and 1 shrinks it to a point.
    void DrawPlate(Node node, Setting setting, Solid into)
    {
        Allow(node, "points", "oval", "thick", "edge", "back");
        var outline = node.Has("oval") ? Oval(node) : [.. node.Text("points").Split(',').Select(p => Point(node, p))];
        if (outline.Length < 3)
            throw node.Error("A <Plate> needs three points at least");
        var thick = node.Number("thick", 0.01f) / 2;
        var edge = node.Number("edge", 0);
        var middle = outline.Aggregate((a, b) => a + b) / outline.Length;
        Extrude(node, setting, into, outline.Length,
            i => new(outline[i], -thick),
            i => new(Vector2.Lerp(outline[i], middle, edge), thick),
            hasFirst: node.Text("back", "true") == "true");
    }

    Vector2[] Oval(Node node)
    {
        var size = node.Numbers("oval", 2);
        var sides = quality == 0 ? 8 : 6;
        return [.. Enumerable.Range(0, sides).Select(i => MathF.SinCos((i + 0.5f) * 2 * MathF.PI / sides))
            .Select(a => new Vector2(a.Cos * size[0], a.Sin * size[1]))];
    }

    static Vector2 Point(Node node, string text)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return parts.Length == 2 && float.TryParse(parts[0], out var x) && float.TryParse(parts[1], out var y) ? new(x, y)
            : throw node.Error($"\"{text}\" should be two numbers; points are parted by commas");
    }

    void Extrude(Node node, Setting setting, Solid into, int count, Func<int, Vector3> first, Func<int, Vector3> last,
        bool hasFirst = true)
    {
        var chain = ChainOf(node, setting);
        var (near, far) = (new Corner[count], new Corner[count]);
        for (var i = 0; i < count; i++)
            (near[i], far[i]) = (At(first(i)), At(last(i)));
        var (nearMiddle, farMiddle) = (Middle(near), Middle(far));
        // Whether the corners run clockwise. This decides on which side the surfaces are visible.
        var isLeft = Vector3.Dot(Vector3.Cross(near[1].Position - near[0].Position, near[2].Position - near[0].Position),
            farMiddle.Position - nearMiddle.Position) > 0;
        // A thin plate gets no rim, because nobody would see it.
        var thickness = Vector3.Distance(nearMiddle.Position, farMiddle.Position);
        var hasRim = node.Kind != "Plate" || thickness > (quality == 0 ? 0.002f : 0.026f);
        var frontColor = Paint(node, setting.Color, setting);
        var backColor = Paint(node, setting.Color, setting);
        for (var i = 0; hasRim && i < count; i++)
        {
            var k = (i + 1) % count;
            if (isLeft)
                into.AddQuad(near[k], far[k], far[i], near[i], Paint(node, setting.Color, setting), setting.Glow);
            else
                into.AddQuad(near[i], far[i], far[k], near[k], Paint(node, setting.Color, setting), setting.Glow);
        }
        // Each side's triangles come one after the other, so that `Occlusion` shades them alike.
        AddSide(far, farMiddle, isLeft, frontColor);
        if (hasFirst)
            AddSide(near, nearMiddle, !isLeft, backColor);

        Corner At(Vector3 position)
        {
            var world = Vector3.Transform(position, setting.ToModel);
            return chain?.Attach(world, world) ?? new(world);
        }

        void AddSide(Corner[] outline, Corner middle, bool isForward, Vector4 color)
        {
            for (var i = 0; i < count; i++)
            {
                var k = (i + 1) % count;
                var (from, to) = isForward ? (i, k) : (k, i);
                if (count > 4)
                    into.Add(middle, outline[from], outline[to], color, setting.Glow);
                else if (from != 0 && to != 0)
                    into.Add(outline[0], outline[from], outline[to], color, setting.Glow);
            }
        }

        static Corner Middle(Corner[] outline)
            => outline[0] with { Position = outline.Select(c => c.Position).Aggregate((a, b) => a + b) / outline.Length };
    }
}
