using System.Numerics;
using System.Text;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Builds a skeleton's animation clips from its XML file. Each figure with this skeleton also gets the objects
/// and components in the file. If the attribute `controller` is set, the clips also form an animation set, such as
/// "BeastSet" for "Beast".</summary>
sealed class SkeletonGenerator() : Generator("Skeleton")
{
    static readonly string[] kinds = ["Bone", "Point", "Leg", "Arm", "Cloth", "Pose", "Motion"];

    static bool IsExtra(Node node)
        => node.Kind == "Object" || TypeTable.Find(node.Kind) is { } type && typeof(Component).IsAssignableFrom(type);

    /// <summary>Returns the XML of those parts of a skeleton that affect models. When this text changes, the models are
    /// rebuilt.</summary>
    public static string InputsOf(Node root)
        => string.Concat(root.Children.Where(n => n.Kind is "Bone" or "Point" || IsExtra(n)).Select(n => n.Element));

    protected override string Inputs(SourceFile source)
        => string.Join(' ', Xml.Read(source).Children.Where(IsExtra).Select(n => n.Kind));

    public static Skeleton Read(Node root)
    {
        var bones = Bones.Read(root.Children.Where(n => n.Kind == "Bone"));
        var points = new List<(string, Vector3, Vector3, string)>();
        foreach (var point in root.Children.Where(n => n.Kind == "Point"))
        {
            point.AllowOnly("name", "on", "at", "turn");
            points.Add((bones.All[bones.Find(point.Text("on"), point)].Name, VectorOrZero("at"), VectorOrZero("turn"),
                point.Text("name")));

            Vector3 VectorOrZero(string name) => point.Has(name) ? point.Vector(name) : default;
        }
        return new(bones, points, [.. root.Children.Where(IsExtra).Select(n => n.Element)]);
    }

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "controller");
        if (root.Children.FirstOrDefault(n => !kinds.Contains(n.Kind) && !IsExtra(n)) is { Element: not null } wrong)
            throw wrong.Error($"A <Skeleton> has {string.Join(", ", kinds)}, Object and components, but no <{wrong.Kind}>");
        var motions = Named(root, "Motion");
        var clips = MakeClips(source, root, Named(root, "Pose"), motions, motions.Values);
        return root.Has("controller")
            ? clips.Append(MakeSet(source, source.Name + "Set", root.Text("controller"), motions.Keys, otherwise: "Idle"))
            : clips;
    }

    public static Dictionary<string, Node> Named(Node root, string kind)
        => root.Children.Where(n => n.Kind == kind).ToDictionary(n => n.Text("name"));

    /// <summary>Creates an animation clip for each motion, named after the file and the motion, such as "Human_Walk".
    /// `models` contains the motions that others can name in their attribute `like` to be based on them.</summary>
    public static IEnumerable<BundledFile> MakeClips(SourceFile source, Node skeleton, Dictionary<string, Node> poses,
        Dictionary<string, Node> models, IEnumerable<Node> motions)
    {
        var bones = Read(skeleton).Bones;
        var rig = new Rig(bones, skeleton.Children.Where(n => n.Kind is "Leg" or "Arm" or "Cloth"));
        var maker = new MotionMaker(bones, rig, poses, models);
        var writer = new GltfWriter(bones);
        foreach (var motion in motions)
            writer.Add(maker.Make(motion));
        foreach (var clip in new GltfReader(source.Path, writer.Write()).ReadClips(source.Name + "_"))
            yield return new(source.Folder + clip.Name + ".clip", "clip", ClipFile.Write(clip));
    }

    public static BundledFile MakeSet(SourceFile source, string name, string controller, IEnumerable<string> motions,
        string otherwise)
    {
        var prefix = source.Name + "_";
        var set = new XElement("Data", new XAttribute("name", name), new XElement("AnimationSet",
            new XAttribute("controller", controller), new XAttribute("prefix", prefix), new XAttribute("otherwise", otherwise),
            new XAttribute("clips", string.Join(", ", motions.Select(m => prefix + m)))));
        return new(source.Folder + name + ".xml", "data", Encoding.UTF8.GetBytes(set.ToString()));
    }
}
