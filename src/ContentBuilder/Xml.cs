using System.Globalization;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>An element of an XML file that describes content, such as a model. If a value is wrong, the method that
/// reads it throws a `Problem` with file and line.</summary>
public readonly record struct Node(string File, XElement Element)
{
    public string Kind => Element.Name.LocalName;
    public IEnumerable<Node> Children { get { var file = File; return Element.Elements().Select(e => new Node(file, e)); } }

    public bool Has(string name) => Element.Attribute(name) != null;

    public string Text(string name) => (string?)Element.Attribute(name) ?? throw Error($"<{Kind}> needs {name}=\"…\"");
    public string Text(string name, string fallback) => (string?)Element.Attribute(name) ?? fallback;

    public float Number(string name, float fallback) => Has(name) ? Numbers(name, 1)[0] : fallback;

    /// <summary>Reads `count` numbers. A single number in the text is used for all of them.</summary>
    public float[] Numbers(string name, int count)
    {
        var parts = Text(name).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[parts.Length];
        for (var i = 0; i < parts.Length; i++)
            if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i]))
                throw Error($"{name}: \"{parts[i]}\" is no number");
        if (numbers.Length == 1)
            return [.. Enumerable.Repeat(numbers[0], count)];
        return numbers.Length == count
            ? numbers : throw Error($"{name}: \"{Text(name)}\" should be one number or {count} with blanks between");
    }

    public Vector3 Vector(string name)
    {
        var n = Numbers(name, 3);
        return new(n[0], n[1], n[2]);
    }

    /// <summary>Throws if the element has any other attribute. Otherwise misspelt attributes would be ignored
    /// silently.</summary>
    public void AllowOnly(params string[] names)
    {
        foreach (var attribute in Element.Attributes())
            if (!names.Contains(attribute.Name.LocalName))
                throw Error($"<{Kind}> has no {attribute.Name.LocalName}.{TypeTable.Suggest(attribute.Name.LocalName, names)}");
    }

    public Problem Error(string message) => new(File, ((IXmlLineInfo)Element).LineNumber, message);
}

public static class Xml
{
    public static Node Read(SourceFile file)
    {
        try
        {
            using var stream = new MemoryStream(file.Content.ToArray());
            return new(file.Path, XDocument.Load(stream, LoadOptions.SetLineInfo).Root!);
        }
        catch (XmlException e)
        {
            throw new Problem(file.Path, e.LineNumber, "This is not well-formed XML: " + e.Message);
        }
    }
}
