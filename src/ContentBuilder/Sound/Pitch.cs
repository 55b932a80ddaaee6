using System.Globalization;

namespace Larkfield.ContentBuilder;

/// <summary>Converts pitches to frequencies in hertz. Accepts 440, A4, C#5 and Bb3.</summary>
static class Pitch
{
    static readonly int[] steps = [9, 11, 0, 2, 4, 5, 7];   // The notes A to G, in semitones above C.

    public static float Parse(string text)
    {
        if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var hertz))
            return hertz;
        var at = 1;
        var step = text.Length > 1 && text[0] is >= 'A' and <= 'G' ? steps[text[0] - 'A'] : throw Wrong();
        for (; at < text.Length && text[at] is '#' or 'b'; at++)
            step += text[at] == '#' ? 1 : -1;
        if (!int.TryParse(text[at..], NumberStyles.None, CultureInfo.InvariantCulture, out var octave))
            throw Wrong();
        return 440 * MathF.Pow(2, octave - 4 + (step - 9) / 12f);

        FormatException Wrong() => new($"\"{text}\" is no pitch: write 440, A4, C#5 or Bb3");
    }
}
