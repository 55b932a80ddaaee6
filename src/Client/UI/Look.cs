namespace Larkfield;

/// <summary>The colours and text styles of all screens. Layouts and sprites refer to them by name, code calls
/// `Look.Color("gold")`. Glaring colours in other data, such as pure red, are replaced by the closest colour defined
/// here.</summary>
public static class Look
{
    static readonly (string Name, string Color)[] Colors =
    [
        ("ink", "#1B2233"),   // panel backgrounds
        ("night", "#0C1019"),   // shadows, outlines, and the dimmed background behind dialogs
        ("parchment", "#F2E9D8"),   // normal text
        ("gold", "#E2B04A"),   // for everything that the player can do now, such as buttons
        ("green", "#7CC36E"),   // gains and increases
        ("red", "#D9614C"),   // losses, decreases and dangers
        ("slate", "#8A93A6"),   // for everything that has no colour of its own in this list
        ("muted", "slate+22"),   // secondary text: a lighter slate that is readable on "ink"
        ("cream", "#F6DFA6"),   // for titles, prices and other amounts
        ("umber", "#33220A"),   // text on gold or parchment-coloured backgrounds
        ("dusk", "#33427A"),        // clouds and mist of the evening sky

        // Colours for materials in icons, such as wood, and for the grades of items.
        ("steel", "#B9C6D8"), ("blue", "#5B9BE0"), ("violet", "#A678E2"), ("orange", "#EE8A3C"),
        ("wood", "#A97142"), ("leather", "#8C5A3A"), ("teal", "#55BDB0"), ("rose", "#E58AA5"),
    ];

    // Glaring colours and their softer replacements. Each pair also applies to similar colours.
    static readonly (string Glaring, string Own)[] Softened =
    [
        ("#FF0000", "red+25"), ("#FF8000", "orange+10"), ("#FFFF00", "gold+15"), ("#00FF00", "green+15"),
        ("#00FFC0", "teal+15"), ("#0000FF", "blue+20"), ("#8000FF", "violet+20"), ("#FF0080", "rose"),
    ];

    static readonly Dictionary<string, TextStyle> TextStyles = new()
    {
        // only where size 18 doesn't fit: badges, counts on icons, small print
        ["Caption"] = new(14, FontStyle.Normal),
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

    /// <summary>Returns green for an increase, red for a decrease, and the normal text colour for no change.</summary>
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
