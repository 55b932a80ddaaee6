using System.Numerics;

namespace Larkfield;

/// <summary>Packs the textures of all child meshes into one atlas, so that they share one material.</summary>
[UnusedHere]
public class TexturePacker : Component
{
    public string shaderType = "Diffuse";
    public int textureSize = 1024;
    [State] public Texture? packedTexture;

    protected override void OnStarted()
    {
        var watch = System.Diagnostics.Stopwatch.StartNew();
        var renderers = Object.GetComponentsBelow<MeshRenderer>().FindAll(renderer => renderer.Mesh.Alive());
        packedTexture = new(Name, textureSize, textureSize, TextureFormat.Color);
        var places = packedTexture.Pack(renderers.ConvertAll(renderer => renderer.Material.OrNull()?.Texture));
        var shared = Shader.Find(shaderType) is { } shader ? new Material(shader) : new Material();
        shared.Texture = packedTexture;
        foreach (var (renderer, place) in renderers.Zip(places))
        {
            renderer.Material = shared;
            renderer.Mesh = Remapped(renderer.Mesh!, place);
        }
        Log.Info($"TexturePacker elapsed: {watch.Elapsed.TotalSeconds}");
    }

    // Returns a copy of the mesh whose texture coordinates refer to `place` in the shared texture. The mesh itself must
    // not change, because other objects use it too.
    static Mesh Remapped(Mesh mesh, Vector4 place)
    {
        var copy = Mesh.Combine(mesh.Name, [mesh]);
        var (corner, size) = (new Vector2(place.X, place.Y), new Vector2(place.Z, place.W));
        copy.SetUVs([.. mesh.Vertices.ToArray().Select(vertex => corner + vertex.UV * size)]);
        return copy;
    }
}
