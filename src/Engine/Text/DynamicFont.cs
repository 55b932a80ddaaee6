using System.Drawing;
using System.Globalization;
using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>
/// Renders the characters of a font file into a texture on demand. When the texture is full, the font switches to a
/// larger or an empty one and raises `TextureRebuilt`. Text that was laid out before must still be drawn with the old
/// texture, so store `Texture` together with the vertices. Lay the text out again soon, but not inside the event,
/// because that is raised during a layout.
/// </summary>
public sealed class DynamicFont : EngineObject, IDynamicFont
{
    struct Glyph
    {
        public Rectangle Area;   // The glyph's rectangle in the texture.
        // The rectangle's offset from the pen position on the baseline (y up), and the distance to the next character.
        public int Left, Top, Advance;
        public bool Exists;
    }

    // The system's fonts, for letters that the font file lacks. Those without serifs come first, because they resemble
    // the game's font. `SKFontManager.MatchCharacter` finds nothing, because SkiaSharp is used here without Fontconfig.
    static readonly Lazy<SKFont[]> systemFonts = new(() => [.. SKFontManager.Default.FontFamilies
        .OrderByDescending(name => name.Contains("Sans"))
        .Select(name => SKFontManager.Default.MatchFamily(name).ToFont())]);

    readonly SKTypeface regular;
    readonly SKTypeface? bold;
    readonly Dictionary<(SKTypeface? substitute, int size, FontStyle style), SKFont> faces = [];
    readonly Dictionary<(char character, int size, FontStyle style), Glyph> glyphs = [];
    readonly GlyphAtlas atlas;
    readonly SKPaint paint = new() { Color = SKColors.White, IsAntialias = true };
    bool hasMoved;

    /// <summary>Raised when the font has switched textures. By then, the text layout has dropped its cached texture
    /// coordinates.</summary>
    public static event Action<DynamicFont>? TextureRebuilt;

    public int InstanceId => Id;
    public Texture Texture => atlas.Texture;

    /// <summary>Loads the font files. Without a bold file, bold glyphs are derived from the regular ones.
    /// Thread-safe.</summary>
    public DynamicFont(string name, ReadOnlyMemory<byte> regular, ReadOnlyMemory<byte> bold = default,
        int textureSize = 1024, int maxTextureSize = 4096)
    {
        Name = name;
        this.regular = Load(regular);
        this.bold = bold.IsEmpty ? null : Load(bold);
        atlas = new(name, textureSize, maxTextureSize);
    }

    static SKTypeface Load(ReadOnlyMemory<byte> file) => SharedFiles.Decode(file, () =>
    {
        // Can be disposed here, because the typeface holds its own reference to the data.
        using var data = SKData.CreateCopy(file.Span);
        return SKTypeface.FromData(data)
            ?? throw new InvalidDataException("This is no font file that can be read (TrueType or OpenType)");
    });

    public void RequestCharacters(string text, int size, FontStyle style)
    {
        if (size < 1)
            return;
        if (!AddMissing(text, size, style))
        {
            glyphs.Clear();
            atlas.Restart();
            hasMoved = true;
            if (!AddMissing(text, size, style))
                Log.Warning($"A text has more characters than fit into a font texture at size {size}: some stay invisible");
        }
        if (!hasMoved)
            return;
        hasMoved = false;
        WeftText.OnFontChanged(this);
        Guard.Tell(TextureRebuilt, listener => listener(this));
    }

    // Renders the missing characters. Returns false if the texture is full.
    bool AddMissing(string text, int size, FontStyle style)
        => AddMissing(IDynamicFont.LayoutCharacters.AsSpan(), size, style) && AddMissing(text.AsSpan(), size, style);

    bool AddMissing(ReadOnlySpan<char> text, int size, FontStyle style)
    {
        foreach (var character in text)
            if (character >= ' ' && !glyphs.ContainsKey((character, size, style)) && !Add(character, size, style))
                return false;
        return true;
    }

    bool Add(char character, int size, FontStyle style)
    {
        var face = GetFace(null, size, style);
        var id = face.GetGlyph(character);
        var isMissingLetter = id == 0 && char.IsLetter(character);
        if ((isMissingLetter || id == 0 && IsMark(character)) && FindSystemFont(character) is { } substitute)
        {
            face = GetFace(substitute, size, style);
            id = face.GetGlyph(character);
        }
        // Glyph 0 is a box, which stands for a letter that no font has. Emoji and the like stay invisible.
        var glyph = new Glyph { Exists = id != 0 || isMissingLetter };
        if (glyph.Exists && !Rasterise(character, id, face, ref glyph))
            return false;
        glyphs.Add((character, size, style), glyph);
        return true;
    }

    // Whether the character is drawn over, below or beside the letter before it, as an accent or a Thai vowel.
    static bool IsMark(char character)
        => char.GetUnicodeCategory(character) is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark;

    static SKTypeface? FindSystemFont(char letter)
        => Array.Find(systemFonts.Value, font => font.ContainsGlyph(letter))?.Typeface;

    bool Rasterise(char character, ushort id, SKFont face, ref Glyph glyph)
    {
        Span<float> advance = [0];
        Span<SKRect> bounds = [default];
        face.GetGlyphWidths([id], advance, bounds, paint);
        glyph.Advance = (int)MathF.Round(advance[0]);
        var ink = SKRectI.Ceiling(bounds[0], outwards: true);
        if (ink.IsEmpty)
            return true;

        Point position;
        while (!atlas.TryPlace(ink.Width, ink.Height, out position))
        {
            if (!atlas.Grow())
                return false;
            hasMoved = true;
        }
        glyph.Area = new(position, new(ink.Width, ink.Height));
        glyph.Left = ink.Left;
        glyph.Top = -ink.Top;
        atlas.Canvas.DrawText(character.ToString(), position.X - ink.Left, position.Y - ink.Top, SKTextAlign.Left, face, paint);
        atlas.Texture.MarkChanged(glyph.Area.Top, glyph.Area.Bottom);
        return true;
    }

    SKFont GetFace(SKTypeface? substitute, int size, FontStyle style)
    {
        if (faces.TryGetValue((substitute, size, style), out var face))
            return face;
        var isBold = style.HasFlag(FontStyle.Bold);
        face = new SKFont(substitute ?? (isBold ? bold ?? regular : regular), size)
        {
            Embolden = isBold && (bold == null || substitute != null),
            SkewX = style.HasFlag(FontStyle.Italic) ? -0.2f : 0,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.Slight,
        };
        faces.Add((substitute, size, style), face);
        return face;
    }

    public bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info)
    {
        info = default;
        if (!glyphs.TryGetValue((character, size, style), out var glyph) || !glyph.Exists)
            return false;
        info.MinX = glyph.Left;
        info.MaxX = glyph.Left + glyph.Area.Width;
        info.MaxY = glyph.Top;
        info.MinY = glyph.Top - glyph.Area.Height;
        info.Advance = glyph.Advance;

        var pixel = 1f / Texture.Width;
        float left = glyph.Area.Left * pixel, right = glyph.Area.Right * pixel;
        float top = 1 - glyph.Area.Top * pixel, bottom = 1 - glyph.Area.Bottom * pixel;
        info.UvTopLeft = new(left, top);
        info.UvBottomLeft = new(left, bottom);
        info.UvBottomRight = new(right, bottom);
        info.UvTopRight = new(right, top);
        return true;
    }
}
