using System.Numerics;

namespace Larkfield.Engine;

// The text layout. It is computed when the size is read or the label is drawn.
public sealed partial class Label
{
    const int Unlimited = 1000000;
    const float SmallestScale = 0.4f;

    static readonly VLList<Vector3> positions = new();
    static readonly VLList<Vector2> uvs = new();
    static readonly VLList<Vector4> colors = new();
    static readonly List<Vector3> boxes = [];
    static readonly List<int> indices = [];

    bool isLaidOut, isWhole = true;
    string shown = "";
    float scale = 1, density;
    Vector2 textSize;
    // The label's size at the last layout, and the size last reported to its children.
    (int Width, int Height) room, sizeSeen;

    /// <summary>Set if a font moved its glyphs to another texture while quads were being built. The quads built earlier
    /// are then invalid.</summary>
    internal static bool FontsMoved;

    /// <summary>For the typewriter effect: the number of quads to draw. The last `FadeOver` of them are partly
    /// transparent.</summary>
    internal float ShownQuads = float.MaxValue;
    internal float FadeOver = 1;
    internal int QuadCount { get; private set; }

    static Label() => DynamicFont.TextureRebuilt += _ =>
    {
        FontsMoved = true;
        foreach (var panel in Panel.All)
            foreach (var widget in panel.DrawOrder)
                if (widget is Label)
                    widget.geometryChanged = true;
    };

    /// <summary>The text as drawn, with line breaks, and shortened if it didn't fit.</summary>
    public string ShownText
    {
        get
        {
            LayOut();
            return shown;
        }
    }

    /// <summary>Whether the whole text is visible. False if its end is cut off.</summary>
    internal bool Fits
    {
        get
        {
            LayOut();
            return isWhole || ownText.Length == 0;
        }
    }

    /// <summary>The scale of the drawn text. Below 1 if it was reduced to fit.</summary>
    internal float Shrunk
    {
        get
        {
            LayOut();
            return scale;
        }
    }

    /// <summary>The rectangle covered by the text itself, which can be much smaller than the label.</summary>
    public Bounds TextBounds
    {
        get
        {
            if (font is not { } face)
                return LocalBounds;
            var corner = SetUpPrinting(face);
            var side = WeftText.alignment switch { WeftText.Alignment.Center => 0.5f, WeftText.Alignment.Right => 1, _ => 0 };
            corner.X += (width - textSize.X) * side;
            return new() { Min = new(corner.X, corner.Y - textSize.Y, 0), Max = new(corner.X + textSize.X, corner.Y, 0) };
        }
    }

    protected override (int Width, int Height) NaturalSize
    {
        get
        {
            LayOut();
            return ((int)MathF.Ceiling(textSize.X), (int)MathF.Ceiling(textSize.Y));
        }
    }

    internal override bool HasOwnHeight => base.HasOwnHeight && ownOverflow != Overflow.Resize;

    public override void MakePixelPerfect() { }

    void LayOut()
    {
        var available = (HasOwnWidth ? width : Unlimited, HasOwnHeight ? height : Unlimited);
        if (isLaidOut && density == UIRoot.PixelSize && room == available)
            return;
        (room, density, scale, shown, textSize) = (available, UIRoot.PixelSize, 1, ownText, default);
        if (font is not { } face)
            return;
        isLaidOut = true;
        if (ownText.Length == 0)
            return;
        Wrap(face, 1, request: true);
        // Without a maximum height and number of lines, the text always fits: even a word that is too long for a line
        // continues on the next one.
        isWhole |= !HasOwnHeight && lines == 0;
        if (isWhole || ownOverflow != Overflow.Shrink)
            return;
        var (low, high) = ((int)(size * SmallestScale), size);   // Binary search for the largest font size that fits.
        while (high - low > 1)
        {
            var middle = (low + high) / 2;
            if (Wrap(face, middle / (float)size, request: false))
                low = middle;
            else
                high = middle;
        }
        Wrap(face, low / (float)size, request: false);
    }

    bool Wrap(Font face, float tryScale, bool request)
    {
        scale = tryScale;
        SetUp(face);
        WeftText.regionWidth = room.Width;
        // Allow for the spacing that `WeftText` also counts after the last line.
        WeftText.regionHeight = room.Height + (int)spaceY;
        if (ownOverflow != Overflow.Shrink)
            WeftText.regionHeight = Math.Max(WeftText.regionHeight, (int)MathF.Ceiling(WeftText.finalLineHeight));
        var fits = WeftText.WrapTextRawDynamicAndCalcSize(ownText, ref textSize, out shown, keepCharCount: true,
            ownOverflow == Overflow.Ellipsis, request);
        if (textSize.X < 0)
            textSize = WeftText.CalculatePrintedSizeRawDynamic(shown);
        textSize.Y -= spaceY * scale;
        return isWhole = fits;
    }

