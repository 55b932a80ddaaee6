using System.Numerics;
using Color = System.Numerics.Vector4;

namespace Larkfield.Engine;

public static partial class WeftText
{
    // The number of extra elements to reserve when a list has to grow.
    const int Headroom = 144;
    const float SmallScale = 0.75f;   // The scale of subscript and superscript.

    // A bold glyph is drawn as four copies with these offsets.
    static readonly Vector2[] mBoldOffset = [new(-0.25f, 0), new(0.25f, 0), new(0, -0.25f), new(0, 0.25f)];

    static readonly VLList<Vector3> printedVerts = new();
    static readonly VLList<Vector2> printedUvs = new();
    static readonly VLList<Color> printedCols = new();

    /// <summary>Appends a quad for each glyph: four vertices, texture coordinates and colours. Their order is top left,
    /// bottom left, bottom right, top right. y points up, and the text's upper left corner is at the pivot.</summary>
    public static void Print(float pivotX, float pivotY, string? text, VLList<Vector3> verts, VLList<Vector2> uvs,
        VLList<Color> cols)
    {
        if (string.IsNullOrEmpty(text))
            return;
        Prepare(text);
        mColors.Clear();
        mColors.Add(Color.One);
        mAlpha = 1;
        new Printer(pivotX, pivotY, verts, uvs, cols).Run(text);
        mColors.Clear();
    }

    /// <summary>Appends a quad for each glyph of the text to lists of any kind. `Print` is faster, but needs lists of
    /// the type `VLList`.</summary>
    public static void PrintOrg(float pivotX, float pivotY, string? text, IList<Vector3> verts, ICollection<Vector2>? uvs,
        ICollection<Color>? cols)
    {
        printedVerts.Clear();
        printedUvs.Clear();
        printedCols.Clear();
        Print(pivotX, pivotY, text, printedVerts, printedUvs, printedCols);
        Append(printedVerts, verts);
        Append(printedUvs, uvs);
        Append(printedCols, cols);
    }

    static void Append<T>(VLList<T> printed, ICollection<T>? target)
    {
        for (var i = 0; i < printed.size; i++)
            target?.Add(printed[i]);
    }

    struct Printer
    {
        readonly float pivotX, pivotY;
        readonly VLList<Vector3> verts;
        readonly VLList<Vector2> uvs;
        readonly VLList<Color> cols;

        float x, y;   // The pen position. x grows to the right, y grows downwards.
        int lineStart;   // The position in `verts` at which the current line begins.
        Color color = tint, bottomColor = tint * gradientBottom, topColor = tint * gradientTop;
        Markup markup;

        public Printer(float pivotX, float pivotY, VLList<Vector3> verts, VLList<Vector2> uvs, VLList<Color> cols)
        {
            (this.pivotX, this.pivotY, this.verts, this.uvs, this.cols) = (pivotX, pivotY, verts, uvs, cols);
            lineStart = verts.size;
        }

        public void Run(string text)
        {
            var prev = 0;
            for (var i = 0; i < text.Length; i++)
            {
                var ch = text[i];
                if (ch < ' ')
                {
                    if (ch == '\n')
                        EndLine();
                    prev = 0;
                    continue;
                }
                if (encoding && markup.Parse(text, ref i, mColors))
                {
                    i--;
                    UpdateColors();
                    continue;
                }
                if (useSymbols && GetSymbol(text, i, text.Length) is { } symbol)
                {
                    if (!PrintSymbol(symbol))
                        return;
                    i += symbol.length - 1;
                    prev = 0;
                    continue;
                }
                var punctuation = PunctuationAfter(text, i, dynamicOnly: false);
                if (!FindGlyph(ch, prev, out var channel))
                    continue;
                if (!PrintGlyph(ch, channel, punctuation))
                    return;
                prev = ch;
            }
            AlignCurrentLine();
        }

        void EndLine()
        {
            AlignCurrentLine();
            lineStart = verts.size;
            x = 0;
            y += finalLineHeight;
        }

        readonly void AlignCurrentLine()
            => AlignLine(verts.buf.AsSpan(lineStart, verts.size - lineStart), x - finalSpacingX, 4, pivotX);

        void UpdateColors()
        {
            var top = mColors[^1];
            color = markup.ignoreColor ? top with { W = top.W * tint.W } : tint * top;
            color.W *= mAlpha;
            for (var i = 0; i < mColors.Count - 2; i++)
                color.W *= mColors[i].W;
            bottomColor = gradientBottom * color;
            topColor = gradientTop * color;
        }

        // Loads the glyph of `ch` into `oo`, scaled to the size of the text. Returns false if the font doesn't have it.
        static bool FindGlyph(char ch, int prev, out int channel)
        {
            channel = 0;
            if (bitmapFont == null)
            {
                if (!GetCharInfo(ch, out oo))
                    return false;
                Scale(ref oo, fontScaleMulPixelDensity);
                return true;
            }
            if (GetGlyph(ch, prev) is not { } found)
                return false;
            var upperLeft = ToTexture(bitmapFont, found.u0);
            var lowerRight = ToTexture(bitmapFont, found.u2);
            oo = new CachedGlyph
            {
                v0 = found.v0, v1 = found.v1, advance = found.advance,
                u0 = upperLeft, u1 = new(upperLeft.X, lowerRight.Y), u2 = lowerRight, u3 = new(lowerRight.X, upperLeft.Y),
            };
            channel = found.channel;
            return true;
        }

        static Vector2 ToTexture(BitmapFont font, Vector2 pixel)
        {
            var r = font.uvRect;
            return new(r.Left + pixel.X * (r.Right - r.Left) / font.texWidth,
                r.Top - pixel.Y * (r.Top - r.Bottom) / font.texHeight);
        }

