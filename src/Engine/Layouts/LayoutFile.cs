using System.Xml;
using System.Xml.Linq;

namespace Larkfield.Engine;

/// <summary>An error in a layout file. The message contains the location and how to fix it.</summary>
public sealed class LayoutException(string file, int line, string message) : Exception($"{file}({line}): {message}")
{
    public string File { get; } = file;
    public int Line { get; } = line;
}

/// <summary>The parsed XML of a layout or scene file.</summary>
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

/// <summary>Provides the templates and assets that layouts refer to.</summary>
public interface ILayoutSource
{
    /// <summary>Whether a missing asset causes an error. If not, the field that refers to it stays null.</summary>
    bool IsStrict => true;

    /// <summary>Returns the template that the layout `name` defines, or null if there is no such layout.</summary>
    SceneObject? FindTemplate(string name);

    /// <summary>Returns a texture, atlas, sound or other asset of this type, or null if it doesn't exist.</summary>
    object? FindAsset(Type type, string name);
}

/// <summary>A component whose size is set by the attribute `size="width height"` of its object.</summary>
public interface ILayoutSize
{
    void SetSize(float width, float height);
}

/// <summary>A component with additional checks for its layout, such as the names of managers, events and records. They
/// run when the game's content is built.</summary>
public interface ILayoutChecked
{
    void CheckLayout(Action<string> error);
}
