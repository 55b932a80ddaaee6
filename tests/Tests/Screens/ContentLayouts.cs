using System.Text;
using System.Xml.Linq;

namespace Larkfield.Tests.Screens;

/// <summary>The layouts and scripts from the source folder content/, read once per process.</summary>
static class ContentLayouts
{
    public sealed class Source(string path, string text)
    {
        public LayoutFile File { get; } = new(path, text);
        public BundledFile Bundled => new(File.Name + ".xml", File.Root.Name.LocalName.ToLowerInvariant(), bytes);

        readonly byte[] bytes = Encoding.UTF8.GetBytes(text);
    }

    static readonly string Folder = Path.Combine(BuiltContent.Root, "content");

    static readonly ILookup<string, Source> byFolder = (
        from path in Directory.EnumerateFiles(Folder, "*.xml", SearchOption.AllDirectories)
        let text = System.IO.File.ReadAllText(path)
        where XDocument.Parse(text).Root!.Name.LocalName is "Layout" or "Scene" or "Data"
        select new Source(Path.GetRelativePath(Folder, path), text)).ToLookup(source => source.File.Path.Split('/')[0]);

    static readonly ILookup<string, LayoutFile> templates = byFolder.SelectMany(sources => sources)
        .Select(source => source.File).Where(file => file.Root.Name == "Layout").ToLookup(file => file.Name);

    public static readonly BundledFile[] Scripts =
    [
        .. Directory.EnumerateFiles(Path.Combine(Folder, "lua"), "*.lua", SearchOption.AllDirectories)
            .Select(path => new BundledFile(Path.GetFileName(path), "text", System.IO.File.ReadAllBytes(path))),
    ];

    /// <summary>Returns the layouts of a top-level folder, such as "prefabs".</summary>
    public static IEnumerable<Source> In(string folder) => byFolder[folder];

    public static LayoutFile? Find(string name) => templates[name].FirstOrDefault();
}
