using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Generates a model's triangles from shapes described in XML, which content/models/README.md lists. `quality`
/// is the level of detail: 0 is the finest. Higher levels have fewer sides and omit shapes marked as
/// `detail`.</summary>
sealed partial class Sculptor(Palette palette, Bones? bones, Dictionary<string, Node> pieces, int quality = 0)
{
    // Values that shapes inherit from their parent groups.
    readonly record struct Setting(Matrix4x4 ToModel, string Color, float Glow, string Bones, float Vary, float Soft,
        bool IsPainted, Vector3 Lean, bool IsThin,
        Palette Palette, float Girth = 1);

    static readonly string[] common =
    [
        "at", "turn", "scale", "on", "along", "color", "glow", "bones", "vary", "soft", "detail", "mirror", "painted",
        "lean", "thin", "girth"
    ];

    readonly Random random = new(7);

    public Solid Make(Node part)
    {
        var solid = new Solid();
        DrawAll(part.Children, new(Matrix4x4.Identity, "white", 0, bones?.All[0].Name ?? "", 3, 0.05f, false, default,
            false, palette), solid);
        return solid;
    }

    // A `<Colors>` element applies to all shapes that follow it in the same group.
    void DrawAll(IEnumerable<Node> nodes, Setting setting, Solid into)
    {
        foreach (var node in nodes)
            if (node.Kind == "Colors")
            {
                setting = setting with { Palette = new(setting.Palette) };
                setting.Palette.AddAll(node);
            }
            else
            {
                Draw(node, setting, into);
            }
    }

    void Draw(Node node, Setting outer, Solid into)
    {
        if (node.Number("detail", 0) > 0 && quality >= 3 - node.Number("detail", 0))
            return;
        var setting = outer with
        {
            ToModel = TransformOf(node) * outer.ToModel,
            Color = node.Text("color", outer.Color),
            Glow = node.Number("glow", outer.Glow),
            Bones = node.Text("bones", node.Text("on", node.Text("along", outer.Bones))),
            Vary = node.Number("vary", outer.Vary),
            Soft = node.Number("soft", outer.Soft),
            Girth = node.Number("girth", 1) * outer.Girth,
            IsPainted = node.Text("painted", outer.IsPainted ? "true" : "false") == "true",
            Lean = node.Has("lean") ? node.Vector("lean") : outer.Lean,
            IsThin = node.Text("thin", outer.IsThin ? "true" : "false") == "true",
        };
        var own = new Solid { IsPainted = setting.IsPainted, Lean = setting.Lean, IsThin = setting.IsThin };
        switch (node.Kind)
        {
            case "Group": Allow(node); DrawAll(node.Children, setting, own); break;
            case "Repeat": DrawRepeated(node, setting, own); break;
            case "Use": DrawPiece(node, setting, own); break;
            case "Tube": DrawTube(node, setting, own); break;
            case "Tuft": DrawTuft(node, setting, own); break;
            case "Ball": DrawBall(node, setting, own); break;
            case "Block": DrawBlock(node, setting, own); break;
            case "Plate": DrawPlate(node, setting, own); break;
            case "Paving": DrawPaving(node, setting, own); break;
            case "Land": DrawLand(node, setting, own); break;
            default:
                throw node.Error(
                    $"There is no shape {node.Kind}.{TypeTable.Suggest(node.Kind, ["Group", "Repeat", "Use", "Tube", "Tuft", "Ball", "Block", "Plate", "Paving", "Land"])}");
        }
        into.Faces.AddRange(own.Faces);
        if (node.Text("mirror", "false") == "true" && Matrix4x4.Invert(outer.ToModel, out var back))
            into.AddAll(own, MirrorBy(back * Matrix4x4.CreateScale(-1, 1, 1) * outer.ToModel), turnsRound: true);
    }

    static void Allow(Node node, params string[] own) => node.AllowOnly([.. common, .. own]);

    Func<Corner, Corner> MirrorBy(Matrix4x4 mirror)
        => c => new(Vector3.Transform(c.Position, mirror), bones == null ? default : c.Bones.With(bones.TwinOf));

