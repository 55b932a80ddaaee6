using System.Text;

namespace Larkfield.Engine;

/// <summary>A file that the game reads itself: a script, a table, plain bytes.</summary>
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
