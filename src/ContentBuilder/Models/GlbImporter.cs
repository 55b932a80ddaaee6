using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Larkfield.Engine;
using GltfNode = SharpGLTF.Schema2.Node;

namespace Larkfield.ContentBuilder;

/// <summary>Imports models created by artists, as binary glTF files. "Knight.glb" becomes the layout Knight with its
/// objects and bones, a mesh for each object, and a clip such as "Knight_Walk" for each animation. Objects called
/// "Body_LOD0", "Body_LOD1" … become levels of detail.</summary>
static partial class GlbImporter
{
    const string Heights = "0.3 0.12 0.05 0.015";

    public static BundledFile[] Run(SourceFile source, Cache cache)
        => BundleFile.Read(cache.Get(["glb", typeof(GlbImporter), source.Path, source.Content],
            () => BundleFile.Write([], [.. Make(source)]))).Files;

    static IEnumerable<BundledFile> Make(SourceFile source)
    {
        var reader = new GltfReader(source.Path, source.Content);
        var meshes = new Dictionary<string, Mesh>();
        var levels = new SortedDictionary<int, List<string>>();
        var objects = reader.Roots.Select(r => Object(r, "")).ToList();
        if (levels.Count > 1)
            objects.Add(new("LODGroup", new XElement("Levels", levels.Select(l => new XElement("LODLevel",
                new XAttribute("height", Heights.Split(' ')[l.Key == levels.Keys.Last() ? 3 : Math.Min(l.Key, 2)]),
                new XAttribute("renderers", string.Join(", ", l.Value)))))));
        foreach (var (name, mesh) in meshes)
            yield return new(source.Folder + name + ".mesh", "mesh", MeshFile.Write(mesh));
        foreach (var clip in reader.ReadClips(source.Name + "_"))
            yield return new(source.Folder + clip.Name + ".clip", "clip", ClipFile.Write(clip));
        yield return new(source.Folder + source.Name + ".xml", "layout",
            Encoding.UTF8.GetBytes(new XElement("Layout", new XAttribute("name", source.Name), objects).ToString()));

        XElement Object(GltfNode node, string path)
        {
            var name = string.IsNullOrEmpty(node.Name) ? $"Object{node.LogicalIndex}" : node.Name;
            var transform = node.LocalTransform.GetDecomposed();
            var o = new XElement("Object", new XAttribute("name", name),
                new XAttribute("at", Text(GltfSpace.Turn(transform.Translation))),
                new XAttribute("turn", Text(Angles.FromRotation(GltfSpace.Turn(transform.Rotation)))),
                new XAttribute("scale", Text(transform.Scale)));
            if (node.Mesh != null)
            {
                var mesh = name.StartsWith(source.Name, StringComparison.Ordinal) ? name : source.Name + "_" + name;
                while (meshes.ContainsKey(mesh))
                    mesh += "_";
                meshes[mesh] = reader.ReadMesh(node, mesh);
                o.Add(new XElement(node.Skin != null ? "SkinnedMeshRenderer" : "MeshRenderer", new XAttribute("Mesh", mesh)));
                if (Level().Match(name) is { Success: true } match)
                {
                    var level = int.Parse(match.Groups[1].Value, CultureInfo.InvariantCulture);
                    if (!levels.TryGetValue(level, out var same))
                        levels[level] = same = [];
                    same.Add(path + name);
                }
            }
            o.Add(node.VisualChildren.Select(c => Object(c, path + name + "/")));
            return o;
        }
    }

    static string Text(Vector3 v) => string.Create(CultureInfo.InvariantCulture, $"{v.X:0.#####} {v.Y:0.#####} {v.Z:0.#####}");

    [GeneratedRegex(@"_LOD(\d)$")]
    private static partial Regex Level();
}
