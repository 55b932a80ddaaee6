using System.Text;

namespace Larkfield.Engine;

/// <summary>A file whose content the game reads by itself, such as a script, a table or binary data.</summary>
public sealed class TextAsset : EngineObject
{
    string? text;

    public TextAsset(string name, ReadOnlyMemory<byte> bytes)
    {
        Name = name;
        Bytes = bytes;
    }

    public ReadOnlyMemory<byte> Bytes { get; }
    public string Text => text ??= Encoding.UTF8.GetString(Bytes.Span).TrimStart('\uFEFF');
}
