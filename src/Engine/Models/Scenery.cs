using System.Numerics;

namespace Larkfield.Engine;

/// Rays against what is seen: every mesh that stands in the world and throws shadows. Figures, grass, lights and particles
/// are in nobody's way. Needs no colliders and allocates nothing but when it meets a mesh for the first time.
public static class Scenery
{
    /// The nearest surface, from either side. Things narrower than `leastWidth` metres, such as posts, don't count.
    public static bool Raycast(in Ray ray, out Vector3 point, float reach = 1000, float leastWidth = 0, int layers = -1)
    {
        var distance = reach;
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
        {
            var r = all[i];
            if (!r.CastsShadows || (layers & 1 << r.Object.Layer) == 0 || r.StandsInWorld || r is SkinnedMeshRenderer or not MeshRenderer { Mesh: { IndexCount: > 0 } })
                continue;
            var box = r.WorldBounds;
            if (Math.Max(box.Max.X - box.Min.X, box.Max.Z - box.Min.Z) < leastWidth || !Bounds.IsHit(box.Min, box.Max, ray.Origin, ray.Direction, distance))
                continue;
            ref readonly var toLocal = ref r.Transform.WorldToLocal;
            distance = TreeOf(((MeshRenderer)r).Mesh!).FirstHit(Vector3.Transform(ray.Origin, toLocal), Vector3.TransformNormal(ray.Direction, toLocal), distance);
        }
        point = ray.At(distance);
        return distance < reach;
    }

    static MeshTree TreeOf(Mesh mesh) => mesh.Tree is { } tree && tree.Version == mesh.Version ? tree : mesh.Tree = new(mesh);
}
