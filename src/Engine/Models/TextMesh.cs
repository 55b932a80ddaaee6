using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A text in the world, such as a name above a character. It is upright and faces -z, like the user interface.
/// Markup isn't supported; "\n" starts a new line. The bounds are up to date as soon as the text is set.</summary>
public sealed class TextMesh : MeshRenderer
{
    // The size in pixels at which letters are rasterised. It is the same for all texts, so that they share glyphs.
    const int GlyphSize = 32;
    const float LineHeight = 1.25f, Descent = 0.25f;

    static readonly Shader behindOthers = Shader.Find("Digits")!, aboveAll = Shader.Find("DigitsAbove")!;
    static readonly Vector2[] around = [new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)];

    readonly Material letters = new(behindOthers);
    bool isWritten;

    [field: Kept] public string text { get; set => Change(ref field, value ?? ""); } = "";

    /// <summary>The font. If null, the default font of labels is used.</summary>
    [field: Kept] public Font? font { get; set => Change(ref field, value); }

    /// <summary>The height of a letter, in metres.</summary>
    [field: Kept] public float size { get; set => Change(ref field, value); } = 0.2f;

    /// <summary>The point of the text that is placed at the object's position. It also determines the alignment of the
    /// lines.</summary>
    [field: Kept] public Pivot pivot { get; set => Change(ref field, value); } = Pivot.Center;
    [field: Kept] public Vector4 color { get; set => Change(ref field, value); } = Vector4.One;

    /// <summary>The colour of the outline. If it is transparent, there is no outline.</summary>
    [field: Kept] public Vector4 outline { get; set => Change(ref field, value); }

    /// <summary>Whether the text is drawn on top of everything drawn before it.</summary>
    [field: Kept] public bool isAboveAll { get; set => Change(ref field, value); }

    private protected override Material? DefaultMaterial => letters;

    public override Bounds LocalBounds
    {
        get
        {
            Write();
            return base.LocalBounds;
        }
    }

    internal override int BoundsRevision
    {
        get
        {
            Write();
            return base.BoundsRevision;
        }
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        (field, isWritten) = (value, false);
        if (IsActiveAndEnabled)
            Write();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        Write();
    }

    void Write()
    {
        if (isWritten || (font.OrNull() ?? Font.Default) is not { } used)
            return;
        isWritten = true;
        MakeMesh();
        used.Face.RequestCharacters(text, GlyphSize, FontStyle.Bold);
        // Keep the texture that contains the letters of this text. The font may use a new texture when other texts need
        // more letters.
        letters.Texture = used.Texture;
        letters.Shader = isAboveAll ? aboveAll : behindOthers;
        var corners = Mesh!.RentQuads(text.Length * (around.Length + 1));
        var count = 0;
        if (outline.W > 0)
            foreach (var shift in around)
                AddLines(used.Face, corners, ref count, shift * 1.2f, outline with { W = outline.W * color.W });
        var box = AddLines(used.Face, corners, ref count, default, color);
        Mesh.TakeQuads(count, box);
    }

    // Adds the quads of all letters, and returns the bounds of all lines.
    Bounds AddLines(IDynamicFont face, Span<MeshVertex> corners, ref int count, Vector2 shift, Vector4 tint)
    {
        var (share, paint, box) = (pivot.Fraction(), MeshVertex.PackColor(tint), Bounds.Nothing);
        var top = (text.AsSpan().Count('\n') + 1) * GlyphSize * LineHeight * (1 - share.Y);
        foreach (var range in text.AsSpan().Split('\n'))
        {
            var line = text.AsSpan(range);
            var pen = new Vector2(-WidthOf(face, line) * share.X, top - GlyphSize * (LineHeight - Descent));
            box.Enclose(InMetres(pen.X, top));
            foreach (var letter in line)
            {
                if (!face.TryGetCharacter(letter, GlyphSize, FontStyle.Bold, out var glyph))
                    continue;
                var (at, first) = (pen + shift, count++ * 4);
                corners[first] = new()
                {
                    Position = InMetres(at.X + glyph.MinX, at.Y + glyph.MinY), UV = glyph.UvBottomLeft, Color = paint
                };
                corners[first + 1] = new()
                {
                    Position = InMetres(at.X + glyph.MinX, at.Y + glyph.MaxY), UV = glyph.UvTopLeft, Color = paint
                };
                corners[first + 2] = new()
                {
                    Position = InMetres(at.X + glyph.MaxX, at.Y + glyph.MaxY), UV = glyph.UvTopRight, Color = paint
                };
                corners[first + 3] = new()
                {
                    Position = InMetres(at.X + glyph.MaxX, at.Y + glyph.MinY), UV = glyph.UvBottomRight, Color = paint
                };
                pen.X += glyph.Advance;
            }
            top -= GlyphSize * LineHeight;
            box.Enclose(InMetres(pen.X, top));
        }
        return box;
    }

    static float WidthOf(IDynamicFont face, ReadOnlySpan<char> line)
    {
        var width = 0;
        foreach (var letter in line)
            if (face.TryGetCharacter(letter, GlyphSize, FontStyle.Bold, out var glyph))
                width += glyph.Advance;
        return width;
    }

    Vector3 InMetres(float x, float y) => new Vector3(x, y, 0) * (size / GlyphSize);
}
