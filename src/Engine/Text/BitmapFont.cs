namespace Larkfield.Engine;

/// <summary>The edges of a picture in texture coordinates.</summary>
public record struct TextureRect(float Left, float Bottom, float Right, float Top);

/// <summary>A pre-rendered glyph: its rectangle in the font's texture (in pixels, y from the top), and its offset and
/// advance.</summary>
public sealed class BitmapGlyph
{
    public int x, y, width, height, offsetX, offsetY, advance;

    /// <summary>The colour channels that contain the glyph, as bit flags: 1 blue, 2 green, 4 red, 8 alpha. 0 and 15
    /// both mean all channels.</summary>
    public int channel;

    /// <summary>The kerning: extra distance after certain preceding characters, by character code.</summary>
    public Dictionary<int, int>? kerning;

    public int GetKerning(int previous) => kerning != null && kerning.TryGetValue(previous, out var amount) ? amount : 0;
}

/// <summary>An emoticon: an image that replaces a sequence of characters.</summary>
public sealed class BitmapSymbol
{
    public string sequence = "";
    public int offsetX, offsetY, width, height, advance;
    public TextureRect uvRect;

    public int length => sequence.Length;
}

/// <summary>A font whose glyphs are pre-rendered in a texture.</summary>
public sealed class BitmapFont : EngineObject
{
    public Texture? texture;

    /// <summary>The size in pixels of the font's picture, to which the glyph coordinates refer. `uvRect` is the
    /// picture's place in the texture.</summary>
    public int texWidth = 1, texHeight = 1;
    public TextureRect uvRect = new(0, 0, 1, 1);

    public Dictionary<int, BitmapGlyph> glyphs = [];
    public List<BitmapSymbol> symbols = [];

    public BitmapGlyph? GetGlyph(int character) => glyphs.GetValueOrDefault(character);

    /// <summary>Returns the longest emoticon whose characters occur in `text` at `index`, or null.</summary>
    public BitmapSymbol? MatchSymbol(string text, int index, int textLength)
    {
        BitmapSymbol? best = null;
        foreach (var symbol in symbols)
            if (symbol.length > (best?.length ?? 0) && symbol.length <= textLength - index
                && string.CompareOrdinal(text, index, symbol.sequence, 0, symbol.length) == 0)
                best = symbol;
        return best;
    }
}
