using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Tests rays against the visible scenery: all meshes that cast shadows, except for characters and what they
/// carry. Needs no colliders, and only allocates memory when a mesh is tested for the first time.</summary>
public static class Scenery
{
    /// <summary>The tag of scenery that fades out when it stands between the camera and the hero.</summary>
    public const string FadeTag = "Hide";

    /// <summary>The tag of things that stand by themselves, such as trees and bridges. They never count as walls, however
    /// wide they are.</summary>
    public const string ThingTag = "Thing";

    /// <summary>Adds the scenery within `radius` metres of a point to `found`.</summary>
    public static void FindNear(Vector3 center, float radius, List<ModelRenderer> found)
    {
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
            if (all[i].CastsShadows && all[i].WorldBounds.DistanceTo(center) <= radius && AsScenery(all[i]) != null)
                found.Add(all[i]);
    }

    /// <summary>Finds the nearest surface, which may be hit from either side. Objects narrower than `leastWidth`
    /// metres, such as posts, are ignored.</summary>
    public static bool Raycast(in Ray ray, out Vector3 point, float reach = 1000, float leastWidth = 0,
        IReadOnlyList<ModelRenderer>? near = null)
    {
        var distance = reach;
        var all = near ?? ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
            if (IsBoxHit(all[i], ray.Origin, ray.Direction, distance) && AsScenery(all[i]) is { } r && WidthOf(r) >= leastWidth)
                distance = FirstHit(r, ray.Origin, ray.Direction, distance);
        point = ray.At(distance);
        return distance < reach;
    }

    /// <summary>Adds the objects between two points that are narrower than `mostWidth` metres to `found`, without
    /// duplicates.</summary>
    public static void FindBetween(Vector3 from, Vector3 to, float mostWidth, List<MeshRenderer> found,
        IReadOnlyList<ModelRenderer>? near = null)
    {
        var all = near ?? ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
            if (IsBoxHit(all[i], from, to - from, 1) && AsScenery(all[i]) is { } r && WidthOf(r) < mostWidth
                && FirstHit(r, from, to - from, 1) < 1 && !found.Contains(r))
                found.Add(r);
    }

    // A cheap first test, because a ray misses nearly everything in a level.
    static bool IsBoxHit(ModelRenderer thing, Vector3 from, Vector3 direction, float reach)
    {
        if (!thing.CastsShadows)
            return false;
        var box = thing.WorldBounds;
        return Bounds.IsHit(box.Min, box.Max, from, direction, reach);
    }

    static MeshRenderer? AsScenery(ModelRenderer thing)
        => thing is MeshRenderer { StandsInWorld: false, IsCarried: false, Mesh: { IndexCount: > 0, ForgetsAfterUpload: false } } r
            and not SkinnedMeshRenderer ? r : null;

    static float WidthOf(MeshRenderer r)
        => r.Object.Tag is FadeTag or ThingTag ? 0 : Math.Max(r.WorldBounds.Size.X, r.WorldBounds.Size.Z);

    static float FirstHit(MeshRenderer r, Vector3 from, Vector3 direction, float reach)
    {
        ref readonly var toLocal = ref r.Transform.WorldToLocal;
        return TreeOf(r.Mesh!).FirstHit(Vector3.Transform(from, toLocal), Vector3.TransformNormal(direction, toLocal), reach);
    }

    static MeshTree TreeOf(Mesh mesh) => mesh.Tree is { } tree && tree.Version == mesh.Version ? tree : mesh.Tree = new(mesh);
}
