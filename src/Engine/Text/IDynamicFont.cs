using System.Numerics;

namespace Larkfield.Engine;

[Flags]
public enum FontStyle { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = Bold | Italic }

/// <summary>The measurements of a rendered character in pixels, relative to the pen position on the baseline (y up).
/// `Advance` is the distance to the next character.</summary>
public record struct CharacterInfo
{
    public int MinX, MaxX, MinY, MaxY, Advance;
    public Vector2 UvTopLeft, UvBottomLeft, UvBottomRight, UvTopRight;
}

/// <summary>A scalable font, as used by the text layout. Request characters before reading them.</summary>
public interface IDynamicFont
{
    /// <summary>Characters that the layout itself needs: for the ellipsis, underlines and strikethrough.</summary>
    const string LayoutCharacters = "._-";

    int InstanceId { get; }

    /// <summary>Renders the characters of `text` and `LayoutCharacters` that the font's texture doesn't contain
    /// yet.</summary>
    void RequestCharacters(string text, int size, FontStyle style);

    /// <summary>Returns false if the character wasn't requested, has been dropped since, or isn't in the
    /// font.</summary>
    bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info);
}
