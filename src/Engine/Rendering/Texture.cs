namespace Larkfield.Engine;

public enum TextureFormat
{
    /// <summary>Four bytes a pixel, premultiplied by alpha.</summary>
    Color,
    /// <summary>One byte a pixel: coverage, as glyphs have it.</summary>
    Alpha,
}

/// <summary>A picture. The renderer uploads what has changed when it draws it. The first row is the top one; UVs run
/// from the bottom left.</summary>
public class Texture : EngineObject
{
    readonly Func<byte[]>? decode;
    byte[]? pixels;
    Task<byte[]>? decoding;

    // Whether its pixels were never there yet. The frame that needs them waits, or a new screen would appear without its
    // pictures.
    bool isNew;

    public Texture(string name, int width, int height, TextureFormat format, byte[]? pixels = null)
    {
        Name = name;
        (Width, Height, Format) = (width, height, format);
        this.pixels = pixels ?? new byte[width * height * (format == TextureFormat.Color ? 4 : 1)];
    }

    /// <summary>A picture that never changes and can be decoded again, so it needn't keep its pixels.</summary>
    internal Texture(string name, int width, int height, byte[] pixels, Func<byte[]> decode)
        : this(name, width, height, TextureFormat.Color, pixels) => this.decode = decode;

    /// <summary>A picture like that, which another thread begins to decode now.</summary>
    internal Texture(string name, int width, int height, Func<byte[]> decode) : this(name, width, height, [], decode)
        => (pixels, decoding, isNew) = (null, Task.Run(decode), true);

    public int Width { get; }
    public int Height { get; }
    public TextureFormat Format { get; }

    /// <summary>Read this once and keep the array while you work with it: the picture may have to be decoded again each
    /// time.</summary>
    public byte[] Pixels => pixels ?? decoding?.GetAwaiter().GetResult() ?? decode!();

    /// <summary>Whether `Pixels` can be read without decoding them. If not, another thread starts to decode
    /// them.</summary>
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

    /// <summary>The rows that have changed since the last upload: the first one, and the one after the last.</summary>
    internal (int From, int To) ChangedRows { get; private set; }

    /// <summary>The renderer's copy of it.</summary>
    internal GpuTexture? Gpu;

    public void MarkChanged(int fromRow = 0, int toRow = int.MaxValue)
    {
        toRow = Math.Min(toRow, Height);
        var (from, to) = ChangedRows;
        ChangedRows = from == to ? (fromRow, toRow) : (Math.Min(from, fromRow), Math.Max(to, toRow));
        Version++;
    }

    internal void ForgetChanges() => ChangedRows = default;

    /// <summary>Frees the pixels if they can be decoded again: the renderer has its own copy, or nobody shows
    /// them.</summary>
    internal void ForgetPixels()
    {
        if (decode != null)
            (pixels, decoding, isNew) = (null, null, false);
    }
}

/// <summary>A picture that cameras draw into. Only the renderer has its pixels: `Renderer.Read` returns them.</summary>
public sealed class RenderTexture(string name, int width, int height) : Texture(name, width, height, TextureFormat.Color, [])
{
    static readonly List<RenderTexture> spare = [];

    /// <summary>Takes a texture from a pool, for intermediate steps. Return it with `GiveBack`. It may still show what
    /// was drawn into it before.</summary>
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
        if (!picture.Alive() || spare.Contains(picture))   // else two callers would get the same one
            return;
        if (spare.Count == 16)   // its size may no longer be in use
        {
            spare[0].Release();
            spare.RemoveAt(0);
        }
        spare.Add(picture);
    }

    /// <summary>Frees its graphics memory at once. When it is used again, it begins transparent.</summary>
    public void Release()
    {
        Gpu?.Release();
        Gpu = null;
    }
}
