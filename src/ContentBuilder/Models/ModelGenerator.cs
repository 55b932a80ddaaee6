using System.Globalization;
using System.Numerics;
using System.Text;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// Models out of descriptions. `<Model name="Hero" bones="Human">` has `<Colors>`, `<Piece>`s that are used several times,
/// `<Part>`s, each a mesh of its own, and `<Look>`s, each a layout with some of the parts.
sealed class ModelGenerator(string content) : Generator("Model")
{
    protected override string Inputs(SourceFile source)
        => Xml.Read(source) is var root && root.Has("bones") ? SkeletonGenerator.ReadText(content, source, root) : "";

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "bones", "ground", "reach", "levels", "wobble");
        var palette = new Palette();
        var pieces = new Dictionary<string, Node>();
        var (parts, looks) = (new List<Node>(), new List<Node>());
        foreach (var node in root.Children)
            switch (node.Kind)
            {
                case "Colors": palette.AddAll(node); break;
                case "Piece": pieces.Add(node.Text("name"), node); break;
                case "Part": parts.Add(node); break;
                case "Look": looks.Add(node); break;
                default: throw node.Error($"A <Model> has <Colors>, <Piece>s, <Part>s and <Look>s, but no <{node.Kind}>");
            }
        var skeleton = root.Has("bones") ? SkeletonGenerator.Read(content, source, root) : null;
        var levels = (int)root.Number("levels", skeleton == null ? 1 : 3);
        var writer = new GltfWriter(skeleton?.Bones);
        foreach (var part in parts)
            for (var level = 0; level < levels; level++)
            {
                var solid = new Sculptor(palette, skeleton?.Bones, pieces, level).Make(part);
                Occlusion.Bake(solid, root.Number("reach", 0.35f), new(0.42f, 0.40f, 0.55f), root.Text("ground", "false") == "true");
                writer.Add(source.Name + (parts.Count > 1 || part.Has("name") ? "_" + part.Text("name") : "") + (level > 0 ? level.ToString(CultureInfo.InvariantCulture) : ""), solid);
            }
        var reader = new GltfReader(source.Path, writer.Write());
        foreach (var node in reader.Roots.Where(n => n.Mesh != null))
            yield return new(source.Folder + node.Name + ".mesh", "mesh", MeshFile.Write(reader.ReadMesh(node, node.Name)));
        foreach (var layout in Layouts(source, skeleton, parts, looks, levels))
            yield return new($"{source.Folder}{(string)layout.Attribute("name")!}.xml", "layout", Encoding.UTF8.GetBytes(layout.ToString()));
    }

    static IEnumerable<XElement> Layouts(SourceFile source, Skeleton? skeleton, List<Node> parts, List<Node> looks, int levels)
    {
        if (skeleton == null)
        {
            yield return new("Layout", new XAttribute("name", source.Name), Renderers(source.Name, "MeshRenderer", parts.Select(p => p.Has("name") ? source.Name + "_" + p.Text("name") : source.Name), levels));
            yield break;
        }
        yield return new("Layout", new XAttribute("name", source.Name + "_Bones"), skeleton.Layout());
        foreach (var look in looks)
        {
            look.AllowOnly("name", "parts", "holds");
            var names = look.Text("parts").Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (names.FirstOrDefault(n => parts.TrueForAll(p => p.Text("name") != n)) is { } missing)
                throw look.Error($"There is no <Part name=\"{missing}\">");
            yield return new("Layout", new XAttribute("name", look.Text("name")), new XAttribute("use", source.Name + "_Bones"),
                Renderers(source.Name, "SkinnedMeshRenderer", names.Select(n => source.Name + "_" + n), levels),
                look.Text("holds", "").Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(h => Held(look, skeleton, h)));
        }
    }

    /// "Sword@WeaponR": another model's layout below a point of the figure.
    static XElement Held(Node look, Skeleton skeleton, string text)
    {
        var parts = text.Split('@');
        var point = skeleton.Points.Find(p => p.Name == parts[^1]);
        if (parts.Length != 2 || point.Name == null)
            throw look.Error($"\"{text}\" should read Thing@Point; there are the points {string.Join(", ", skeleton.Points.Select(p => p.Name))}");
        var held = new XElement("Object", new XAttribute("name", point.Name), new XElement("Object", new XAttribute("name", parts[0]), new XAttribute("use", parts[0])));
        for (var bone = skeleton.Bones.Find(point.Bone); bone >= 0; bone = skeleton.Bones.All[bone].Parent)
            held = new("Object", new XAttribute("name", skeleton.Bones.All[bone].Name), held);
        return held;
    }

    /// An object for each mesh, and the group that chooses among the levels of detail.
    static IEnumerable<XElement> Renderers(string name, string component, IEnumerable<string> meshes, int levels)
    {
        var all = meshes.SelectMany(m => Enumerable.Range(0, levels).Select(l => (Level: l, Mesh: l == 0 ? m : m + l))).ToList();
        if (all.Count == 1)
            return [new(component, new XAttribute("Mesh", all[0].Mesh))];
        var objects = all.Select(m => new XElement("Object", new XAttribute("name", m.Mesh), new XElement(component, new XAttribute("Mesh", m.Mesh))));
        if (levels == 1)
            return objects;
        string[] heights = ["0.3", "0.12", "0.015"];
        var group = new XElement("LODGroup", new XElement("Levels", Enumerable.Range(0, levels).Select(l => new XElement("LODLevel",
            new XAttribute("height", l == levels - 1 ? heights[^1] : heights[l]),
            new XAttribute("renderers", string.Join(", ", all.Where(m => m.Level == l).Select(m => m.Mesh)))))));
        return objects.Append(group);
    }
}
