using SkiaSharp;

namespace Larkfield.Engine;

/// Pictures of the last frame.
public static class Screenshot
{
    /// Writes a PNG file. False without a window: nothing was drawn then.
    public static bool Save(string path)
    {
        if (Renderer.Current is not { } renderer)
            return false;
        AtomicFile.Write(path, Encode(renderer));
        return true;
    }

    static byte[] Encode(Renderer renderer)
    {
        var (width, height) = renderer.Size;
        using var image = SKImage.FromPixelCopy(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque),
            renderer.Read());
        using var file = image.Encode(SKEncodedImageFormat.Png, 100);
        return file.ToArray();
    }
}
