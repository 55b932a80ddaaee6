using System.Numerics;

namespace Larkfield;

/// <summary>Draws a sprite of an atlas in the 3D world, such as a guild's emblem above a head. The `MeshRenderer` on
/// the same object provides the material. Quads with the same sprite share one mesh.</summary>
public abstract class AtlasQuad : Component
{
    static readonly Vector3[] s_vertices = [new(-1, -1, 0), new(-1, 1, 0), new(1, -1, 0), new(1, 1, 0)];
    static readonly int[] s_indicies = [0, 1, 2, 1, 3, 2];
    static readonly Dictionary<(int X, int Y, int Width, int Height, int AtlasWidth, int AtlasHeight), Mesh> s_meshCache = [];

    public Atlas? atlas;
    public string spriteName = "";

    /// <summary>Whether to draw the sprite as soon as this component starts. Otherwise, it appears when `ReDraw` is
    /// called.</summary>
    public bool ExcuteOnEnable = true;

    /// <summary>Set this to draw the sprite once more in the next frame. Only used while editing layouts.</summary>
    public bool test;

    protected override void OnStarted()
    {
        if (ExcuteOnEnable)
            ReDraw();
    }

    protected override void OnUpdate()
    {
        if (test)
            ReDraw();
    }

    /// <summary>Redraws after a change of `spriteName`. If the atlas has no such sprite, the old one stays.</summary>
    public void ReDraw()
    {
        test = false;
        if (Object.GetComponent<MeshRenderer>() is not { } renderer || !atlas.Alive()
            || atlas.Find(spriteName) is not { } picture)
            return;
        OnSize(picture.Width, picture.Height);
        var page = atlas.TextureOf(picture);
        var key = (picture.X, picture.Y, picture.Width, picture.Height, page.Width, page.Height);
        if (!s_meshCache.TryGetValue(key, out var mesh))
            s_meshCache[key] = mesh = Make(picture, page);
        renderer.Mesh = mesh;
        if (atlas.Pages.Count > 1 && renderer.Material is { } material)
            material.Texture = page;
    }

    private protected virtual void OnSize(int width, int height) { }

    static Mesh Make(AtlasSprite picture, Texture texture)
    {
        var size = new Vector2(texture.Width, texture.Height);
        // The atlas counts y from the top, texture coordinates from the bottom.
        var min = new Vector2(picture.X, texture.Height - picture.Y - picture.Height) / size;
        var max = new Vector2(picture.X + picture.Width, texture.Height - picture.Y) / size;
        var mesh = new Mesh(picture.Name);
        mesh.SetVertices(s_vertices);
        mesh.SetTriangles(s_indicies);
        mesh.SetUVs([min, new(min.X, max.Y), new(max.X, min.Y), max]);
        return mesh;
    }
}

public class AtlasRenderer : AtlasQuad;

/// <summary>Draws a sprite of an atlas in the 3D world. `scale` says how large each of its pixels is there.</summary>
[UnusedHere]
public class AtlasRendererEx : AtlasQuad
{
    /// <summary>The size of one pixel of the sprite in the 3D world, in metres. With 0, the object keeps its
    /// scale.</summary>
    public Vector2 scale;

    private protected override void OnSize(int width, int height)
    {
        if (scale is { X: not 0, Y: not 0 })
            Transform.LocalScale = new(width * scale.X, height * scale.Y, Transform.LocalScale.Z);
    }
}
