using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Larkfield.ContentBuilder;

/// <summary>The bones of a type of figure, the points where items can be attached, and additional elements for its
/// layout.</summary>
sealed record Skeleton(Bones Bones, List<(string Bone, Vector3 At, Vector3 Turn, string Name)> Points, XElement[] Extras)
{
    /// <summary>The name of the object above the bones that scales the whole figure.</summary>
    public const string Scaler = "Scaled";

    /// <summary>The scale of the figure. It is applied to the parent of the bones and not to the bones themselves,
    /// because clips contain the position of the hips in unscaled metres.</summary>
    public float Scale { get; init; } = 1;

    /// <summary>Returns the skeleton as elements of a layout: the nested bones, and then `Extras`, such as the
    /// animator.</summary>
    public IEnumerable<XElement> Layout()
    {
        var bones = Scale == 1 ? Below(-1)
            : [new("Object", new XAttribute("name", Scaler), new XAttribute("scale", Text(new(Scale))), Below(-1))];
        return bones.Concat(Extras);
    }

    /// <summary>Returns the skeleton with the changes that a `&lt;Model>` describes: its `scale`, the height of the
    /// pivot `top`, its own animations (`motions`), and bones moved with `&lt;Shift>`.</summary>
    public Skeleton FittedTo(Node model)
    {
        foreach (var shift in model.Children.Where(n => n.Kind == "Shift"))
        {
            shift.AllowOnly("bone", "by");
            Bones.Shift(Bones.Find(shift.Text("bone"), shift), shift.Vector("by"));
        }
        var scale = model.Number("scale", 1);
        var extras = Array.ConvertAll(Extras, e => new XElement(e));
        if (model.Has("motions"))
            Array.Find(extras, e => e.Name == "Animator")?.SetAttributeValue("Controller", model.Text("motions"));
        foreach (var pivot in extras.Where(e => (string?)e.Attribute("name") == "Pivot").Elements("Object"))
        {
            var at = new Node(model.File, pivot).Numbers("at", 3);
            var isTop = (string?)pivot.Attribute("name") == "Top";
            var height = isTop ? model.Number("top", at[1]) : at[1];
            pivot.SetAttributeValue("at", Text(new Vector3(at[0], height, at[2]) * scale));
        }
        return this with { Scale = scale, Extras = extras };
    }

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

    // Creates the object for an attachment point. It reverses the figure's scale, so that attached objects keep their
    // size, for example a rider on a large mount.
    XElement Point((string Bone, Vector3 At, Vector3 Turn, string Name) point)
        => new("Object", new XAttribute("name", point.Name), new XAttribute("at", Text(point.At)),
            new XAttribute("turn", Text(point.Turn)), Scale == 1 ? null : new XAttribute("scale", Text(new(1 / Scale))));

    static string Text(Vector3 v) => string.Create(CultureInfo.InvariantCulture, $"{v.X:0.#####} {v.Y:0.#####} {v.Z:0.#####}");
}
