using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What a text does that is larger than its label.</summary>
public enum Overflow
{
    /// <summary>Gets smaller until all of it fits.</summary>
    Shrink,
    /// <summary>Is cut after the last line, or the last word, that fits.</summary>
    Clamp,
    /// <summary>The same, with three dots at the end.</summary>
    Ellipsis,
    /// <summary>The label becomes as high as the text needs.</summary>
    Resize,
}

public enum TextEffect { None, Shadow, Outline }

/// <summary>Shows a text with markup ("[E2B04A]gold[-]", "[b]", "[url=…]"). Without a width it is as wide as its text;
/// with a width alone it wraps there and is as high as its lines.</summary>
public sealed partial class Label : ShadedWidget
{
    [Kept] string ownText = "";
    [Kept] Font? ownFont;
    [Kept] int size = 18, lines;
    [Kept] FontStyle style;
    [Kept] Overflow ownOverflow;
    [Kept] WeftText.Alignment ownAlignment;
    [Kept] float spaceX, spaceY = 6, distance = 1;
    [Kept] bool hasMarkup = true, areWordsWhole;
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

    /// <summary>Sets size and weight by a name of the theme. In a layout, a `fontStyle` after it changes the weight.</summary>
    public string textStyle
    {
        set => (fontSize, fontStyle) = Theme.Current.FindTextStyle(value);
    }

    public Overflow overflow
    {
        get => ownOverflow;
        set => ChangeText(ref ownOverflow, value);
    }

    /// <summary>Automatic: to the side of the pivot.</summary>
    public WeftText.Alignment alignment
    {
        get => ownAlignment;
        set => ChangeText(ref ownAlignment, value);
    }

    /// <summary>0: as many as there is room for.</summary>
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

    /// <summary>Between lines.</summary>
    public float spacingY
    {
        get => spaceY;
        set => ChangeText(ref spaceY, value);
    }

    /// <summary>Off: square brackets are text, as in what players type.</summary>
    public bool markup
    {
        get => hasMarkup;
        set => ChangeText(ref hasMarkup, value);
    }

    /// <summary>Korean text breaks between words only: for texts that are read, not glanced at.</summary>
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

    /// <summary>Drawn in place of its own colour and effect, as long as it isn't see-through.</summary>
    internal Vector4 StandInColor
    {
        get => standIn;
        set => Change(ref standIn, value);
    }

    // For all that moves letters.
    void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        isLaidOut = false;
        MarkChanged();
    }
}
