namespace Larkfield.Engine;

public sealed record TextStyle(int Size, FontStyle Weight);

/// <summary>The named colours and text styles for layouts. The game must set its theme before it loads the first
/// layout.</summary>
public sealed record Theme(Palette Colors, IReadOnlyDictionary<string, TextStyle> TextStyles)
{
    public static Theme Current { get; set; } = new(new(), new Dictionary<string, TextStyle>());

    public TextStyle FindTextStyle(string name) => TextStyles.GetValueOrDefault(name)
        ?? throw new FormatException($"There is no text style {name}.{TypeTable.Suggest(name, TextStyles.Keys)}");
}
