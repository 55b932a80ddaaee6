using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Pictures of the last frame.</summary>
public static class Screenshot
{
    /// <summary>Writes a PNG file. False without a window: nothing was drawn then.</summary>
    public static bool Save(string path)
    {
        if (Take() is not { } picture)
            return false;
        Write(picture, path);
        return true;
    }

    /// <summary>Null without a window.</summary>
    public static SKImage? Take()
    {
        if (Renderer.Current is not { } renderer)
            return null;
        var pixels = renderer.Read();
        var (width, height) = renderer.Size;
        return SKImage.FromPixelCopy(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque), pixels);
    }

    /// <summary>As PNG. The picture is gone then.</summary>
    public static void Write(SKImage picture, string path)
    {
        using (picture)
        using (var file = picture.Encode(SKEncodedImageFormat.Png, 100))
            AtomicFile.Write(path, file.ToArray());
    }
}
