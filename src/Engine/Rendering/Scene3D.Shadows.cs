using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Who throws shadows, and when their picture has to be drawn.</summary>
sealed partial class Scene3D
{
    // Cameras with shadows that are used in turns without drawing all of them anew.
    const int MostSunMaps = 2;

    // A thing counts as still when it hasn't moved for so many frames.
    const int StillAfter = 30;

    static readonly Shader caster = Shader.Find("Shadow")!;

    readonly List<Item> stillCasters = [], movingCasters = [];
    readonly List<SunMap> sunMaps = [];
    SunMap sunMap = null!;
    Matrix4x4 worldToShadow;
    bool hasShadows;
    Frustum shadowed;

    void PrepareShadows() => sunMaps.Add(sunMap = new(gl));

    void DrawShadows(Camera camera)
    {
        var sun = DirectionalLight.Current;
        hasShadows = sun.Alive() && sun.ShadowReach > 0 && !camera.Orthographic;
        if (!hasShadows)
            return;
        sunMap = MapOf(camera);
        var isKept = sunMap.Follow(camera.Transform.Position, sun!);
        var worldToClip = sunMap.WorldToClip;
        worldToShadow = worldToClip * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);
        shadowed = new(worldToClip);
        var signature = CollectCasters(camera, sun!.Transform.Forward * (SunMap.Above + sun.ShadowReach));
        UploadBones();
        var target = (uint)gl.GetInteger(GLEnum.DrawFramebufferBinding);
        Span<int> view = stackalloc int[4];
        gl.GetInteger(GLEnum.Viewport, view);
        BeginCasters();
        if (!isKept || sunMap.Signature != signature)
        {
            sunMap.Signature = signature;
            sunMap.BeginStill();
            foreach (var item in stillCasters)
                DrawCaster(item, worldToClip);
        }
        sunMap.BeginMoving();
        foreach (var item in movingCasters)
        {
            sunMap.Touch(item.Renderer.WorldBounds);
            DrawCaster(item, worldToClip);
        }
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(view[0], view[1], (uint)view[2], (uint)view[3]);
        gl.Scissor(renderer.Area.X, renderer.Area.Y, (uint)renderer.Area.Width, (uint)renderer.Area.Height);
    }

    void BeginCasters()
    {
        gl.Viewport(0, 0, SunMap.Size, SunMap.Size);
        gl.Enable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Less);
        gl.Disable(EnableCap.Blend);
        gl.Enable(EnableCap.CullFace);
        gl.CullFace(TriangleFace.Back);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(2, 4);
    }

    // The camera's own one, a new one or the one that was used longest ago.
    SunMap MapOf(Camera camera)
    {
        SunMap? oldest = null;
        foreach (var map in sunMaps)
        {
            if (ReferenceEquals(map.User, camera))
            {
                map.LastUse = Clock.Frame;
                return map;
            }
            if (!map.User.Alive())
                map.LastUse = -1;
            if (oldest == null || map.LastUse < oldest.LastUse)
                oldest = map;
        }
        if (oldest == null || oldest.LastUse >= 0 && sunMaps.Count < MostSunMaps)
            sunMaps.Add(oldest = new(gl));
        (oldest.User, oldest.Signature, oldest.LastUse) = (camera, 0, Clock.Frame);
        return oldest;
    }

    // Returns a number that stands for the still ones and their places.
    int CollectCasters(Camera camera, Vector3 fall)
    {
        stillCasters.Clear();
        movingCasters.Clear();
        var signature = 1;
        var seen = new Frustum(camera.WorldToClip);
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
        {
            var r = all[i];
            if (!r.CastsShadows || !camera.Sees(r.Object.Layer) || r is not MeshRenderer { Mesh: { } mesh }
                || !shadowed.Touches(r.WorldBounds))
                continue;
            var isStill = r.HasBeenStill(StillAfter);
            if (r.group is { IsDestroyed: false } group
                && (r.levels & 1 << (isStill ? group.StillShadowLevel : group.ShadowLevelFor(camera))) == 0)
                continue;
            if (!isStill && !seen.Touches(r.WorldBounds, fall) || camera.IsTooFar(r))
                continue;   // nobody sees its shadow
            if (isStill)
                signature += HashCode.Combine(r.Id, r.PlaceRevision);   // a sum: their order says nothing
            if (r is SkinnedMeshRenderer skinned && mesh.IsSkinned)
                RowsOf(skinned);
            for (var part = 0; part < mesh.Parts.Count; part++)
                if (r.MaterialOf(part) is { IsDestroyed: false } material
                    && (material.Shader.Blend == BlendMode.Solid || r.keepsShadow))
                    (isStill ? stillCasters : movingCasters).Add(new(r, mesh, mesh.Parts[part], material));
        }
        return signature;
    }

    unsafe void DrawCaster(in Item item, Matrix4x4 worldToClip)
    {
        var isSkinned = item.Renderer is SkinnedMeshRenderer && item.Mesh.IsSkinned;
        if (ModelShader.Find(renderer, caster, new(isSkinned ? ShaderNeeds.Skinned : ShaderNeeds.None, 0)) is not { } program)
            return;
        program.Use();
        gl.UniformMatrix4(program.SunToClip, 1, false, (float*)&worldToClip);
        GpuMesh.Bind(renderer, item.Mesh);
        SetPlace(program, item.Renderer, isSkinned);
        gl.DrawElements(PrimitiveType.Triangles, (uint)item.Part.Count, DrawElementsType.UnsignedInt,
            (void*)(item.Part.Start * 4));
    }
}
