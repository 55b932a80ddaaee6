namespace Larkfield.Engine;

/// <summary>Destroys assets that were created at run time. Frees their graphics memory immediately instead of at the
/// next garbage collection.</summary>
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
