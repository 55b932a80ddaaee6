using System.Drawing;
using SkiaSharp;

namespace Larkfield.Engine;

/// Draws the characters of a font file into a texture as they are needed. The texture grows, and is emptied when it is
/// full; each time all texture coordinates change and `TextureRebuilt` is raised, inside the request that caused it.
/// Whoever shows text must then lay it out again before the next drawing, and must not do so inside the event.
public sealed class DynamicFont : IDynamicFont
{
    /// Text layout draws these without their standing in a text: ellipsis, underline, strikethrough.
    const string AlwaysNeeded = "._-";

    static int lastInstanceId;

    struct Glyph
    {
        public Rectangle Area;   // in the texture
        public int Left, Top, Advance;   // of the area, from the pen on the baseline, y up
        public bool Exists;
    }

    readonly SKTypeface regular;
    readonly SKTypeface? bold;
    readonly Dictionary<(int size, FontStyle style), SKFont> faces = [];
    readonly Dictionary<(char character, int size, FontStyle style), Glyph> glyphs = [];
    readonly SKPaint paint = new() { Color = SKColors.White, IsAntialias = true };
    bool hasMoved;

    /// Raised after text layout has forgotten its copies of the old coordinates.
    public static event Action<DynamicFont>? TextureRebuilt;

    public int InstanceId { get; } = Interlocked.Increment(ref lastInstanceId);
    public GlyphAtlas Atlas { get; }

    /// From font files; without a bold one bold is made from the regular one. Any thread may load a font.
    public DynamicFont(byte[] regular, byte[]? bold = null, int atlasSize = 1024, int maxAtlasSize = 4096)
    {
        this.regular = Load(regular);
        this.bold = bold == null ? null : Load(bold);
        Atlas = new(atlasSize, maxAtlasSize);
    }

    static SKTypeface Load(byte[] file)
        => SKTypeface.FromData(SKData.CreateCopy(file)) ?? throw new InvalidDataException("This is no font file that can be read (TrueType or OpenType)");

    public void RequestCharacters(string text, int size, FontStyle style)
    {
        if (size < 1)
            return;
        if (!AddMissing(text, size, style))
        {
            glyphs.Clear();
            Atlas.Clear();
            hasMoved = true;
            if (!AddMissing(text, size, style))
                Log.Warning($"A text has more characters than fit into a font texture at size {size}: some stay invisible");
        }
        if (!hasMoved)
            return;
        hasMoved = false;
        WeftText.OnFontChanged(this);
        foreach (var listener in Delegate.EnumerateInvocationList(TextureRebuilt))
            Guard.Run(() => listener(this));
    }

    /// False when the texture is full.
    bool AddMissing(string text, int size, FontStyle style)
        => AddMissing(AlwaysNeeded.AsSpan(), size, style) && AddMissing(text.AsSpan(), size, style);

    bool AddMissing(ReadOnlySpan<char> text, int size, FontStyle style)
    {
        foreach (var character in text)
            if (character >= ' ' && !glyphs.ContainsKey((character, size, style)) && !Add(character, size, style))
                return false;
        return true;
    }

    bool Add(char character, int size, FontStyle style)
    {
        var face = GetFace(size, style);
        var id = face.GetGlyph(character);
        var glyph = new Glyph { Exists = id != 0 };
        if (glyph.Exists && !Rasterise(character, id, face, ref glyph))
            return false;
        glyphs.Add((character, size, style), glyph);
        return true;
    }

    bool Rasterise(char character, ushort id, SKFont face, ref Glyph glyph)
    {
        Span<float> advance = [0];
        Span<SKRect> bounds = [default];
        face.GetGlyphWidths([id], advance, bounds, paint);
        glyph.Advance = (int)MathF.Round(advance[0]);
        var ink = SKRectI.Ceiling(bounds[0], outwards: true);
        if (ink.IsEmpty)
            return true;

        Point place;
        while (!Atlas.TryPlace(ink.Width, ink.Height, out place))
        {
            if (!Atlas.Grow())
                return false;
            hasMoved = true;
        }
        glyph.Area = new(place, new(ink.Width, ink.Height));
        glyph.Left = ink.Left;
        glyph.Top = -ink.Top;
        Atlas.Canvas.DrawText(character.ToString(), place.X - ink.Left, place.Y - ink.Top, SKTextAlign.Left, face, paint);
        Atlas.MarkDirty(glyph.Area);
        return true;
    }

    SKFont GetFace(int size, FontStyle style)
    {
        if (faces.TryGetValue((size, style), out var face))
            return face;
        var isBold = style.HasFlag(FontStyle.Bold);
        face = new SKFont(isBold ? bold ?? regular : regular, size)
        {
            Embolden = isBold && bold == null,
            SkewX = style.HasFlag(FontStyle.Italic) ? -0.2f : 0,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.Slight,
        };
        faces.Add((size, style), face);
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

        var pixel = 1f / Atlas.Size;
        float left = glyph.Area.Left * pixel, right = glyph.Area.Right * pixel;
        float top = glyph.Area.Top * pixel, bottom = glyph.Area.Bottom * pixel;
        info.UvTopLeft = new(left, top);
        info.UvBottomLeft = new(left, bottom);
        info.UvBottomRight = new(right, bottom);
        info.UvTopRight = new(right, top);
        return true;
    }
}