    void SetUp(Font face)
    {
        WeftText.bitmapFont = null;
        WeftText.dynamicFont = face.Face;
        WeftText.fontSize = size;
        WeftText.fontScale = scale;
        WeftText.pixelDensity = density;
        WeftText.fontStyle = style;
        WeftText.maxLines = lines;
        WeftText.encoding = hasMarkup;
        WeftText.keepsWords = areWordsWhole;
        (WeftText.spacingX, WeftText.spacingY) = (spaceX, spaceY);
        WeftText.premultiply = false;
        WeftText.symbolStyle = WeftText.SymbolStyle.None;
        WeftText.ApplySettings(true);
    }

    // Prepares the static class `WeftText` for printing this label. Returns the upper left corner of the text.
    Vector2 SetUpPrinting(Font face)
    {
        LayOut();
        SetUp(face);
        var rectangle = LocalBounds;
        (WeftText.regionWidth, WeftText.regionHeight) = (room.Width, Unlimited);
        WeftText.rectWidth = width;
        WeftText.rectHeight = height;
        var fraction = pivot.Fraction();
        WeftText.alignment = ownAlignment != WeftText.Alignment.Automatic ? ownAlignment
            : fraction.X == 0 ? WeftText.Alignment.Left : fraction.X == 1 ? WeftText.Alignment.Right : WeftText.Alignment.Center;
        var above = (height - (textSize.Y > 0 ? textSize.Y : size)) * (1 - fraction.Y);
        return new(ToPixel(rectangle.Min.X), ToPixel(rectangle.Max.Y - above));
    }

    // Rounds to whole pixels. Always rounds halves up, even with rounding errors, so that the letters of a line are
    // aligned evenly.
    float ToPixel(float units) => MathF.Floor(units / density + 0.51f) * density;

    private protected override bool SnapsToPixels => true;

    internal override Texture? DrawnTexture => font is { } face ? face.Texture : null;

    internal override void BuildGeometry()
    {
        QuadCount = 0;
        // Call this first. It may lay out other labels, which overwrites the settings in `WeftText` that all labels
        // share.
        FollowSize();
        if (font is not { } face || ownText.Length == 0)
            return;
        var at = SetUpPrinting(face);
        WeftText.gradient = applyGradient;
        (WeftText.gradientTop, WeftText.gradientBottom) = (gradientTop, gradientBottom);
        WeftText.tint = (standIn.W > 0 ? standIn : color * Tint) with { W = 1 };
        positions.Clear();
        uvs.Clear();
        colors.Clear();
        WeftText.Print(at.X, at.Y, shown, positions, uvs, colors);
        QuadCount = positions.size / 4;
        // Bold text is drawn as several copies that are slightly shifted. Rounding their positions would undo this.
        if (scale == 1 && !(hasMarkup && shown.Contains("[b]", StringComparison.OrdinalIgnoreCase)))
            SnapLetters();
        // Round the distance of the shadow or outline to whole pixels, because these copies of the text would look
        // blurred otherwise.
        var away = Math.Max(1, MathF.Floor(distance / density + 0.01f)) * density;
        var shownEffect = standIn.W > 0 ? TextEffect.None : ownEffect;
        if (shownEffect == TextEffect.Shadow)
            AddCopy(new(away, -away));
        if (shownEffect == TextEffect.Outline)
            for (var i = 0; i < 8; i++)
                AddCopy(new(ToPixel(away * MathF.Cos(i * MathF.PI / 4)), ToPixel(away * MathF.Sin(i * MathF.PI / 4))));
        AddText();
    }

    // Aligns the letters to whole pixels. Lines are positioned in UI units, which only match pixels on a screen with a
    // height of 720.
    void SnapLetters()
    {
        for (var i = 0; i < positions.size; i += 4)
        {
            var corners = positions.buf.AsSpan(i, 4);
            var shift = new Vector3(ToPixel(corners[0].X), ToPixel(corners[0].Y), 0) - corners[0];
            foreach (ref var corner in corners)
                corner += shift;
        }
    }

    /// <summary>Updates the objects that are anchored to the label if its size has changed.</summary>
    internal void FollowSize()
    {
        if (sizeSeen == (width, height))
            return;
        sizeSeen = (width, height);
        OnResized();
    }

