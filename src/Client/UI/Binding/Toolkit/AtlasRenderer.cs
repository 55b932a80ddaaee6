using System.Numerics;

namespace Larkfield;

/// <summary>Shows a picture of an atlas in the world: a guild's sign over a head. The material comes with the
/// MeshRenderer beside it. All that show the same part of an atlas share one mesh.</summary>
public abstract class AtlasQuad : Component
{
    static readonly Vector3[] s_vertices = [new(-1, -1, 0), new(-1, 1, 0), new(1, -1, 0), new(1, 1, 0)];
    static readonly int[] s_indicies = [0, 1, 2, 1, 3, 2];
    static readonly Dictionary<(int X, int Y, int Width, int Height, int AtlasWidth, int AtlasHeight), Mesh> s_meshCache = [];

    public Atlas? atlas;
    public string spriteName = "";

    /// <summary>Whether it draws itself at the start.</summary>
    public bool ExcuteOnEnable = true;

    /// <summary>Set it to draw again in the next frame, while editing a layout.</summary>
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

    /// <summary>Draws again after a change of `spriteName`. If there is no such picture, the old one stays.</summary>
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
        // Pictures are counted from the top.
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

/// <summary>Shows a picture of an atlas in the world, scaled to the picture's size in pixels.</summary>
public class AtlasRendererEx : AtlasQuad
{
    /// <summary>World units for each pixel, across and up; with 0 the object keeps its own scale.</summary>
    public Vector2 scale;

    private protected override void OnSize(int width, int height)
    {
        if (scale is { X: not 0, Y: not 0 })
            Transform.LocalScale = new(width * scale.X, height * scale.Y, Transform.LocalScale.Z);
    }
}
