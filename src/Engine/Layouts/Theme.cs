namespace Larkfield.Engine;

public sealed record TextStyle(int Size, FontStyle Weight);

/// <summary>The names that layouts use for colours and text styles. The game sets its own before the first layout is
/// read.</summary>
public sealed record Theme(Palette Colors, IReadOnlyDictionary<string, TextStyle> TextStyles)
{
    public static Theme Current { get; set; } = new(new(), new Dictionary<string, TextStyle>());

    public TextStyle FindTextStyle(string name) => TextStyles.GetValueOrDefault(name)
        ?? throw new FormatException($"There is no text style {name}.{TypeTable.Suggest(name, TextStyles.Keys)}");
}
