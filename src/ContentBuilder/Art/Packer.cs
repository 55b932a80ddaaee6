using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>Assigns positions to rectangles on square pages. Fills rows in the order of the calls.</summary>
sealed class Packer(int pageSize)
{
    const int Gap = 2;   // Pixels between sprites, so that a neighbour doesn't bleed into a sprite's edge.

    readonly List<int> heights = [Gap];
    int x = Gap, y = Gap;

    /// <summary>How many pixels of each page's height are filled, from the top. A page is a picture that contains many
    /// sprites.</summary>
    public IReadOnlyList<int> Heights => heights;

    public (int Page, SKPointI At) Place(SKSizeI size)
    {
        if (Math.Max(size.Width, size.Height) + 2 * Gap > pageSize)
            throw new FormatException($"A sprite of {size.Width} x {size.Height} pixels doesn't fit on a page of {pageSize}");
        if (x + size.Width + Gap > pageSize)
            (x, y) = (Gap, heights[^1]);
        if (y + size.Height + Gap > pageSize)
        {
            heights.Add(Gap);
            (x, y) = (Gap, Gap);
        }
        var at = new SKPointI(x, y);
        x += size.Width + Gap;
        heights[^1] = Math.Max(heights[^1], y + size.Height + Gap);
        return (heights.Count - 1, at);
    }
}
