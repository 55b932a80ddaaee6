namespace Larkfield.Engine;

/// <summary>A font asset that labels refer to by name.</summary>
public sealed class Font(string name, IDynamicFont face) : EngineObject
{
    public override string Name { get; set; } = name;
    public IDynamicFont Face { get; } = face;

    /// <summary>The font for labels that don't name one. Without it, such labels have no size and aren't
    /// drawn.</summary>
    public static Font? Default { get; set; }

    /// <summary>Returns whether anything of the text is visible in this font. Spaces aren't, nor are emoji, which the font
    /// lacks.</summary>
    public bool Shows(string text)
    {
        const int size = 16;
        Face.RequestCharacters(text, size, FontStyle.Normal);
        return text.Any(letter => Face.TryGetCharacter(letter, size, FontStyle.Normal, out var info) && info.MaxX > info.MinX);
    }

    /// <summary>The texture that currently contains the glyphs. It is replaced when the font needs a larger
    /// one.</summary>
    internal Texture? Texture => Face is DynamicFont font ? font.Texture : null;
}
