using System.Numerics;
using Color = System.Numerics.Vector4;

namespace Larkfield.Engine;

/// <summary>
/// Text layout: markup, measuring, wrapping, printing and carets. All state is static and belongs to the label that was
/// laid out last. Assign every setting that you need, call `ApplySettings`, then measure, wrap or print. Main thread
/// only, not reentrant.
///
/// Start each label with `ApplySettings(true)`, because the font of another label may be selected. That is cheap if the
/// font is the same. Use `ApplySettings(false)` to try another scale or region for the same label.
/// </summary>
public static partial class WeftText
{
    public enum Alignment { Automatic, Left, Center, Right, Justified }

    public enum SymbolStyle { None, Normal, Colored }

    /// <summary>A scaled glyph, as returned to callers. `v0` and `v1` are opposite corners of its rectangle, with the
    /// texture coordinates `u0` and `u2`.</summary>
    public sealed class GlyphInfo
    {
        public Vector2 v0, v1, u0, u1, u2, u3;
        public float advance;
        public int channel;
    }

    /// <summary>An unscaled glyph as read from the font, relative to the pen position on the baseline.</summary>
    public struct CachedGlyph
    {
        public Vector2 v0, v1, u0, u1, u2, u3;
        public float advance;
    }

    /// <summary>The cached glyphs of one dynamic font in one size and style.</summary>
    public sealed class FontCache
    {
        public long fontKey;
        public float baseline;
        public Dictionary<char, CachedGlyph> caches = new(128);
    }

    public static BitmapFont? bitmapFont;
    public static IDynamicFont? dynamicFont;
    public static readonly GlyphInfo glyph = new();
    public static int fontSize = 16;
    public static float fontScale = 1;
    public static float pixelDensity = 1;
    public static FontStyle fontStyle;
    public static Alignment alignment = Alignment.Left;
    public static Color tint = Color.One;
    public static int rectWidth = 1000000, rectHeight = 1000000;
    public static int regionWidth = 1000000, regionHeight = 1000000;
    public static int maxLines;
    public static bool gradient;
    public static Color gradientBottom = Color.One, gradientTop = Color.One;
    public static bool encoding;
    public static float spacingX, spacingY;
    public static bool premultiply;

    /// <summary>Whether East Asian text breaks only at spaces, like western text.</summary>
    public static bool keepsWords;
    public static SymbolStyle symbolStyle;

    // `ApplySettings` calculates these values from the settings above.
    public static int finalSize;
    public static float finalSpacingX, finalLineHeight;
    public static bool useSymbols;
    public static float fontScaleMulPixelDensity = 1;
    public static float baseline;
    public static FontCache? currentFont;

    internal static readonly Dictionary<long, FontCache> s_fontCache = [];
    internal static readonly List<Color> mColors = [];
    static readonly List<float> mSizes = [];
    static CachedGlyph oo;
    static CharacterInfo mTempChar;

    // Each thread has its own, because others may strip tags while one draws.
    [ThreadStatic] internal static float mAlpha;

    public static void ApplySettings() => ApplySettings(true);

    public static void ApplySettings(bool request)
    {
        finalSize = (int)MathF.Round(fontSize / pixelDensity);
        finalSpacingX = spacingX * fontScale;
        finalLineHeight = (fontSize + spacingY) * fontScale;
        useSymbols = encoding && symbolStyle != SymbolStyle.None && (dynamicFont != null || bitmapFont != null);
        fontScaleMulPixelDensity = fontScale * pixelDensity;
        if (dynamicFont != null && request)
            SelectFontCache(dynamicFont);
    }

    static void SelectFontCache(IDynamicFont font)
    {
        var key = GetFontKey(font, finalSize, fontStyle);
        if (currentFont?.fontKey == key)
            return;
        if (s_fontCache.TryGetValue(key, out currentFont))
        {
            baseline = currentFont.baseline;
            return;
        }
        if (!ProbeBaseline(font))
        {
            baseline = 0;
            return;
        }
        baseline = MathF.Round(mTempChar.MaxY + (mTempChar.MinY - mTempChar.MaxY + finalSize) * 0.5f);
        currentFont = new FontCache { fontKey = key, baseline = baseline };
        s_fontCache.Add(key, currentFont);
    }

    // Measures a tall character, whose size determines how lines are centred vertically. Returns false if the font has
    // none.
    static bool ProbeBaseline(IDynamicFont font)
    {
        font.RequestCharacters(")_-", finalSize, fontStyle);
        if (font.TryGetCharacter(')', finalSize, fontStyle, out mTempChar) && mTempChar.MaxY != 0)
            return true;
        font.RequestCharacters("A", finalSize, fontStyle);
        return font.TryGetCharacter('A', finalSize, fontStyle, out mTempChar);
    }

    public static long GetFontKey(IDynamicFont font, int finalSize, FontStyle style)
        => (long)font.InstanceId << 32 | (uint)(finalSize << 4 | (int)style);

