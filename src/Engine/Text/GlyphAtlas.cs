using System.Drawing;
using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Packs glyphs into a square texture, side by side in rows ("shelves").</summary>
sealed class GlyphAtlas
{
    struct Shelf
    {
        public int Top, Height, Used;
    }

    const int Gap = 1;   // Pixels between glyphs, so that neighbours don't bleed into a glyph that is drawn scaled.

    readonly List<Shelf> shelves = [];
    readonly string name;
    readonly int maxSize;
    int bottom;

    public Texture Texture { get; private set; }
    public SKCanvas Canvas { get; private set; }
    int Size => Texture.Width;

    public GlyphAtlas(string name, int size, int maxSize)
    {
        (this.name, this.maxSize) = (name, maxSize);
        (Texture, Canvas) = Create(size);
    }

    unsafe (Texture, SKCanvas) Create(int size)
    {
        var pixels = GC.AllocateArray<byte>(size * size, pinned: true);
        var bitmap = new SKBitmap();
        fixed (byte* first = pixels)
            bitmap.InstallPixels(new SKImageInfo(size, size, SKColorType.Alpha8, SKAlphaType.Premul), (nint)first, size);
        return (new Texture(name, size, size, TextureFormat.Alpha, pixels), new SKCanvas(bitmap));
    }

    /// <summary>Switches to a texture of twice the size and copies the existing glyphs. Returns false if that would
    /// exceed the maximum size.</summary>
    public bool Grow()
    {
        if (Size * 2 > maxSize)
            return false;
        var old = Texture;
        (Texture, Canvas) = Create(Size * 2);
        for (var row = 0; row < old.Height; row++)
            old.Pixels.AsSpan(row * old.Width, old.Width).CopyTo(Texture.Pixels.AsSpan(row * Size));
        return true;
    }

    /// <summary>Drops all glyphs, and continues with an empty texture of the same size.</summary>
    public void Restart()
    {
        shelves.Clear();
        bottom = 0;
        (Texture, Canvas) = Create(Size);
    }

    /// <summary>Reserves space for a glyph. Returns false if there is none left.</summary>
    public bool TryPlace(int width, int height, out Point position)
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
        position = default;
        if (best < 0)
            return false;
        var shelf = shelves[best];
        position = new(shelf.Used, shelf.Top);
        shelf.Used += width;
        shelves[best] = shelf;
        return true;
    }

    // Finds the lowest row of the texture where a glyph of this size fits. Returns its index, or -1.
    int FindShelf(int width, int height)
    {
        var best = -1;
        for (var i = 0; i < shelves.Count; i++)
            if (shelves[i].Height >= height && shelves[i].Used + width <= Size
                && (best < 0 || shelves[i].Height < shelves[best].Height))
                best = i;
        return best;
    }
}
