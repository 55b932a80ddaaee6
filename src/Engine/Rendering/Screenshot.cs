using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Takes pictures of the last frame.</summary>
public static class Screenshot
{
    /// <summary>Writes the last frame as a PNG file. False without a window, for then nothing is drawn.</summary>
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

    // Options that write a picture quickly: the files are a sixth larger than usual, but take a third of the time, in
    // which the game stands still.
    static readonly SKPngEncoderOptions quick = new(SKPngEncoderFilterFlags.Sub, 1);

    /// <summary>Writes a picture as a PNG file, and disposes of it.</summary>
    public static void Write(SKImage picture, string path)
    {
        using (picture)
        using (var pixels = picture.PeekPixels())
        using (var file = pixels.Encode(quick))
            AtomicFile.Write(path, file!.ToArray());
    }
}