    /// <summary>Clears the cached glyphs of all fonts. Called when a font's texture has been rebuilt, because the
    /// cached texture coordinates are then wrong.</summary>
    public static void OnFontChanged(IDynamicFont font)
    {
        foreach (var cache in s_fontCache.Values)
            cache.caches.Clear();
    }

    public static void Prepare(string text, IDynamicFont font, FontStyle style, int fontSize, float pixelDensity)
    {
        dynamicFont = font;
        fontStyle = style;
        font.RequestCharacters(text, (int)MathF.Round(fontSize / pixelDensity), style);
    }

    public static void Prepare(string text) => dynamicFont?.RequestCharacters(text, finalSize, fontStyle);

    public static BitmapSymbol? GetSymbol(string text, int index, int textLength)
        => bitmapFont.Alive() ? bitmapFont.MatchSymbol(text, index, textLength) : null;

    public static bool GetCharInfo(char ch, out CachedGlyph o)
    {
        o = default;
        if (currentFont == null || dynamicFont == null)
            return false;
        if (currentFont.caches.TryGetValue(ch, out o))
            return true;
        if (!dynamicFont.TryGetCharacter(ch, finalSize, fontStyle, out mTempChar))
            return false;
        o.v0 = new(mTempChar.MinX, MathF.Round(mTempChar.MaxY - baseline));
        o.v1 = new(mTempChar.MaxX, MathF.Round(mTempChar.MinY - baseline));
        o.u0 = mTempChar.UvTopLeft;
        o.u1 = mTempChar.UvBottomLeft;
        o.u2 = mTempChar.UvBottomRight;
        o.u3 = mTempChar.UvTopRight;
        o.advance = mTempChar.Advance;
        // `currentFont` caches only the glyphs of one font, size and style.
        if (currentFont.fontKey == GetFontKey(dynamicFont, finalSize, fontStyle))
            currentFont.caches.Add(ch, o);
        return true;
    }

    /// <summary>Returns the glyph of the character `ch`, scaled to the size of the text. The next call overwrites the
    /// returned object.</summary>
    public static GlyphInfo? GetGlyph(int ch, int prev)
    {
        if (bitmapFont != null)
            return GetBitmapGlyph(bitmapFont, ch, prev);
        if (!GetCharInfo((char)ch, out var cached))
            return null;
        Scale(ref cached, fontScaleMulPixelDensity);
        glyph.v0 = cached.v0;
        glyph.v1 = cached.v1;
        glyph.u0 = cached.u0;
        glyph.u1 = cached.u1;
        glyph.u2 = cached.u2;
        glyph.u3 = cached.u3;
        glyph.advance = cached.advance;
        glyph.channel = 0;
        return glyph;
    }

    static GlyphInfo? GetBitmapGlyph(BitmapFont font, int ch, int prev)
    {
        var picture = font.GetGlyph(ch == ThinSpace ? ' ' : ch);
        if (picture == null)
            return null;
        var kerning = prev != 0 ? picture.GetKerning(prev) : 0;
        float left = picture.offsetX + kerning, top = -picture.offsetY;
        glyph.v0 = new Vector2(left, top - picture.height) * fontScale;
        glyph.v1 = new Vector2(left + picture.width, top) * fontScale;
        glyph.u0 = new(picture.x, picture.y + picture.height);
        glyph.u2 = new(picture.x + picture.width, picture.y);
        glyph.u1 = new(glyph.u0.X, glyph.u2.Y);
        glyph.u3 = new(glyph.u2.X, glyph.u0.Y);
        glyph.advance = (kerning + BitmapAdvance(picture, ch)) * fontScale;
        glyph.channel = picture.channel;
        return glyph;
    }

    static int BitmapAdvance(BitmapGlyph picture, int ch) => ch == ThinSpace ? picture.advance >> 1 : picture.advance;

    static void Scale(ref CachedGlyph glyph, float scale)
    {
        if (scale == 1)
            return;
        glyph.v0 *= scale;
        glyph.v1 *= scale;
        glyph.advance *= scale;
    }

    /// <summary>Returns the width of a glyph at the current `fontScale`, or 0 if the font doesn't have it. `prev` is
    /// the preceding character, for kerning.</summary>
    public static float GetGlyphWidth(int ch, int prev)
    {
        if (bitmapFont == null)
            return GetGlyphWidthDynamic((char)ch);
        var picture = bitmapFont.GetGlyph(ch == ThinSpace ? ' ' : ch);
        if (picture == null)
            return 0;
        var kerning = prev != 0 ? picture.GetKerning(prev) : 0;
        return fontScale * (kerning + BitmapAdvance(picture, ch));
    }

    public static float GetGlyphWidthDynamic(char ch)
        => GetCharInfo(ch, out oo) ? oo.advance * fontScaleMulPixelDensity : 0;
}
