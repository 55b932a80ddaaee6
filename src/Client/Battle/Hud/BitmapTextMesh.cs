using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>A texture with one row of glyphs of equal width. `chars` lists them from left to right.</summary>
public class BitmapTextAtlas : Component
{
    public Material? textMaterial;
    public string chars = "0123456789";
}

/// <summary>Draws a short text, such as a damage number, as quads cut from a strip of characters. A draw allocates
/// nothing.</summary>
public class BitmapTextMesh : Component
{
    static readonly int tintColor = ShaderProperty.Id("_TintColor");

    // Scratch lists shared by all instances; for the main thread only.
    static readonly List<Vector3> vertices = new(100);
    static readonly List<Vector2> uv = new(100);
    static readonly List<int> ind = new(100);

    /// <summary>The size of one drawn letter or digit, and the gap between two.</summary>
    public float width = 1, height = 1, spacing = 0.1f;

    /// <summary>Characters that are drawn to the left of `text`.</summary>
    public string prefix = "000";
    public Material? textMaterial;
    public BitmapTextAtlas? atlas;
    public Vector4 textColor = Vector4.One;

    [Kept] string _text = "";
    Mesh? mesh;

    public string text
    {
        get => _text;
        set
        {
            _text = value ?? "";
            if (Object is { IsAsset: false })
                DrawText();
        }
    }

    protected override void OnEnabled()
    {
        if (!mesh.Alive())
            DrawText();
    }

    protected override void OnDestroyed() => mesh.Destroy();

    public void DrawText()
    {
        if (!atlas.Alive())
            return;
        vertices.Clear();
        uv.Clear();
        ind.Clear();
        var count = prefix.Length + _text.Length;
        var pen = -(count * width + spacing * (count - 1)) / 2;
        AddQuads(prefix, atlas.chars, ref pen);
        AddQuads(_text, atlas.chars, ref pen);

        mesh = mesh.OrNull() ?? new(nameof(BitmapTextMesh));
        mesh.Clear();
        mesh.SetVertices(CollectionsMarshal.AsSpan(vertices));
        mesh.SetUVs(CollectionsMarshal.AsSpan(uv));
        mesh.SetTriangles(CollectionsMarshal.AsSpan(ind));
        Show(Object.GetOrAddComponent<MeshRenderer>());
    }

    // Appends one quad per character to the mesh, starting at `pen` and going right. `strip` lists the characters in
    // the texture; all others are skipped.
    void AddQuads(string letters, string strip, ref float pen)
    {
        var (top, cell) = (height / 2, 1f / strip.Length);
        foreach (var letter in letters)
        {
            if (strip.IndexOf(letter) is not (var index and >= 0))
                continue;
            var (first, left, right) = (vertices.Count, index * cell, index * cell + cell);
            // As spans, because `AddRange` would put a list of values on the heap.
            ReadOnlySpan<Vector3> corners =
                [new(pen, -top, 0), new(pen + width, -top, 0), new(pen + width, top, 0), new(pen, top, 0)];
            ReadOnlySpan<Vector2> cutout = [new(left, 0), new(right, 0), new(right, 1), new(left, 1)];
            ReadOnlySpan<int> triangles = [first, first + 1, first + 2, first, first + 2, first + 3];
            vertices.AddRange(corners);
            uv.AddRange(cutout);
            ind.AddRange(triangles);
            pen += width + spacing;
        }
    }

    void Show(MeshRenderer renderer)
    {
        renderer.Mesh = mesh;
        renderer.Material = textMaterial;
        var block = OPool.s_materialsPropertyBlocks.Get();
        block.SetColor(tintColor, textColor);
        renderer.SetProperties(block);
        block.Clear();
        OPool.s_materialsPropertyBlocks.Free(block);
    }
}
