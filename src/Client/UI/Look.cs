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

    // What is shown in place of glaring colours, each for its hue.
    static readonly string[] Soft =
        ["red+25", "orange+10", "gold+15", "green+15", "teal+15", "blue+20", "violet+20", "rose"];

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
        foreach (var color in Soft)
            palette.AddSoft(color);
        return palette;
    }
}
