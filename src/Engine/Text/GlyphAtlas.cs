using System.Drawing;
using SkiaSharp;

namespace Larkfield.Engine;

/// The texture of a font: a square with one byte of coverage a pixel, the first row on top. Glyphs stand on shelves.
/// A renderer that last saw another `Version` uploads `Dirty` (all of it when `Size` changed) and calls `MarkUploaded`.
public sealed class GlyphAtlas
{
    struct Shelf
    {
        public int Top, Height, Used;
    }

    const int Gap = 1;   // keeps the neighbours out of a glyph that is drawn scaled

    readonly List<Shelf> shelves = [];
    readonly int maxSize;
    byte[] pixels = [];
    int bottom;

    public int Size { get; private set; }
    public int Version { get; private set; }
    public Rectangle Dirty { get; private set; }
    public ReadOnlySpan<byte> Pixels => pixels;

    internal SKCanvas Canvas { get; private set; } = null!;

    internal GlyphAtlas(int size, int maxSize)
    {
        this.maxSize = maxSize;
        SetSize(size);
    }

    public void MarkUploaded() => Dirty = Rectangle.Empty;

    void SetSize(int size)
    {
        Size = size;
        pixels = GC.AllocateArray<byte>(size * size, pinned: true);
        var bitmap = new SKBitmap();
        unsafe
        {
            fixed (byte* first = pixels)
                bitmap.InstallPixels(new SKImageInfo(size, size, SKColorType.Alpha8, SKAlphaType.Premul), (nint)first, size);
        }
        Canvas = new SKCanvas(bitmap);
        MarkDirty(new(0, 0, size, size));
    }

    internal void MarkDirty(Rectangle area)
    {
        Dirty = Dirty.IsEmpty ? area : Rectangle.Union(Dirty, area);
        Version++;
    }

    /// Doubles the size; what is there keeps its place. False when it is as large as it may be.
    internal bool Grow()
    {
        if (Size * 2 > maxSize)
            return false;
        var (old, oldSize) = (pixels, Size);
        SetSize(Size * 2);
        for (var row = 0; row < oldSize; row++)
            old.AsSpan(row * oldSize, oldSize).CopyTo(pixels.AsSpan(row * Size));
        return true;
    }

    internal void Clear()
    {
        shelves.Clear();
        bottom = 0;
        pixels.AsSpan().Clear();
        MarkDirty(new(0, 0, Size, Size));
    }

    /// Finds room for a glyph; false when there is none.
    internal bool TryPlace(int width, int height, out Point place)
    {
        width += Gap;
        height += Gap;
        var best = FindShelf(width, height);
        var isLoose = best < 0 || shelves[best].Height > height + height / 4;
        if (isLoose && bottom + height <= Size && width <= Size)
        {
            best = shelves.Count;
            shelves.Add(new() { Top = bottom, Height = height });
            bottom += height;
        }
        place = default;
        if (best < 0)
            return false;
        var shelf = shelves[best];
        place = new(shelf.Used, shelf.Top);
        shelf.Used += width;
        shelves[best] = shelf;
        return true;
    }

    /// The lowest shelf that is high enough and has room, or -1.
    int FindShelf(int width, int height)
    {
        var best = -1;
        for (var i = 0; i < shelves.Count; i++)
            if (shelves[i].Height >= height && shelves[i].Used + width <= Size && (best < 0 || shelves[i].Height < shelves[best].Height))
                best = i;
        return best;
    }
}
