using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Creates the layouts of a model: its objects with bones, meshes and levels of detail, and the items that it
/// holds.</summary>
sealed class ModelLayouts(SourceFile source, Skeleton? skeleton, Dictionary<string, List<string>> meshes, int levels,
    Node model)
{
    // The minimum height of the model on the screen for each level of detail, as a fraction of the screen's height.
    static readonly string[] heights = ["0.2", "0.08", "0.01"];

    /// <summary>Parts of mesh names that mark special meshes: thin things without shadows, water, scenery beyond the
    /// walkable area, and separate objects.</summary>
    public const string Thin = "_Thin", Water = "_Lake", Beyond = "_Beyond", Apart = "_Apart";

    public IEnumerable<XElement> Make(List<Node> looks, List<PlacedLook> placed)
    {
        if (skeleton != null)
            yield return new("Layout", new XAttribute("name", source.Name + "_Bones"), skeleton.Layout());
        else if (looks.Count == 0)
            yield return new("Layout", new XAttribute("name", source.Name), Renderers(meshes.Values.SelectMany(m => m)),
                placed.Select(Placed));
        foreach (var look in looks)
        {
            look.AllowOnly("name", "parts", "holds", "tag");
            yield return new("Layout", new XAttribute("name", look.Text("name")),
                skeleton == null ? null : new XAttribute("use", source.Name + "_Bones"),
                look.Element.Attribute("tag"),
                Renderers(Split(look.Text("parts")).SelectMany(
                    p => meshes.GetValueOrDefault(p) ?? throw look.Error($"There is no <Part name=\"{p}\">"))),
                Split(look.Text("holds", "")).Select(h => Held(look, h)),
                // Objects and components inside the <Look> element, such as lights, are copied unchanged.
                look.Element.Elements());
        }
    }

    static string[] Split(string names) => names.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    // Creates an object for each mesh, and the group that switches between the levels of detail.
    IEnumerable<XElement> Renderers(IEnumerable<string> names)
    {
        var all = names.SelectMany(m => Enumerable.Range(0, levels).Select(l => (Level: l, Mesh: l == 0 ? m : m + l))).ToList();
        if (all.Count == 1)
            return [Renderer(all[0].Mesh)];
        var objects = all.Select(m => new XElement("Object", new XAttribute("name", m.Mesh),
            m.Mesh.Contains(Apart) ? new XAttribute("tag", Scenery.ThingTag) : null, Renderer(m.Mesh)));
        if (levels == 1)
            return objects;
        return objects.Append(
            new("LODGroup", new XElement("Levels", Enumerable.Range(0, levels).Select(l => new XElement("LODLevel",
            new XAttribute("height", l == levels - 1 ? heights[^1] : heights[l]),
            new XAttribute("renderers", string.Join(", ", all.Where(m => m.Level == l).Select(m => m.Mesh))))))));
    }

    XElement Renderer(string mesh)
    {
        var material = mesh.Contains(Water) ? "Lake" : model.Text("material", "");
        var seen = model.Text(mesh.Contains(Thin) && model.Has("thinSeen") ? "thinSeen" : "seen", "");
        return new(skeleton == null ? "MeshRenderer" : "SkinnedMeshRenderer", new XAttribute("Mesh", mesh),
            material.Length > 0 ? new XAttribute("Material", material) : null,
            seen.Length > 0 ? new XAttribute("DrawDistance", seen) : null,
            mesh.Contains(Thin) || mesh.Contains(Water) ? new XAttribute("CastsShadows", "false") : null);
    }

    static XElement Placed(PlacedLook look, int index) => new("Object", new XAttribute("name", look.Name + index),
        new XAttribute("use", look.Name), new XAttribute("at", $"{look.At.X:0.###} {look.At.Y:0.###} {look.At.Z:0.###}"),
        new XAttribute("turn", $"0 {look.Turn} 0"), new XAttribute("scale", look.Scale));

    // Attaches another model to a point of the figure. For example, "Sword@WeaponR" puts the sword into the right hand.
    XElement Held(Node look, string text)
    {
        var parts = text.Split('@');
        var points = skeleton?.Points ?? throw look.Error("Only a figure with bones can hold things");
        var point = points.Find(p => p.Name == parts[^1]);
        if (parts.Length != 2 || point.Name == null)
            throw look.Error(
                $"\"{text}\" should read Thing@Point; there are the points {string.Join(", ", points.Select(p => p.Name))}");
        var held = new XElement("Object", new XAttribute("name", point.Name),
            new XElement("Object", new XAttribute("name", parts[0]), new XAttribute("use", parts[0])));
        for (var bone = skeleton.Bones.Find(point.Bone); bone >= 0; bone = skeleton.Bones.All[bone].Parent)
            held = new("Object", new XAttribute("name", skeleton.Bones.All[bone].Name), held);
        return skeleton.Scale == 1 ? held : new("Object", new XAttribute("name", Skeleton.Scaler), held);
    }
}