    void AddText()
    {
        var to = Reserve(positions.size);
        for (var i = 0; i < to.Length; i++)
            to[i] = new(positions.buf![i], uvs.buf![i], Pack(Fade(Theme.Current.Colors.Soften(colors.buf![i]), i)));
    }

    void AddCopy(Vector2 shift)
    {
        var to = Reserve(positions.size);
        for (var i = 0; i < to.Length; i++)
            to[i] = new(positions.buf![i] + new Vector3(shift, 0), uvs.buf![i],
                Pack(Fade(colorOfEffect with { W = colorOfEffect.W * colors.buf![i].W }, i)));
    }

    Vector4 Fade(Vector4 color, int vertex)
        => ShownQuads >= QuadCount + FadeOver
            ? color : color with { W = color.W * Math.Clamp((ShownQuads - vertex / 4) / FadeOver, 0, 1) };

    /// <summary>Returns the width of a text on a single line.</summary>
    internal float MeasureWidth(string line)
    {
        if (font is not { } face)
            return 0;
        LayOut();
        SetUp(face);
        (WeftText.regionWidth, WeftText.regionHeight) = (Unlimited, Unlimited);
        return WeftText.CalculatePrintedSize(line).X;
    }

    /// <summary>Breaks a text into lines that fit the label's width. Each line repeats the colour tags that are still
    /// open there.</summary>
    internal string[] BreakLines(string paragraph)
    {
        if (font is not { } face)
            return paragraph.Split('\n');
        LayOut();
        SetUp(face);
        (WeftText.regionWidth, WeftText.regionHeight, WeftText.maxLines) = (HasOwnWidth ? width : Unlimited, Unlimited, 0);
        WeftText.tint = Vector4.One;
        WeftText.useSymbols = true;   // Makes `WrapText` repeat a colour tag in each line that the colour covers.
        WeftText.WrapText(paragraph, out var wrapped, keepCharCount: false, wrapLineColors: true, useEllipsis: false);
        return wrapped.Split('\n');
    }

    /// <summary>Returns the target of the link at a world position, or "" if there is none.</summary>
    public string GetLinkAt(Vector3 worldPoint)
    {
        if (font is not { } face || !ownText.Contains("[url=", StringComparison.Ordinal))
            return "";
        var at = SetUpPrinting(face);
        var point = Transform.ToLocal(worldPoint);
        boxes.Clear();
        indices.Clear();
        WeftText.PrintExactCharacterPositions(shown, boxes, indices);
        for (var i = 0; i < indices.Count; i++)
        {
            Vector3 min = boxes[2 * i], max = boxes[2 * i + 1];
            if (point.X - at.X >= min.X && point.X - at.X <= max.X && point.Y - at.Y >= min.Y && point.Y - at.Y <= max.Y)
                return FindLink(shown, indices[i]);
        }
        return "";
    }

    static string FindLink(string text, int index)
    {
        const string opening = "[url=";
        var start = text.LastIndexOf(opening, index, StringComparison.Ordinal);
        var end = start < 0 ? -1 : text.IndexOf(']', start);
        if (end < 0 || text.IndexOf("[/url]", end, StringComparison.OrdinalIgnoreCase) is >= 0 and var closing && closing < index)
            return "";
        return text[(start + opening.Length)..end];
    }

    /// <summary>Calculates the rectangles that draw the caret and the selection, relative to the object's
    /// origin.</summary>
    internal void GetMarks(int selectionStart, int caretIndex, List<Vector3> caret, List<Vector3> highlight)
    {
        caret.Clear();
        highlight.Clear();
        if (font is not { } face)
            return;
        var at = new Vector3(SetUpPrinting(face), 0);
        WeftText.PrintCaretAndSelection(shown, selectionStart, caretIndex, caret, highlight);
        for (var i = 0; i < caret.Count; i++)
            caret[i] += at;
        for (var i = 0; i < highlight.Count; i++)
            highlight[i] += at;
    }

    /// <summary>Returns the caret index that is nearest to a world position.</summary>
    internal int GetIndexAt(Vector3 worldPoint)
    {
        if (font is not { } face || ownText.Length == 0)
            return 0;
        var at = SetUpPrinting(face);
        var point = Transform.ToLocal(worldPoint);
        boxes.Clear();
        indices.Clear();
        WeftText.PrintApproximateCharacterPositions(shown, boxes, indices);
        return Math.Min(shown.Length, WeftText.GetApproximateCharacterIndex(boxes, indices, new(point.X - at.X, point.Y - at.Y)));
    }
}
