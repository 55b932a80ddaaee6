using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary> `&lt;Motions name="GuardMotions" bones="Human">` contains poses and motions for figures that move
/// differently from others with the same skeleton. It becomes an animation set of that name.
///
/// `&lt;Keep in="Walk Run" arm.R="14 26 0 74" />` creates new versions of the listed motions in which the right arm
/// stays in the given pose, for example because the figure carries something. </summary>
sealed class MotionsGenerator(SharedFiles shared) : Generator("Motions")
{
    protected override string Inputs(SourceFile source) => shared.SkeletonOf(source, Xml.Read(source)).Element.ToString();

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "bones");
        if (root.Children.FirstOrDefault(n => n.Kind is not ("Pose" or "Motion" or "Keep")) is { Element: not null } wrong)
            throw wrong.Error($"<Motions> has <Pose>s, <Motion>s and <Keep>s, but no <{wrong.Kind}>");
        var skeleton = shared.SkeletonOf(source, root);
        var (usual, own) = (SkeletonGenerator.Named(skeleton, "Motion"), SkeletonGenerator.Named(root, "Motion"));
        var poses = SkeletonGenerator.Named(skeleton, "Pose");
        foreach (var (name, pose) in SkeletonGenerator.Named(root, "Pose"))
            poses[name] = pose;
        var models = new Dictionary<string, Node>(usual);
        // A motion can extend another one, which it names in `like`. If it gives its own name there, it extends the
        // skeleton's motion of that name.
        foreach (var (name, motion) in own.ToArray())
            models[name] = own[name] = motion.Text("like", "") == name ? MotionMaker.Resolve(motion, usual) : motion;
        foreach (var keep in root.Children.Where(n => n.Kind == "Keep"))
            foreach (var name in keep.Text("in").Split(' ', StringSplitOptions.RemoveEmptyEntries))
                own[name] = WithKeep(own.TryGetValue(name, out var motion) || usual.TryGetValue(name, out motion)
                    ? MotionMaker.Resolve(motion, models) : throw keep.Error($"There is no motion {name}"), keep);
        var clips = SkeletonGenerator.MakeClips(source, skeleton, poses, models, own.Values).ToList();
        var controller = (string?)skeleton.Element.Element("Animator")?.Attribute("Controller") ?? "";
        return [.. clips, SkeletonGenerator.MakeSet(source, source.Name, controller, own.Keys, otherwise: "")];
    }

    static Node WithKeep(Node motion, Node keep)
    {
        var copy = new XElement(motion.Element);
        copy.Add(new XElement("Keep", keep.Element.Attributes().Where(a => a.Name != "in")));
        return new(keep.File, copy);
    }
}
