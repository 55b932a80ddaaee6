using System.Numerics;

namespace Larkfield.Engine;

[Flags]
public enum FontStyle { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = Bold | Italic }

/// A rasterised character, in pixels from the pen on the baseline, y up. `Advance` moves the pen.
public record struct CharacterInfo
{
    public int MinX, MaxX, MinY, MaxY, Advance;
    public Vector2 UvTopLeft, UvBottomLeft, UvBottomRight, UvTopRight;
}

/// A scalable font as the text layout sees it. Characters have to be requested before they can be read.
public interface IDynamicFont
{
    /// What layout draws though it doesn't stand in a text: ellipsis, underline, strikethrough.
    const string LayoutCharacters = "._-";

    int InstanceId { get; }

    /// Rasterises what is missing of `text` and of `LayoutCharacters`.
    void RequestCharacters(string text, int size, FontStyle style);

    /// False for a character that was never requested, was dropped since, or that the font does not have.
    bool TryGetCharacter(char character, int size, FontStyle style, out CharacterInfo info);
}
