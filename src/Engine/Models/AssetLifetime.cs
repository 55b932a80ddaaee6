namespace Larkfield.Engine;

/// <summary>Ends what was made at run time. It is absent from then on, so nothing is drawn with it, and the graphics
/// card has its memory back at once rather than after the next collection.</summary>
public static class AssetLifetime
{
    public static void Destroy(this Mesh? mesh)
    {
        if (!mesh.Alive())
            return;
        mesh.MarkDestroyed();
        (mesh.Gpu as GpuResource)?.Release();
        mesh.Gpu = null;
    }

    public static void Destroy(this Texture? texture)
    {
        if (!texture.Alive())
            return;
        texture.MarkDestroyed();
        texture.Gpu?.Release();
        texture.Gpu = null;
    }

    public static void Destroy(this Material? material) => material.OrNull()?.MarkDestroyed();
}
