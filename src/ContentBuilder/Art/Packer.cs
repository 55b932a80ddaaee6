using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// Places rectangles on a sheet, row by row, the highest first. The sheet is as wide as told and as high as needed.
static class Packer
{
    const int Gap = 2;   // so that a sprite's neighbour never shows at its edge

    public static (SKPointI[] Places, int Height) Pack(IReadOnlyList<SKSizeI> sizes, int width)
    {
        var places = new SKPointI[sizes.Count];
        var (x, y, row) = (Gap, Gap, 0);
        foreach (var i in Enumerable.Range(0, sizes.Count).OrderByDescending(i => sizes[i].Height).ThenBy(i => i))
        {
            if (x + sizes[i].Width + Gap > width)
                (x, y, row) = (Gap, y + row + Gap, 0);
            if (sizes[i].Width + 2 * Gap > width)
                throw new FormatException($"A sprite of {sizes[i].Width} pixels doesn't fit on a sheet of {width}");
            places[i] = new(x, y);
            x += sizes[i].Width + Gap;
            row = Math.Max(row, sizes[i].Height);
        }
        return (places, y + row + Gap);
    }
}
