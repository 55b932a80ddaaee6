using System.Numerics;

namespace Larkfield.Engine;

[Flags]
public enum FontStyle { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = Bold | Italic }

/// <summary>A rasterised character, in pixels from the pen on the baseline, y up. `Advance` moves the pen.</summary>
public record struct CharacterInfo
{
    public int MinX, MaxX, MinY, MaxY, Advance;
    public Vector2 UvTopLeft, UvBottomLeft, UvBottomRight, UvTopRight;
}

/// <summary>A scalable font as the text layout sees it. Characters have to be requested before they can be
/// read.</summary>
public interface IDynamicFont
{
    /// <summary>Characters that the layout draws itself: for ellipsis, underline and strikethrough.</summary>
    const string LayoutCharacters = "._-";

    int InstanceId { get; }

    /// <summary>Rasterises what is missing of `text` and of `LayoutCharacters`.</summary>
    void RequestCharacters(string text, int size, FontStyle style);

    /// <summary>False for a character that was never requested, was dropped since, or that the font does not
    /// have.</summary>
    bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info);
}
