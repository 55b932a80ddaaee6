using System.Globalization;
using System.Numerics;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Generates models from XML descriptions. `&lt;Model bones="Human">` contains `&lt;Colors>`, reusable
/// `&lt;Piece>`s, `&lt;Part>`s, which each become a mesh, and `&lt;Look>`s, which each become a layout with some of the
/// parts. A model without bones and looks becomes one layout with all parts.</summary>
sealed class ModelGenerator(SharedFiles shared) : Generator("Model")
{
    protected override string Inputs(SourceFile source)
    {
        var root = Xml.Read(source);
        var kits = string.Concat(shared.KitsOf(source, root).Select(k => k.Element));
        return root.Has("bones") ? kits + SkeletonGenerator.InputsOf(shared.SkeletonOf(source, root)) : kits;
    }

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "bones", "ground", "reach", "levels", "chunk", "material", "kit", "scale", "top", "motions",
            "seen", "thinSeen");
        var palette = new Palette();
        var pieces = new Dictionary<string, Node>();
        var (parts, looks) = (new List<Node>(), new List<Node>());
        foreach (var node in shared.KitsOf(source, root).Append(root).SelectMany(r => r.Children))
            switch (node.Kind)
            {
                case "Colors": palette.AddAll(node); break;
                // A <Piece> in the model's own file replaces one of the same name from a shared file.
                case "Piece": pieces[node.Text("name")] = node; break;
                case "Shift": break;
                case "Part": parts.Add(node); break;
                case "Look": looks.Add(node); break;
                default: throw node.Error($"A <Model> has <Colors>, <Piece>s, <Part>s and <Look>s, but no <{node.Kind}>");
            }
        var skeleton = root.Has("bones") ? SkeletonGenerator.Read(shared.SkeletonOf(source, root)).FittedTo(root) : null;
        var levels = (int)root.Number("levels", skeleton == null ? 1 : 3);
        var writer = new GltfWriter(skeleton?.Bones, skeleton?.Scale ?? 1);
        var meshes = new Dictionary<string, List<string>>();
        var placed = new List<PlacedLook>();
        foreach (var part in parts)
        {
            part.AllowOnly("name");
            var name = part.Has("name") ? source.Name + "_" + part.Text("name") : source.Name;
            meshes[part.Text("name", "")] = Add(name, level =>
            {
                var sculptor = new Sculptor(palette, skeleton?.Bones, pieces, level);
                var solid = Paint(root, sculptor.Make(part));
                if (level == 0)
                    placed.AddRange(sculptor.PlacedLooks);
                return solid;
            });
        }
        var reader = new GltfReader(source.Path, writer.Write());
        foreach (var node in reader.Roots.Where(n => n.Mesh != null))
            yield return new(source.Folder + node.Name + ".mesh", "mesh", MeshFile.Write(reader.ReadMesh(node, node.Name)));
        foreach (var layout in new ModelLayouts(source, skeleton, meshes, levels, root).Make(looks, placed))
            yield return new($"{source.Folder}{(string)layout.Attribute("name")!}.xml", "layout",
                Encoding.UTF8.GetBytes(layout.ToString()));

        List<string> Add(string name, Func<int, Solid> make)
        {
            var whole = make(0);
            var names = AddChunks(name, whole.Only(f => f is { IsThin: false, Kind: FaceKind.Usual }));
            names.AddRange(AddChunks(name + ModelLayouts.Beyond, whole.Only(f => f is { IsThin: false, Kind: FaceKind.Beyond })));
            names.AddRange(AddChunks(name + ModelLayouts.Water, whole.Only(f => f.Kind == FaceKind.Water)));
            names.AddRange(AddChunks(name + ModelLayouts.Thin, whole.Only(f => f.IsThin)));
            foreach (var (i, thing) in whole.Things().Index())
            {
                names.Add($"{name}{ModelLayouts.Apart}{i}");
                writer.Add(names[^1], thing);
            }
            for (var level = 1; level < levels; level++)
                writer.Add(name + level.ToString(CultureInfo.InvariantCulture), make(level));
            return names;
        }

        List<string> AddChunks(string name, Solid solid)
        {
            var chunks = solid.Faces.Count == 0 ? [] : solid.Split(root.Number("chunk", 0));
            List<string> names = chunks.Count == 1 ? [name] : [.. chunks.Select((_, i) => $"{name}_{i}")];
            for (var i = 0; i < chunks.Count; i++)
                writer.Add(names[i], chunks[i]);
            return names;
        }
    }

    static Solid Paint(Node root, Solid solid)
    {
        Occlusion.Bake(solid, root.Number("reach", 0.35f), new Vector3(0.42f, 0.40f, 0.55f),
            root.Text("ground", "false") == "true");
        return root.Has("scale") ? solid.Scaled(root.Number("scale", 1)) : solid;
    }
}
