using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Decodes image files into textures.</summary>
public static class Pictures
{
    public static Texture Read(string name, ReadOnlyMemory<byte> file)
    {
        var (width, height, pixels) = Decode(file);
        return new(name, width, height, pixels, decode: () => Decode(file).Pixels);
    }

    static (int Width, int Height, byte[] Pixels) Decode(ReadOnlyMemory<byte> file)
    {
        using var data = SKData.CreateCopy(file.Span);
        using var codec = SKCodec.Create(data)
            ?? throw new InvalidDataException("This is no picture that can be read (PNG, JPEG or WebP)");
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        var pixels = new byte[info.BytesSize];
        unsafe
        {
            fixed (byte* first = pixels)
                if (codec.GetPixels(info, (nint)first) != SKCodecResult.Success)
                    throw new InvalidDataException("This picture is damaged");
        }
        return (info.Width, info.Height, pixels);
    }
}
