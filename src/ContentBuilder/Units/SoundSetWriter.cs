using System.Text;
using System.Xml.Linq;
using static Larkfield.ContentBuilder.UnitAssetWriter;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Creates a quieter copy of each unit's sounds, for units other than the player's own, and the table that
/// assigns both versions to the models.</summary>
static class SoundSetWriter
{
    // The name prefix of the quieter sound layouts, which are used for all units except the player's own.
    const string Remote = "Remote_";

    const float RemoteVolume = 0.6f;

    public static IEnumerable<BundledFile> Write(UnitDescription[] units, List<BundledFile> sets)
    {
        var table = new SortedDictionary<int, SortedDictionary<int, string>>();
        foreach (var users in units.Where(unit => unit.Node.Has("sounds")).GroupBy(unit => unit.Node.Text("sounds")))
        {
            var name = users.Key;
            var file = sets.Where(f => f.Path == $"{VLAssetManager.SOUNDSET}/{name}.xml").ToArray() is [var found] ? found
                : throw users.First().Node.Error($"There is no file {VLAssetManager.SOUNDSET}/{name}.xml");
            yield return File(VLAssetManager.SOUNDSET, RemoteTwin(name, Xml.Read(new(file.Path, file.Content))));
            yield return Linker(name);
            yield return Linker(Remote + name);
            foreach (var unit in users)
                table[unit.Model] = new() { [(int)SoundSetType.LOCAL] = name, [(int)SoundSetType.REMOTE] = Remote + name };
        }
        yield return new($"{VLAssetManager.SOUNDSET}/0.json", "text", Encoding.UTF8.GetBytes(VLJson.ToJson(table)));
    }

    static XElement RemoteTwin(string name, Node set)
    {
        set.Element.SetAttributeValue("name", Remote + name);
        foreach (var group in set.Children.Where(child => child.Kind == "Object"))
        {
            group.Element.SetAttributeValue("name", Remote + group.Text("name"));
            foreach (var sound in group.Children.Where(child => child.Kind == nameof(SoundGroup)))
                sound.Element.SetAttributeValue("volume", sound.Number("volume", 1) * RemoteVolume);
        }
        return set.Element;
    }

    static BundledFile Linker(string name)
        => File($"{VLAssetManager.SOUNDSET}/linkers",
            new("Data", new XAttribute("name", name), Element(nameof(MarshalObjectLinker), ("obj", "@" + name))));
}
