namespace Larkfield.ContentBuilder;

/// <summary>Reads XML files that several models and animations use, such as skeletons. Finds a file by its name, in any
/// subfolder of the model's top folder in content/.</summary>
sealed class SharedFiles(string content)
{
    public Node Read(SourceFile source, Node at, string name, string kind)
    {
        var path = Directory.EnumerateFiles(Path.Combine(content, source.TopFolder), name + ".xml",
            SearchOption.AllDirectories).FirstOrDefault() ?? throw at.Error($"There is no file {name}.xml");
        var root = Xml.Read(new(Path.GetRelativePath(content, path).Replace('\\', '/'), File.ReadAllBytes(path)));
        return root.Kind == kind ? root : throw at.Error($"{name}.xml is no <{kind}>");
    }

    public Node SkeletonOf(SourceFile source, Node root) => Read(source, root, root.Text("bones"), "Skeleton");

    public IEnumerable<Node> KitsOf(SourceFile source, Node root)
        => root.Text("kit", "").Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(k => Read(source, root, k, "Kit"));
}
