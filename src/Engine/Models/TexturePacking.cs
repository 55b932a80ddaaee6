using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Packs many textures into one, so that their models can share a material.</summary>
public static class TexturePacking
{
    /// <summary>Draws the pictures into the atlas, and halves their size until they fit. Returns the rectangle of each
    /// picture in UV coordinates: x, y, width, height. Null pictures get an empty one.</summary>
    public static Vector4[] Pack(this Texture atlas, IReadOnlyList<Texture?> pictures)
    {
        var distinct = pictures.Where(p => p.Alive()).Select(p => p!).Distinct().OrderByDescending(p => p.Height).ToList();
        if (distinct.Append(atlas).FirstOrDefault(p => p.Format != TextureFormat.Color || p is RenderTexture) is { } odd)
            throw new ArgumentException($"{odd.Name} holds no colours that could be packed");
        if (distinct.Count > atlas.Width * atlas.Height)
            throw new ArgumentException($"{atlas.Name} has fewer pixels than there are pictures");
        var areas = new Dictionary<Texture, PixelArea>();
        for (var step = 1; !TryPlace(atlas, distinct, step, areas);)
            step *= 2;
        foreach (var (picture, area) in areas)
            Draw(picture, atlas, area);
        atlas.MarkChanged();
        var size = new Vector4(atlas.Width, atlas.Height, atlas.Width, atlas.Height);
        return [.. pictures.Select(
            p => p.Alive() && areas[p] is var a ? new Vector4(a.X, a.Y, a.Width, a.Height) / size : default)];
    }

    // Places the pictures in rows, highest first. Returns false if they don't fit.
    static bool TryPlace(Texture atlas, List<Texture> pictures, int step, Dictionary<Texture, PixelArea> areas)
    {
        int x = 0, shelf = 0, top = 0;
        foreach (var picture in pictures)
        {
            var (width, height) = (Math.Max(1, picture.Width / step), Math.Max(1, picture.Height / step));
            if (x + width > atlas.Width)
                (x, shelf) = (0, top);
            top = Math.Max(top, shelf + height);
            if (width > atlas.Width || top > atlas.Height)
                return false;
            areas[picture] = new(x, shelf, width, height);
            x += width;
        }
        return true;
    }

    static void Draw(Texture picture, Texture atlas, PixelArea area)
    {
        // `area.Y` counts from the bottom, but the rows are stored from the top.
        var firstRow = atlas.Height - area.Y - area.Height;
        var (from, to) = (picture.Pixels, atlas.Pixels);
        for (var y = 0; y < area.Height; y++)
            for (var x = 0; x < area.Width; x++)
                from.AsSpan((y * picture.Height / area.Height * picture.Width + x * picture.Width / area.Width) * 4, 4)
                    .CopyTo(to.AsSpan(((firstRow + y) * atlas.Width + area.X + x) * 4));
    }
}
