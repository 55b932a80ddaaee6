using System.Text;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Creates the files of one model in the bundle "unit": its skeleton template, its parts by item, and its
/// animation sets. Meshes and clips remain in the bundle of the models.</summary>
sealed class UnitAssetWriter(UnitDescription unit)
{
    static readonly string[] levels = ["", "_Lod01", "_Lod02"];

    static readonly string[] setTypes =
    [
        UnitAnimLoader.BATTLE, UnitAnimLoader.TOWN, UnitAnimLoader.SIMPLE, UnitAnimLoader.CUTSCENE,
        UnitAnimLoader.IDLE
    ];

    string SkeletonName => $"Unit{unit.Model}";

    public IEnumerable<BundledFile> Write() =>
    [
        File(VLAssetManager.UNIT, Skeleton()),
        Data(UnitBoneScriptableObject.GetAssetName(unit.Model), Bones()),
        .. unit.Wears.SelectMany(wear => wear.Items.Select(item
            => Data(UnitPartScriptableObject.GetAssetName(unit.Model, item), Parts(wear)))),
        .. AnimationSets(),
    ];

    /// <summary>Creates an XML element. Omits attributes whose value is null.</summary>
    public static XElement Element(string kind, params (string Name, object? Value)[] attributes)
        => new(kind, attributes.Where(a => a.Value != null).Select(a => new XAttribute(a.Name, a.Value!)));

    /// <summary>Creates the file for a `&lt;Layout>` or `&lt;Data>` element. The element's attribute `name` becomes the
    /// file name.</summary>
    public static BundledFile File(string folder, XElement root)
        => new($"{folder}/{root.Attribute("name")!.Value}.xml", root.Name.LocalName.ToLowerInvariant(),
            Encoding.UTF8.GetBytes(root.ToString()));

    static BundledFile Data(string name, XElement record)
        => File(VLAssetManager.UNIT, new("Data", new XAttribute("name", name), record));

    // Creates the skeleton layout, with the components that every unit needs: a collider, pivots and an animator, which
    // is enabled when the unit first gets its equipment.
    XElement Skeleton()
    {
        var layout = Element("Layout", ("name", SkeletonName), ("use", unit.Skeleton.Name), ("scale", unit.Scale));
        var points = unit.Wears.SelectMany(w => w.Holds).Select(h => h.Point.Object)
            .Append(unit.Skeleton.FindBone("RidePivot")).OfType<SceneObject>().Distinct()
            .Select(point => Shortcut(point.Name, point.Path[(unit.Skeleton.Name.Length + 1)..]));
        layout.Add(
            Element("Animator", ("enabled", false)),
            Element("CapsuleCollider", ("center", $"0 {unit.Height / 2} 0"), ("radius", unit.Radius), ("height", unit.Height)),
            new XElement("Object", new XAttribute("name", "Pivot"), Pivot("Top", unit.Height), Pivot("Center", unit.Height / 2)),
            new XElement("ShortCutListPreset", new XElement("items", Shortcut("Pivot_Center", "Pivot/Center"), points)),
            unit.Node.Children.Where(child => !UnitDescription.OwnElements.Contains(child.Kind)).Select(child => child.Element));
        return layout;
    }

    XElement? Pivot(string name, float height)
        => unit.Skeleton.Find("Pivot/" + name).Alive() ? null : Element("Object", ("name", name), ("at", $"0 {height} 0"));

    static XElement Shortcut(string name, string path) => Element("ShortCutAtItem", ("atName", name), ("tr", path));

    // Creates the record that lists the unit's skeletons and body parts for each level of detail.
    XElement Bones()
    {
        var record = Element(nameof(UnitBoneScriptableObject),
            [.. levels.Take(unit.HasBones ? levels.Length : 1).Select(level => ("prefab" + level, (object?)$"@{SkeletonName}"))]);
        record.Add(Meshes("normal", unit.Body), Meshes("hair", unit.Hair), Meshes("tail", unit.Tail));
        return record;
    }

    IEnumerable<XElement> Meshes(string field, string[] parts)
    {
        for (var level = 0; level < levels.Length && parts.Length > 0; level++)
        {
            var meshes = Array.ConvertAll(parts, part => unit.MeshOf(part, level));
            yield return Element(field + levels[level],
                ("meshes", string.Join(',', meshes.Select(mesh => mesh.Name))),
                ("bones", string.Join(',', meshes.SelectMany(mesh => mesh.BoneNames))),
                ("materials", string.Join(',',
                    meshes.SelectMany(mesh => mesh.Parts).Select(_ => unit.Node.Text("material", "Figure")))));
        }
    }

    XElement Parts(UnitDescription.Wear wear)
    {
        var worn = wear.Parts.Length == 0 ? null
            : new XElement(nameof(PartFrag), new XAttribute("PART_NAME", wear.Parts[0]), Meshes("normal", wear.Parts));
        var held = wear.Holds.Select(h => Element(nameof(PartFrag),
            [("PART_NAME", "WEAPON_" + h.Name), ("SHORTCUT_NAME", h.Point.Name),
                .. levels.Select(level => ("slot" + level, (object?)$"@{h.Name}"))]));
        return new(nameof(UnitPartScriptableObject), new XElement("partFrags", worn, held));
    }

    // Writes the model's animation sets, one for each situation, such as town or battle. By default, they play the
    // model's own clips. A `<Set>` element in the unit's description adds a set, or replaces the idle clip of one.
    IEnumerable<BundledFile> AnimationSets()
    {
        var ownController = unit.Skeleton.GetComponent<Animator>().OrNull()?.Controller.OrNull()?.Name;
        var controllers = setTypes.ToDictionary(type => type, _ => ownController);
        foreach (var set in unit.Elements("Set"))
        {
            set.AllowOnly("name", "idle");
            var type = set.Text("name");
            var controller = $"{SkeletonName}_{type}";
            controllers[type] = controller;
            yield return Data(controller, new(nameof(AnimationSet),
                new XAttribute("controller", ownController ?? throw set.Error($"{unit.Figure} has no animations")),
                new XElement("replaces", Element(nameof(ClipName), ("name", "Idle"), ("clip", set.Text("idle"))))));
        }
        foreach (var (type, controller) in controllers)
            yield return Data(UnitAnimScriptableObject.GetAssetName(unit.Model, type),
                Element(nameof(UnitAnimScriptableObject), ("animationContoller", controller)));
    }
}
