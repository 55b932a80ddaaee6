namespace Larkfield.Engine;

public enum TextureFormat
{
    /// <summary>Four bytes per pixel, premultiplied by alpha.</summary>
    Color,
    /// <summary>One byte per pixel for the opacity, as used for glyphs.</summary>
    Alpha,
}

/// <summary>An image for drawing. The renderer uploads changed pixels when it next draws the texture. Pixel rows start
/// at the top, but texture coordinates at the bottom left.</summary>
public class Texture : EngineObject
{
    readonly Func<byte[]>? decode;
    byte[]? pixels;
    Task<byte[]>? decoding;

    // Whether the renderer waits for the pixels of this texture when it first draws it. Otherwise, a new screen would
    // appear without its pictures at first.
    bool isNew;

    public Texture(string name, int width, int height, TextureFormat format, byte[]? pixels = null)
    {
        Name = name;
        (Width, Height, Format) = (width, height, format);
        this.pixels = pixels ?? new byte[width * height * (format == TextureFormat.Color ? 4 : 1)];
    }

    /// <summary>Creates a texture that never changes. `decode` can restore its pixels, so they needn't be kept in
    /// memory.</summary>
    internal Texture(string name, int width, int height, byte[] pixels, Func<byte[]> decode)
        : this(name, width, height, TextureFormat.Color, pixels) => this.decode = decode;

    /// <summary>Creates a texture, and decodes its pixels on another thread.</summary>
    internal Texture(string name, int width, int height, Func<byte[]> decode) : this(name, width, height, [], decode)
        => (pixels, decoding, isNew) = (null, Task.Run(decode), true);

    public int Width { get; }
    public int Height { get; }
    public TextureFormat Format { get; }

    /// <summary>The pixels. Each access may decode the image again, so read this once and keep the array while you use
    /// it.</summary>
    public byte[] Pixels => pixels ?? decoding?.GetAwaiter().GetResult() ?? decode!();

    /// <summary>Whether `Pixels` can be read without decoding. If not, starts decoding on another thread.</summary>
    internal bool HasPixels()
    {
        if (pixels != null || decode == null || isNew)
            return true;
        decoding ??= Task.Run(decode);
        if (!decoding.IsCompleted)
            return false;
        (pixels, decoding) = (decoding.GetAwaiter().GetResult(), null);
        return true;
    }

    /// <summary>Increases with each change of the pixels.</summary>
    public int Version { get; private set; } = 1;

    /// <summary>The rows changed since the last upload: the first changed row, and the row after the last.</summary>
    internal (int From, int To) ChangedRows { get; private set; }

    /// <summary>The OpenGL copy of this texture.</summary>
    internal GpuTexture? Gpu;

    public void MarkChanged(int fromRow = 0, int toRow = int.MaxValue)
    {
        toRow = Math.Min(toRow, Height);
        var (from, to) = ChangedRows;
        ChangedRows = from == to ? (fromRow, toRow) : (Math.Min(from, fromRow), Math.Max(to, toRow));
        Version++;
    }

    internal void ForgetChanges() => ChangedRows = default;

    /// <summary>Frees the pixels if they can be decoded again. Call this when the renderer has its own copy or the
    /// texture isn't shown.</summary>
    internal void ForgetPixels()
    {
        if (decode != null)
            (pixels, decoding, isNew) = (null, null, false);
    }
}

/// <summary>A texture that cameras render into. Its pixels are only in graphics memory; read them with
/// `Renderer.Read`.</summary>
public sealed class RenderTexture(string name, int width, int height) : Texture(name, width, height, TextureFormat.Color, [])
{
    static readonly List<RenderTexture> spare = [];

    /// <summary>Takes a texture from a pool, for intermediate rendering steps. Return it with `GiveBack`. Its old
    /// contents aren't cleared.</summary>
    public static RenderTexture Temporary(int width, int height)
    {
        (width, height) = (Math.Max(1, width), Math.Max(1, height));
        for (var i = spare.Count - 1; i >= 0; i--)
            if (spare[i].Width == width && spare[i].Height == height)
            {
                var found = spare[i];
                spare.RemoveAt(i);
                return found;
            }
        return new("Temporary", width, height);
    }

    public static void GiveBack(RenderTexture picture)
    {
        // Ignore textures that are already in the pool. Otherwise, two callers would get the same one.
        if (!picture.Alive() || spare.Contains(picture))
            return;
        if (spare.Count == 16)   // The pool is full. Release the oldest texture, whose size may no longer be needed.
        {
            spare[0].Release();
            spare.RemoveAt(0);
        }
        spare.Add(picture);
    }

    /// <summary>Frees the pool's textures. Call this when the picture's size has changed, because nobody may need theirs
    /// again.</summary>
    internal static void ReleaseSpare()
    {
        spare.ForEach(picture => picture.Release());
        spare.Clear();
    }

    /// <summary>Frees the graphics memory immediately. If the texture is used again, it starts out
    /// transparent.</summary>
    public void Release()
    {
        Gpu?.Release();
        Gpu = null;
    }
}