    Matrix4x4 TransformOf(Node node)
    {
        var transform = Matrix4x4.Identity;
        if (node.Has("scale"))
            transform *= Matrix4x4.CreateScale(node.Vector("scale"));
        if (node.Has("turn"))
            transform *= Matrix4x4.CreateFromQuaternion(Angles.ToRotation(node.Vector("turn")));
        if (node.Has("at"))
            transform *= Matrix4x4.CreateTranslation(node.Vector("at"));
        if (node.Has("along"))
        {
            var bone = BoneOf(node, "along");
            transform *= Matrix4x4.CreateFromQuaternion(Along(bone.End - bone.Start)) * Matrix4x4.CreateTranslation(bone.Start);
        }
        if (node.Has("on"))
            transform *= Matrix4x4.CreateTranslation(BoneOf(node, "on").Start);
        return transform;
    }

    Bone BoneOf(Node node, string name)
        => bones == null ? throw node.Error("This model has no bones") : bones.All[bones.Find(node.Text(name), node)];

    // Returns the rotation that makes the y axis point in a direction, while the front keeps facing forward as far as
    // possible.
    static Quaternion Along(Vector3 direction)
    {
        var (side, front) = Across(Vector3.Normalize(direction));
        var up = Vector3.Normalize(direction);
        return Quaternion.CreateFromRotationMatrix(new(side.X, side.Y, side.Z, 0, up.X, up.Y, up.Z, 0, front.X, front.Y,
            front.Z, 0, 0, 0, 0, 1));
    }

    // Returns two axes perpendicular to a direction and to each other. The second one points to the front if possible,
    // otherwise up.
    static (Vector3 Side, Vector3 Front) Across(Vector3 direction)
    {
        var front = MathF.Abs(direction.Z) > 0.85f ? Vector3.UnitY : Vector3.UnitZ;
        front = Vector3.Normalize(front - direction * Vector3.Dot(front, direction));
        return (Vector3.Cross(direction, front), front);
    }

    // Draws the children several times. Each copy is moved and rotated relative to the previous one.
    void DrawRepeated(Node node, Setting setting, Solid into)
    {
        Allow(node, "count", "by", "round");
        var by = node.Has("by") ? node.Vector("by") : Vector3.Zero;
        var step = Matrix4x4.CreateFromQuaternion(
            Angles.ToRotation(new(0, node.Number("round", 0), 0))) * Matrix4x4.CreateTranslation(by);
        var transform = Matrix4x4.Identity;
        for (var i = 0; i < (int)node.Number("count", 2); i++, transform *= step)
            DrawAll(node.Children, setting with { ToModel = transform * setting.ToModel }, into);
    }

    void DrawPiece(Node node, Setting setting, Solid into)
    {
        Allow(node, "piece");
        if (!pieces.TryGetValue(node.Text("piece"), out var piece))
            throw node.Error(
                $"There is no <Piece name=\"{node.Text("piece")}\">.{TypeTable.Suggest(node.Text("piece"), pieces.Keys)}");
        // Draw the children of `<Use>` first, because they can set the colours of the piece.
        DrawAll(node.Children.Concat(piece.Children), setting, into);
    }

    // Returns a named colour with a small random change of brightness, for a hand-painted look.
    Vector4 Paint(Node node, string color, in Setting setting)
    {
        try
        {
            var c = setting.Palette.Find(color);
            var change = 1 + (random.NextSingle() * 2 - 1) * setting.Vary / 100;
            return new(c.Red / 255f * change, c.Green / 255f * change, c.Blue / 255f * change, 1);
        }
        catch (FormatException e)
        {
            throw node.Error(e.Message);
        }
    }

    BoneChain? ChainOf(Node node, in Setting setting)
    {
        var all = bones;
        return all == null ? null : new(all, FindAll(setting.Bones), FindAll(node.Text("around", "")), setting.Soft);

        int[] FindAll(string names)
            => [.. names.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(b => all.Find(b, node))];
    }

    int Sides(Node node, int usual) => Math.Max(3, quality switch
    {
        0 => (int)node.Number("sides", usual),
        1 => (int)MathF.Ceiling(node.Number("sides", usual) * 0.7f),
        _ => (int)MathF.Ceiling(node.Number("sides", usual) * 0.5f),
    });
}
