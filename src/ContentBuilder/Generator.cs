using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Makes assets from a description: an XML file whose root element is `Element`. The result is cached until
/// the description, `Inputs` or code that the generator uses change.</summary>
public abstract class Generator(string element)
{
    public string Element { get; } = element;

    /// <summary>Whatever the result depends on besides the description and the code, as a text.</summary>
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

/// <summary>A file below content/. The path is relative to that and has slashes.</summary>
public sealed record SourceFile(string Path, ReadOnlyMemory<byte> Content)
{
    public string Name => System.IO.Path.GetFileNameWithoutExtension(Path);
    public string Folder => Path[..(Path.LastIndexOf('/') + 1)];

    /// <summary>The first folder of the path, "interface" for "interface/icons/Sword.png"; "" for files in content/
    /// itself.</summary>
    public string TopFolder => Path.IndexOf('/') is > 0 and var slash ? Path[..slash] : "";
}
