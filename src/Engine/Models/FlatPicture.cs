using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A flat, unlit image in the 3D world, visible from -z. It shows a sprite of the default atlas or a whole
/// texture. `SortingOrder` decides which image is in front, not the depth.</summary>
public sealed class FlatPicture : MeshRenderer
{
    readonly Material paint = new(Shader.Find("Picture")!);

    [field: Kept] public string spriteName { get; set => Change(ref field, value ?? ""); } = "";
    [field: Kept] public Texture? texture { get; set => Change(ref field, value); }

    /// <summary>The size of the image in metres.</summary>
    [field: Kept] public Vector2 size { get; set => Change(ref field, value); } = Vector2.One;

    private protected override Material? DefaultMaterial => paint;

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        if (IsActiveAndEnabled)
            Build();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CastsShadows = false;
        Build();
    }

    void Build()
    {
        var sprite = Atlas.Default.OrNull()?.Find(spriteName);
        var source = sprite != null ? Atlas.Default!.TextureOf(sprite) : texture.OrNull();
        paint.Texture = source;
        MakeMesh();
        var corners = Mesh!.RentQuads(1);
        var (low, high) = (Vector2.Zero, Vector2.One);
        if (sprite != null)
        {
            var page = new Vector2(source!.Width, source.Height);
            low = new Vector2(sprite.X, page.Y - sprite.Y - sprite.Height) / page;
            high = low + new Vector2(sprite.Width, sprite.Height) / page;
        }
        ReadOnlySpan<Vector2> unitCorners = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)];
        for (var i = 0; i < unitCorners.Length; i++)
            corners[i] = new()
            {
                Position = new((unitCorners[i] - new Vector2(0.5f)) * size, 0), UV = low + (high - low) * unitCorners[i],
                Color = ~0u,
            };
        Mesh.TakeQuads(source.Alive() ? 1 : 0, new(default, new(size, 0)));
    }
}
