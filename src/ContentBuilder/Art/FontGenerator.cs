using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Makes a font from files of the installed packages: `&lt;Font name="Korean" regular="package/file.ttf"
/// bold="package/file.ttf" />`.</summary>
sealed class FontGenerator(string art) : Generator("Font")
{
    protected override string Inputs(SourceFile source) => Installed.Version(art);

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "regular", "bold");
        yield return new(source.Folder + source.Name + ".font", "font", FontFile.Write(Installed.Read(art, root, "regular"),
            root.Has("bold") ? Installed.Read(art, root, "bold") : []));
    }
}

/// <summary>Access to the art packages that tools/fetch-art.sh installs.</summary>
static class Installed
{
    /// <summary>Returns a text that changes whenever tools/fetch-art.sh installs other packages. Empty if none are
    /// installed.</summary>
    public static string Version(string folder)
    {
        var path = Path.Combine(folder, "installed");
        return File.Exists(path) ? File.ReadAllText(path) : "";
    }

    public static byte[] Read(string folder, Node node, string attribute)
    {
        var path = Path.Combine(folder, "node_modules", node.Text(attribute));
        return File.Exists(path) ? File.ReadAllBytes(path)
            : throw node.Error($"{attribute}: there is no {path}. Run tools/fetch-art.sh, or mend the name");
    }
}
