using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Merges many objects that never move, so that few draw calls are enough.</summary>
public static class StaticBatching
{
    /// <summary>Merges the meshes that share a layer and a material into one mesh below `root`, and disables their own
    /// renderers. Skips skinned meshes and those with several materials.</summary>
    public static void Combine(IEnumerable<SceneObject> objects, SceneObject root)
    {
        var batches = objects.SelectMany(o => o.GetComponents<MeshRenderer>())
            .Where(r => r.GetType() == typeof(MeshRenderer) && r.Enabled && r.Mesh.Alive() && r.Materials.Length == 1)
            .GroupBy(r => (r.Object.Layer, r.Material, r.CastsShadows, r.ReceivesShadows))
            .ToList();
        foreach (var batch in batches)
        {
            var joined = new SceneObject("Batch", root) { Layer = batch.Key.Layer }.AddComponent<MeshRenderer>();
            (_, joined.Material, joined.CastsShadows, joined.ReceivesShadows) = batch.Key;
            joined.Mesh = Join(batch, root.Transform.WorldToLocal);
            foreach (var renderer in batch)
                renderer.Enabled = false;
        }
    }

    static Mesh Join(IEnumerable<MeshRenderer> renderers, Matrix4x4 worldToRoot)
    {
        var vertices = new List<MeshVertex>();
        List<int> smooth = [], faceted = [];
        foreach (var renderer in renderers)
        {
            var mesh = renderer.Mesh!;
            foreach (var part in mesh.Parts)
                foreach (var index in mesh.Indices.Slice(part.Start, part.Count))
                    (part.IsFaceted ? faceted : smooth).Add(vertices.Count + index);
            var toRoot = renderer.Transform.LocalToWorld * worldToRoot;
            foreach (var vertex in mesh.Vertices)
                vertices.Add(vertex with
                {
                    Position = Vector3.Transform(vertex.Position, toRoot),
                    Normal = Turn(vertex.Normal, toRoot),
                    Outward = Turn(vertex.Outward, toRoot),
                });
        }
        var joined = new Mesh("Batch");
        joined.Set([.. vertices], [.. smooth, .. faceted], [new(0, smooth.Count), new(smooth.Count, faceted.Count, true)]);
        joined.RecalculateBounds();
        return joined;
    }

    static uint Turn(uint direction, in Matrix4x4 by) => direction == 0 ? 0
        : MeshVertex.PackDirection(Vector3.Normalize(Vector3.TransformNormal(MeshVertex.UnpackDirection(direction), by)));
}
