namespace Larkfield;

/// <summary>The colours and text styles of all screens. Layouts and sprites name them; code takes
/// `Look.Color("gold")`. Pure red, lime or blue from elsewhere comes out as one of these.</summary>
public static class Look
{
    static readonly (string Name, string Color)[] Colors =
    [
        ("ink", "#1B2233"),         // panels
        ("night", "#0C1019"),       // shadows, outlines, the shade behind dialogs
        ("parchment", "#F2E9D8"),   // text
        ("gold", "#E2B04A"),        // what can be done now
        ("green", "#7CC36E"),       // gains
        ("red", "#D9614C"),         // losses and dangers
        ("slate", "#8A93A6"),       // the rest
        ("muted", "slate+22"),      // secondary text: slate, light enough to read on ink
        ("cream", "#F6DFA6"),       // titles and amounts
        ("umber", "#33220A"),       // text on gold or paper
        ("dusk", "#33427A"),        // clouds and mist of the evening sky

        // Materials of icons, and grades of items.
        ("steel", "#B9C6D8"), ("blue", "#5B9BE0"), ("violet", "#A678E2"), ("orange", "#EE8A3C"),
        ("wood", "#A97142"), ("leather", "#8C5A3A"), ("teal", "#55BDB0"), ("rose", "#E58AA5"),
    ];

    // Glaring colours, and what is shown in place of them and of their like.
    static readonly (string Glaring, string Own)[] Softened =
    [
        ("#FF0000", "red+25"), ("#FF8000", "orange+10"), ("#FFFF00", "gold+15"), ("#00FF00", "green+15"),
        ("#00FFC0", "teal+15"), ("#0000FF", "blue+20"), ("#8000FF", "violet+20"), ("#FF0080", "rose"),
    ];

    static readonly Dictionary<string, TextStyle> TextStyles = new()
    {
        ["Caption"] = new(14, FontStyle.Normal),   // only where 18 can't fit: badges, counts on icons, small print
        ["Body"] = new(18, FontStyle.Normal),
        ["Strong"] = new(18, FontStyle.Bold),
        ["Large"] = new(22, FontStyle.Normal),
        ["Heading"] = new(22, FontStyle.Bold),
        ["Title"] = new(28, FontStyle.Bold),
        ["Display"] = new(36, FontStyle.Bold),
        ["Countdown"] = new(72, FontStyle.Bold),
    };

    public static readonly Palette Palette = MakePalette();

    public static Theme Theme => new(Palette, TextStyles);

    public static System.Numerics.Vector4 Color(string name) => Palette.Find(name);

    /// <summary>Green for a number that rises, red for one that falls; one that stays has the colour of text.</summary>
    public static System.Numerics.Vector4 ColorOfChange(long change)
        => Color(change > 0 ? "green" : change < 0 ? "red" : "parchment");

    static Palette MakePalette()
    {
        var palette = new Palette();
        foreach (var (name, color) in Colors)
            palette.Add(name, color);
        foreach (var (glaring, own) in Softened)
            palette.Replace(glaring, own);
        return palette;
    }
}
