using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Draws ground projectors: the scenery below a projector is drawn again with the projector's material,
/// limited to the affected pixels.</summary>
sealed partial class Scene3D
{
    Matrix4x4 cameraToClip;

    void CollectProjections(Camera camera, in Frustum seen)
    {
        var projectors = GroundProjector.All;
        var drawn = items.Count;
        cameraToClip = camera.WorldToClip;
        for (var i = 0; i < projectors.Count; i++)
        {
            var projector = projectors[i];
            if (projector.Material is not { } material || !camera.Sees(projector.Object.Layer)
                || !Matrix4x4.Invert(projector.WorldToPicture, out var toWorld))
                continue;
            var around = new Bounds(Vector3.Zero, new(2)).Transformed(toWorld);
            if (!seen.Touches(around))
                continue;
            var lit = new Frustum(projector.WorldToPicture);
            for (var d = 0; d < drawn; d++)
                if (items[d] is { IsOutline: false, Renderer: { ReceivesShadows: true } r and not SkinnedMeshRenderer } item
                    && item.Material.Shader.Blend == BlendMode.Solid
                    && (projector.layers & 1 << r.Object.Layer) != 0 && lit.Touches(r.WorldBounds) && !r.IsCarried)
                    items.Add(new(r, item.Mesh, item.Part with { IsFaceted = false }, material, Projector: projector));
        }
    }

    unsafe void BeginProjection(ModelProgram program, GroundProjector projector)
    {
        var picture = projector.WorldToPicture;
        gl.UniformMatrix4(program.WorldToPicture, 1, false, (float*)&picture);
        var area = PixelsOf(picture).Within(renderer.Area);
        gl.Scissor(area.X, area.Y, (uint)Math.Max(0, area.Width), (uint)Math.Max(0, area.Height));
        gl.Enable(EnableCap.PolygonOffsetFill);
        // shift the depth slightly towards the camera, so that this is drawn over the scenery
        gl.PolygonOffset(-1, -2);
    }

    void EndProjection()
    {
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.Scissor(renderer.Area.X, renderer.Area.Y, (uint)renderer.Area.Width, (uint)renderer.Area.Height);
    }

    // Returns the pixels that the projector's box covers, or all pixels if the camera is inside the box.
    PixelArea PixelsOf(in Matrix4x4 worldToPicture)
    {
        Matrix4x4.Invert(worldToPicture, out var toWorld);
        var toClip = toWorld * cameraToClip;
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        for (var i = 0; i < 8; i++)
        {
            var corner = Vector4.Transform(new Vector4((i & 1) * 2 - 1, (i >> 1 & 1) * 2 - 1, (i >> 2) * 2 - 1, 1), toClip);
            if (corner.W <= 0.01f)
                return renderer.Area;
            var at = new Vector2(corner.X, corner.Y) / corner.W;
            (min, max) = (Vector2.Min(min, at), Vector2.Max(max, at));
        }
        Span<int> view = stackalloc int[4];
        gl.GetInteger(GLEnum.Viewport, view);
        var size = new Vector2(view[2], view[3]);
        var (from, to) = ((min * 0.5f + new Vector2(0.5f)) * size, (max * 0.5f + new Vector2(0.5f)) * size);
        return PixelArea.Around(new(view[0] + from.X - 1, view[1] + from.Y - 1, to.X - from.X + 2, to.Y - from.Y + 2));
    }
}