        // Starts a new line if the width doesn't fit on the current one. Returns false if it doesn't fit on an empty
        // line either.
        bool MakeRoom(float width)
        {
            if (!IsTooWide(x + width))
                return true;
            if (x == 0)
                return false;
            EndLine();
            return true;
        }

        bool PrintSymbol(BitmapSymbol symbol)
        {
            if (!MakeRoom(symbol.advance * fontScale))
                return false;
            var left = pivotX + x + symbol.offsetX * fontScale;
            var top = pivotY - y - symbol.offsetY * fontScale;
            var uv = symbol.uvRect;
            Reserve(4);
            AddUvs(new(uv.Left, uv.Bottom), new(uv.Left, uv.Top), new(uv.Right, uv.Top), new(uv.Right, uv.Bottom));
            // The corners have the same order as the texture coordinates above.
            AddQuad(left, top - symbol.height * fontScale, left + symbol.width * fontScale, top, 0);
            cols.AddRepeat(symbolStyle == SymbolStyle.Colored ? color : Color.One with { W = color.W }, 4);
            x += finalSpacingX + symbol.advance * fontScale;
            return true;
        }

        // Prints one character. Returns false if it is wider than a whole line.
        bool PrintGlyph(char ch, int channel, float punctuation)
        {
            // The spacing after a line's last glyph may extend beyond the edge, so don't count it.
            if (!MakeRoom(oo.advance + (punctuation > 0 ? finalSpacingX + punctuation : Math.Min(finalSpacingX, 0))))
                return false;
            var isSmall = markup.sub != 0;
            if (isSmall)
            {
                var shift = fontScale * fontSize * (markup.sub == 1 ? -0.4f : 0.05f);
                oo.v0 = oo.v0 * SmallScale + new Vector2(0, shift);
                oo.v1 = oo.v1 * SmallScale + new Vector2(0, shift);
            }
            var start = x;
            x = isSmall ? MathF.Round(x + (finalSpacingX + oo.advance) * SmallScale) : x + finalSpacingX + oo.advance;

            if (!IsSpace(ch))
                PrintQuad(start + oo.v0.X, start + oo.v1.X, channel, markup.italic);
            if ((markup.underline || markup.strike) && FindGlyph(markup.strike ? '-' : '_', ch, out channel))
            {
                // An underline is a stretched "_". Use only its centre, because its ends are blurred.
                var middle = (oo.u0.X + oo.u2.X) * 0.5f;
                oo.u0.X = oo.u1.X = oo.u2.X = oo.u3.X = middle;
                PrintQuad(start, x, channel, false);
            }
            return true;
        }

        // Draws a glyph between `left` and `right`. Its height and texture coordinates come from `oo`.
        void PrintQuad(float left, float right, int channel, bool italic)
        {
            var passes = markup.bold ? 4 : 1;
            Reserve(4 * passes);
            var slant = italic ? (oo.v1.Y - oo.v0.Y) * 0.1f : 0;
            for (var pass = 0; pass < passes; pass++)
            {
                var at = new Vector2(pivotX, pivotY - y) + (markup.bold ? mBoldOffset[pass] : Vector2.Zero);
                AddQuad(at.X + left, at.Y + oo.v0.Y, at.X + right, at.Y + oo.v1.Y, slant);
                AddUvs(oo.u0, oo.u1, oo.u2, oo.u3);
            }

            if (channel is not (0 or 15))
                cols.AddRepeat(ChannelColor(channel), 4 * passes);
            else if (!gradient)
                cols.AddRepeat(color, 4 * passes);
            else
                AddGradient(passes);
        }

        readonly void AddGradient(int passes)
        {
            var top = GradientAt(oo.v0.Y);
            var bottom = GradientAt(oo.v1.Y);
            for (var pass = 0; pass < passes; pass++)
            {
                cols.Add(top);
                cols.AddRepeat(bottom, 2);
                cols.Add(top);
            }
        }

        readonly Color GradientAt(float height)
        {
            var size = finalSize * pixelDensity;
            return Color.Lerp(bottomColor, topColor, Math.Clamp((size + height / fontScale) / size, 0, 1));
        }

        // Encodes in the vertex colour which texture channel contains the glyph: all components are halved, and the one
        // for that channel is raised by 0.51. The shader decodes it.
        readonly Color ChannelColor(int channel)
        {
            var halved = color * 0.49f;
            return channel switch
            {
                1 => halved with { Z = halved.Z + 0.51f },
                2 => halved with { Y = halved.Y + 0.51f },
                4 => halved with { X = halved.X + 0.51f },
                8 => halved with { W = halved.W + 0.51f },
                _ => halved,
            };
        }

        readonly void Reserve(int count)
        {
            verts.RequireExtend(count, Headroom);
            uvs.RequireExtend(count, Headroom);
            cols.RequireExtend(count, Headroom);
        }

        readonly void AddQuad(float left, float top, float right, float bottom, float slant)
        {
            var corners = verts.buf.AsSpan(verts.size, 4);
            corners[0] = new(left - slant, top, 0);
            corners[1] = new(left + slant, bottom, 0);
            corners[2] = new(right + slant, bottom, 0);
            corners[3] = new(right - slant, top, 0);
            verts.size += 4;
        }

        readonly void AddUvs(Vector2 u0, Vector2 u1, Vector2 u2, Vector2 u3)
        {
            var corners = uvs.buf.AsSpan(uvs.size, 4);
            corners[0] = u0;
            corners[1] = u1;
            corners[2] = u2;
            corners[3] = u3;
            uvs.size += 4;
        }
    }
}
