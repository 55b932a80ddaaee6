using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Takes screenshots of the last frame.</summary>
public static class Screenshot
{
    /// <summary>Writes the last frame as a PNG file. Returns false if there is no window, because nothing is drawn
    /// then.</summary>
    public static bool Save(string path)
    {
        if (Take() is not { } picture)
            return false;
        Write(picture, path);
        return true;
    }

    /// <summary>Returns the last frame; null without a window.</summary>
    public static SKImage? Take()
    {
        if (Renderer.Current is not { } renderer)
            return null;
        var pixels = renderer.Read();
        var (width, height) = renderer.Size;
        return SKImage.FromPixelCopy(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque), pixels);
    }

    // Fast compression options. The files are a sixth larger, but writing takes only a third of the time, during which
    // the game pauses.
    static readonly SKPngEncoderOptions quick = new(SKPngEncoderFilterFlags.Sub, 1);

    /// <summary>Writes an image as a PNG file and disposes of the image.</summary>
    public static void Write(SKImage picture, string path)
    {
        using (picture)
        using (var pixels = picture.PeekPixels())
        using (var file = pixels.Encode(quick))
            AtomicFile.Write(path, file!.ToArray());
    }
}
