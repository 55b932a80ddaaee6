namespace Larkfield.Engine;

/// <summary>The edges of a picture in texture coordinates.</summary>
public record struct TextureRect(float Left, float Bottom, float Right, float Top);

/// <summary>A glyph drawn beforehand: its rectangle in the font's texture (pixels, y from the top) and how it is
/// placed.</summary>
public sealed class BitmapGlyph
{
    public int x, y, width, height, offsetX, offsetY, advance;

    /// <summary>The colour channels that hold the glyph, as bits: 1 blue, 2 green, 4 red, 8 alpha; 0 or 15 for all.</summary>
    public int channel;

    /// <summary>The distances to add after another character, by that character.</summary>
    public Dictionary<int, int>? kerning;

    public int GetKerning(int previous) => kerning != null && kerning.TryGetValue(previous, out var amount) ? amount : 0;
}

/// <summary>An emoticon: a picture that stands for a sequence of characters.</summary>
public sealed class BitmapSymbol
{
    public string sequence = "";
    public int offsetX, offsetY, width, height, advance;
    public TextureRect uvRect;

    public int length => sequence.Length;
}

/// <summary>A font whose glyphs are pictures in a texture.</summary>
public sealed class BitmapFont : EngineObject
{
    public Texture? texture;

    /// <summary>The size of the font's picture, in the pixels that its glyphs are given in, and where it lies in the
    /// texture.</summary>
    public int texWidth = 1, texHeight = 1;
    public TextureRect uvRect = new(0, 0, 1, 1);

    public Dictionary<int, BitmapGlyph> glyphs = [];
    public List<BitmapSymbol> symbols = [];

    public BitmapGlyph? GetGlyph(int character) => glyphs.GetValueOrDefault(character);

    /// <summary>The longest symbol whose sequence stands in `text` at `index`.</summary>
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
