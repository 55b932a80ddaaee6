using SkiaSharp;

namespace Larkfield.Engine;

/// <summary>Decodes image files into textures.</summary>
public static class Pictures
{
    public static Texture Read(string name, ReadOnlyMemory<byte> file)
    {
        using var codec = Open(file);
        return new(name, codec.Info.Width, codec.Info.Height, Decode(codec), decode: () => Decode(file));
    }

    /// <summary>Loads an image of a bundle. On the main thread this returns before the image is decoded: a large one takes
    /// 30 ms, in which the rest of its screen can be built.</summary>
    internal static Texture Load(AssetFile file)
    {
        if (file.Source is not { IsStrict: false } || !MainThread.IsCurrent)
            return Read(file.Name, file.Bytes);
        // Copied to a variable, because a lambda with `file` would keep the whole bundle in memory.
        var bytes = file.Bytes;
        using var codec = Open(bytes);
        var size = codec.Info.Width * codec.Info.Height * 4;
        return new(file.Name, codec.Info.Width, codec.Info.Height, decode: () => DecodeOrClear(bytes, size));
    }

    // Logs an error and returns transparent pixels when the file is damaged, so that drawing goes on.
    static byte[] DecodeOrClear(ReadOnlyMemory<byte> file, int size)
    {
        byte[]? pixels = null;
        Guard.Run(() => pixels = Decode(file));
        return pixels ?? new byte[size];
    }

    static SKCodec Open(ReadOnlyMemory<byte> file)
    {
        using var data = SKData.CreateCopy(file.Span);
        return SKCodec.Create(data) ?? throw new InvalidDataException("This is no picture that can be read (PNG, JPEG or WebP)");
    }

    static byte[] Decode(ReadOnlyMemory<byte> file)
    {
        using var codec = Open(file);
        return Decode(codec);
    }

    static byte[] Decode(SKCodec codec)
    {
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        var pixels = new byte[info.BytesSize];
        unsafe
        {
            fixed (byte* first = pixels)
                if (codec.GetPixels(info, (nint)first) != SKCodecResult.Success)
                    throw new InvalidDataException("This picture is damaged");
        }
        return pixels;
    }
}
