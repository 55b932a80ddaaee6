using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What happens to a text that is larger than its label.</summary>
public enum Overflow
{
    /// <summary>The text is drawn smaller until all of it fits.</summary>
    Shrink,
    /// <summary>The text is cut after the last line or word that fits.</summary>
    Clamp,
    /// <summary>The text is cut in the same way, with three dots at the end.</summary>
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

    /// <summary>Sets size and weight by a name of the theme. In a layout, a `fontStyle` after it changes the
    /// weight.</summary>
    public string textStyle
    {
        set => (fontSize, fontStyle) = Theme.Current.FindTextStyle(value);
    }

    public Overflow overflow
    {
        get => ownOverflow;
        set => ChangeText(ref ownOverflow, value);
    }

    /// <summary>The side to which the lines are aligned. `Automatic` takes that of the pivot.</summary>
    public WeftText.Alignment alignment
    {
        get => ownAlignment;
        set => ChangeText(ref ownAlignment, value);
    }

    /// <summary>The most lines; 0: as many as fit.</summary>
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

    /// <summary>False for what players type: square brackets are text then.</summary>
    public bool markup
    {
        get => hasMarkup;
        set => ChangeText(ref hasMarkup, value);
    }

    /// <summary>Whether Korean text breaks only between words.</summary>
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

    /// <summary>Replaces its own colour and effect unless it is transparent.</summary>
    internal Vector4 StandInColor
    {
        get => standIn;
        set => Change(ref standIn, value);
    }

    // Sets a field that the text's layout depends on.
    void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        isLaidOut = false;
        MarkChanged();
    }
}
