using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Makes assets from a description: an XML file with the root element `Element`. The result is cached until
/// the description, `Inputs` or the generator's code changes.</summary>
public abstract class Generator(string element)
{
    public string Element { get; } = element;

    /// <summary>Returns a text that changes when the assets must be generated again, although neither the XML file nor
    /// the generator's code has changed. An example is the version of the installed fonts.</summary>
    protected virtual string Inputs(SourceFile source) => "";

    protected abstract IEnumerable<BundledFile> Make(SourceFile source);

    public BundledFile[] Run(SourceFile source, Cache cache)
    {
        var root = Xml.Read(source);
        if (root.Text("name") != source.Name)
            throw root.Error(
                $"The file should be called {root.Text("name")}.xml, or name=\"{source.Name}\" be written here: the game finds it by its file name");
        return BundleFile.Read(cache.Get([Element, GetType(), source.Path, Inputs(source), source.Content],
            () => BundleFile.Write([], [.. Make(source)]))).Files;
    }
}

/// <summary>A file in the content folder. `Path` is relative to content/ and uses forward slashes.</summary>
public sealed record SourceFile(string Path, ReadOnlyMemory<byte> Content)
{
    public string Name => System.IO.Path.GetFileNameWithoutExtension(Path);
    public string Folder => Path[..(Path.LastIndexOf('/') + 1)];

    /// <summary>The first folder of the path, for example "interface" for "interface/icons/Sword.png". Empty for files
    /// directly in content/.</summary>
    public string TopFolder => Path.IndexOf('/') is > 0 and var slash ? Path[..slash] : "";
}
