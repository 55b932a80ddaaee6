using SkiaSharp;

namespace Larkfield.Engine;

/// Pictures of the last frame.
public static class Screenshot
{
    /// Writes a PNG file. False without a window: nothing was drawn then.
    public static bool Save(string path)
    {
        if (Take() is not { } picture)
            return false;
        Write(picture, path);
        return true;
    }

    /// Null without a window.
    public static SKImage? Take()
    {
        if (Renderer.Current is not { } renderer)
            return null;
        var (width, height) = renderer.Size;
        return SKImage.FromPixelCopy(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque), renderer.Read());
    }

    /// As PNG. The picture is gone then.
    public static void Write(SKImage picture, string path)
    {
        using (picture)
        using (var file = picture.Encode(SKEncodedImageFormat.Png, 100))
            AtomicFile.Write(path, file.ToArray());
    }
}
