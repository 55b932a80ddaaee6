using System.Numerics;

namespace Larkfield.Engine;

/// <summary>How a label handles text that doesn't fit.</summary>
public enum Overflow
{
    /// <summary>Reduces the font size until the whole text fits.</summary>
    Shrink,
    /// <summary>Cuts the text after the last line or word that fits.</summary>
    Clamp,
    /// <summary>Cuts the text like `Clamp`, and adds three dots.</summary>
    Ellipsis,
    /// <summary>Increases the label's height to fit the text.</summary>
    Resize,
}

public enum TextEffect { None, Shadow, Outline }

/// <summary>Shows text with markup, such as "[E2B04A]gold[-]", "[b]" and "[url=…]". Without a fixed width, the label is
/// as wide as its text. With a fixed width only, the text wraps and determines the height.</summary>
public sealed partial class Label : ShadedWidget
{
    [Kept] string ownText = "";
    [Kept] Font? ownFont;
    [Kept] int size = 18, lines;
    [Kept] FontStyle style;
    [Kept] Overflow ownOverflow;
    [Kept] WeftText.Alignment ownAlignment;
    [Kept] float spaceX, spaceY = 6, distance = 1;
    [Kept] bool hasMarkup = true, areWordsWhole = true;
    [Kept] Vector4 colorOfEffect = new(0, 0, 0, 0.6f);
    [Kept] TextEffect ownEffect;
    Vector4 standIn;

    public string text
    {
        get => ownText;
        set => ChangeText(ref ownText, value ?? "");
    }

    public Font? font
    {
        get => ownFont.Alive() ? ownFont : Font.Default;
        set => ChangeText(ref ownFont, value);
    }

    public int fontSize
    {
        get => size;
        set => ChangeText(ref size, Math.Max(1, value));
    }

    public FontStyle fontStyle
    {
        get => style;
        set => ChangeText(ref style, value);
    }

    /// <summary>Sets the font's size and weight from a named style of the theme. In a layout, a `fontStyle` after this
    /// attribute overrides the weight.</summary>
    public string textStyle
    {
        set => (fontSize, fontStyle) = Theme.Current.FindTextStyle(value);
    }

    public Overflow overflow
    {
        get => ownOverflow;
        set => ChangeText(ref ownOverflow, value);
    }

    /// <summary>The horizontal alignment of the lines. `Automatic` aligns them to the side where the label's pivot is,
    /// or centres them.</summary>
    public WeftText.Alignment alignment
    {
        get => ownAlignment;
        set => ChangeText(ref ownAlignment, value);
    }

    /// <summary>The maximum number of lines. 0 means as many as fit.</summary>
    public int maxLines
    {
        get => lines;
        set => ChangeText(ref lines, value);
    }

    public float spacingX
    {
        get => spaceX;
        set => ChangeText(ref spaceX, value);
    }

    /// <summary>Additional space between lines.</summary>
    public float spacingY
    {
        get => spaceY;
        set => ChangeText(ref spaceY, value);
    }

    /// <summary>Whether markup is interpreted. Set it to false for text typed by players, so that square brackets are
    /// shown as they are.</summary>
    public bool markup
    {
        get => hasMarkup;
        set => ChangeText(ref hasMarkup, value);
    }

    /// <summary>Whether lines of Korean text only break between words.</summary>
    public bool keepsWords
    {
        get => areWordsWhole;
        set => ChangeText(ref areWordsWhole, value);
    }

    public TextEffect effect
    {
        get => ownEffect;
        set => Change(ref ownEffect, value);
    }

    public Vector4 effectColor
    {
        get => colorOfEffect;
        set => Change(ref colorOfEffect, value);
    }

    public float effectDistance
    {
        get => distance;
        set => Change(ref distance, value);
    }

    /// <summary>A temporary colour that replaces the label's colour and effect. Ignored if it is fully
    /// transparent.</summary>
    internal Vector4 StandInColor
    {
        get => standIn;
        set => Change(ref standIn, value);
    }

    // Sets a field that affects the text layout.
    void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        isLaidOut = false;
        MarkChanged();
    }
}
