using System.Globalization;
using System.Numerics;
using System.Text;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// The bones of a kind of figure, places on it where things are held, and whatever else its object has.
sealed record Skeleton(Bones Bones, List<(string Bone, Vector3 At, Vector3 Turn, string Name)> Points, XElement[] Extras)
{
    /// As objects below each other.
    public IEnumerable<XElement> Layout() => Below(-1).Concat(Extras);

    IEnumerable<XElement> Below(int parent)
    {
        for (var i = 0; i < Bones.All.Count; i++)
            if (Bones.All[i].Parent == parent)
            {
                var bone = Bones.All[i];
                var at = bone.Start - (parent < 0 ? Vector3.Zero : Bones.All[parent].Start);
                yield return new("Object", new XAttribute("name", bone.Name), new XAttribute("at", Text(at)), Below(i),
                    Points.Where(p => p.Bone == bone.Name).Select(Point));
            }
    }

    static XElement Point((string Bone, Vector3 At, Vector3 Turn, string Name) point)
        => new("Object", new XAttribute("name", point.Name), new XAttribute("at", Text(point.At)), new XAttribute("turn", Text(point.Turn)));

    static string Text(Vector3 v) => string.Create(CultureInfo.InvariantCulture, $"{v.X:0.#####} {v.Y:0.#####} {v.Z:0.#####}");
}

/// `<Skeleton name="Human">` has `<Bone>`s, `<Point>`s and `<Motion>`s, which become clips. Objects and components in it are part
/// of every figure with these bones.
sealed class SkeletonGenerator() : Generator("Skeleton")
{
    static readonly string[] kinds = ["Bone", "Point", "Leg", "Arm", "Cloth", "Pose", "Motion"];

    static bool IsExtra(Node node) => node.Kind == "Object" || TypeTable.Find(node.Kind) is { } type && typeof(Component).IsAssignableFrom(type);

    static string PathOf(string content, SourceFile source, Node root) => Path.Combine(content, source.Folder, root.Text("bones") + ".xml");

    static string ReadText(string content, SourceFile source, Node root)
        => File.Exists(PathOf(content, source, root)) ? File.ReadAllText(PathOf(content, source, root)) : throw root.Error($"There is no file {root.Text("bones")}.xml beside this one");

    /// All that a skeleton is to others: its description, and what of it are components.
    public static string InputsOf(string content, SourceFile source, Node root)
        => ReadText(content, source, root) + KindsOfExtras(ReadNode(content, source, root));

    static string KindsOfExtras(Node root) => string.Join(' ', root.Children.Where(IsExtra).Select(n => n.Kind));

    protected override string Inputs(SourceFile source) => KindsOfExtras(Xml.Read(source));

    public static Skeleton Read(string content, SourceFile source, Node root)
        => Read(ReadNode(content, source, root));

    static Node ReadNode(string content, SourceFile source, Node root)
        => Xml.Read(new(source.Folder + root.Text("bones") + ".xml", Encoding.UTF8.GetBytes(ReadText(content, source, root))));

    static Skeleton Read(Node root)
    {
        var bones = Bones.Read(root.Children.Where(n => n.Kind == "Bone"));
        var points = new List<(string, Vector3, Vector3, string)>();
        foreach (var point in root.Children.Where(n => n.Kind == "Point"))
        {
            point.AllowOnly("name", "on", "at", "turn");
            points.Add((bones.All[bones.Find(point.Text("on"), point)].Name, Vector(point, "at"), Vector(point, "turn"), point.Text("name")));
        }
        return new(bones, points, [.. root.Children.Where(IsExtra).Select(n => n.Element)]);
    }

    static Vector3 Vector(Node node, string name) => node.Has(name) && node.Numbers(name, 3) is var n ? new(n[0], n[1], n[2]) : default;

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name");
        if (root.Children.FirstOrDefault(n => !kinds.Contains(n.Kind) && !IsExtra(n)) is { Element: not null } wrong)
            throw wrong.Error($"A <Skeleton> has {string.Join(", ", kinds)}, Object and components, but no <{wrong.Kind}>");
        var bones = Read(root).Bones;
        var poses = root.Children.Where(n => n.Kind == "Pose").ToDictionary(n => n.Text("name"));
        var rig = new Rig(bones, root.Children.Where(n => n.Kind is "Leg" or "Arm" or "Cloth"));
        var motions = root.Children.Where(n => n.Kind == "Motion").ToDictionary(n => n.Text("name"));
        var maker = new MotionMaker(bones, rig, poses, motions);
        var writer = new GltfWriter(bones);
        foreach (var motion in motions.Values)
            writer.Add(maker.Make(motion));
        foreach (var clip in new GltfReader(source.Path, writer.Write()).ReadClips(source.Name + "_"))
            yield return new(source.Folder + clip.Name + ".clip", "clip", ClipFile.Write(clip));
    }
}
