using System.Xml;
using System.Xml.Linq;

namespace Larkfield.Engine;

/// <summary>A layout that can't be used: says where and what to do.</summary>
public sealed class LayoutException(string file, int line, string message) : Exception($"{file}({line}): {message}")
{
    public string File { get; } = file;
    public int Line { get; } = line;
}

/// <summary>The parsed text of a layout or a scene.</summary>
public sealed class LayoutFile
{
    public string Path { get; }
    public string Name { get; }
    public XElement Root { get; }
    public bool IsScene => Root.Name.LocalName == "Scene";

    public LayoutFile(string path, string text)
    {
        Path = path;
        try
        {
            Root = XDocument.Parse(text, LoadOptions.SetLineInfo).Root!;
        }
        catch (XmlException e)
        {
            throw new LayoutException(path, e.LineNumber, "This is not well-formed XML: " + e.Message);
        }
        if (Root.Name.LocalName is not ("Layout" or "Scene" or "Data"))
            throw Error(Root, "A layout begins with <Layout name=\"…\">, <Scene name=\"…\"> or <Data name=\"…\">");
        Name = (string?)Root.Attribute("name") ?? throw Error(Root, $"<{Root.Name.LocalName}> needs a name");
    }

    internal LayoutException Error(XObject at, string message) => new(Path, ((IXmlLineInfo)at).LineNumber, message);
}

/// <summary>Where layouts find what they name.</summary>
public interface ILayoutSource
{
    /// <summary>Whether an asset that isn't there is an error, as when content is built. Otherwise it stays
    /// absent.</summary>
    bool IsStrict => true;

    /// <summary>The template of a shared piece or another layout; null when there is none.</summary>
    SceneObject? FindTemplate(string name);

    /// <summary>A texture, atlas, sound or other asset of this type; null when there is none.</summary>
    object? FindAsset(Type type, string name);
}

/// <summary>A component that layouts give a size with `size="width height"` on its object.</summary>
public interface ILayoutSize
{
    void SetSize(float width, float height);
}

/// <summary>A component that checks more than the loader can: names of managers, events, records. Called when content
/// is built.</summary>
public interface ILayoutChecked
{
    void CheckLayout(Action<string> error);
}
