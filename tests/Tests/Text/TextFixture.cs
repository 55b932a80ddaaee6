using System.Numerics;

namespace Larkfield.Tests.Text;

/// <summary>A font with fixed measurements: each character is 10 wide at any size, except those in `Widths`. Its height
/// is the font size.</summary>
sealed class FixedFont : IDynamicFont
{
    static int lastId = 1000000;

    readonly HashSet<char> requested = [.. IDynamicFont.LayoutCharacters];

    public Dictionary<char, int> Widths { get; } = new() { ['\u200B'] = 0 };
    public string Missing { get; init; } = "";
    // The left texture coordinate of every character. Tests change it to simulate that the font has rebuilt its
    // texture.
    public float Texture { get; set; }
    public int Reads { get; private set; }
    public int InstanceId { get; } = ++lastId;

    public void RequestCharacters(string text, int size, FontStyle style) => requested.UnionWith(text);

    public bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info)
    {
        Reads++;
        var width = Widths.GetValueOrDefault(character, 10);
        info = new()
        {
            MaxX = width, MaxY = size, Advance = width, UvTopLeft = new(Texture, 0), UvBottomRight = new(Texture + 1, 1)
        };
        return requested.Contains(character) && !Missing.Contains(character);
    }

    /// <summary>Selects this font at size 10 and resets all other layout settings to their defaults.</summary>
    public FixedFont Use(int width = 1000000, int lines = 0)
    {
        WeftText.bitmapFont = null;
        WeftText.keepsWords = false;
        WeftText.dynamicFont = this;
        WeftText.fontSize = 10;
        WeftText.fontScale = WeftText.pixelDensity = 1;
        WeftText.fontStyle = FontStyle.Normal;
        WeftText.alignment = WeftText.Alignment.Left;
        WeftText.tint = WeftText.gradientTop = WeftText.gradientBottom = Vector4.One;
        WeftText.rectWidth = WeftText.regionWidth = width;
        WeftText.rectHeight = WeftText.regionHeight = 1000000;
        WeftText.maxLines = lines;
        WeftText.gradient = WeftText.premultiply = false;
        WeftText.encoding = true;
        WeftText.spacingX = WeftText.spacingY = 0;
        WeftText.symbolStyle = WeftText.SymbolStyle.None;
        WeftText.ApplySettings(true);
        return this;
    }
}

/// <summary>Prints a text and stores the resulting quads.</summary>
sealed class Printed
{
    public readonly VLList<Vector3> Verts = new();
    public readonly VLList<Vector2> Uvs = new();
    public readonly VLList<Vector4> Cols = new();

    public Printed(string? text, float x = 0, float y = 0) => WeftText.Print(x, y, text, Verts, Uvs, Cols);

    /// <summary>The upper left corner of each quad of the printed text, as "x,y".</summary>
    public string Places
        => string.Join(' ',
            Enumerable.Range(0, Verts.size / 4).Select(i => $"{Verts[4 * i].X:0.##},{Verts[4 * i].Y:0.##}"));
}
