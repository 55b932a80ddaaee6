using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Decides which models cast shadows, and when the sun's shadow map must be redrawn.</summary>
sealed partial class Scene3D
{
    // The number of cameras that can each have their own shadow map of the sun. If there are more, they take each
    // other's map and must redraw it completely.
    const int MostSunMaps = 2;

    // The number of frames without movement after which a model counts as static.
    const int StillAfter = 30;

    static readonly Shader caster = Shader.Find("Shadow")!;

    // The number of frames over which a new shadow map of static models is drawn. Drawing it in a single frame would
    // delay that frame by several milliseconds.
    const int FramesForStill = 4;

    readonly List<Item> stillCasters = [], movingCasters = [];

    // The unfinished shadow map of the static models, and how many models have been drawn into it.
    SunMap? drawnMap;
    int drawnCasters;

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
        sunMap = MapOf(camera, out var isInMotion);
        BeginCasters();
        DrawStillCasters(camera, sun!, isInMotion);
        UploadBones();
        var worldToClip = sunMap.WorldToClip;
        sunMap.BeginMoving();
        foreach (var item in movingCasters)
        {
            sunMap.LimitTo(item.Renderer.WorldBounds);
            DrawCaster(item, worldToClip);
        }
        gl.Disable(EnableCap.PolygonOffsetFill);
    }

    // Updates the shadow map of the models that don't move, and collects all other models in `movingCasters`.
    void DrawStillCasters(Camera camera, DirectionalLight sun, bool isInMotion)
    {
        var eye = camera.Transform.Position;
        if (!sunMap.Covers(eye, sun))
            DrawStill(camera, sun, atOnce: true);
        else if (drawnMap == sunMap)
            DrawMoreStill(isInMotion ? FramesForStill : 1);
        var isUpToDate = CollectMoving(camera, sun);
        if (drawnMap == sunMap || isUpToDate && !sunMap.WantsNext(eye, sun))
            return;
        var atOnce = !isInMotion || drawnMap != null;
        DrawStill(camera, sun, atOnce);
        if (atOnce)
            CollectMoving(camera, sun);
    }

    void DrawStill(Camera camera, DirectionalLight sun, bool atOnce)
    {
        sunMap.BeginNext(camera.Transform.Position, sun);
        CollectStill(camera);
        (drawnMap, drawnCasters) = (sunMap, 0);
        DrawMoreStill(atOnce ? 1 : FramesForStill);
    }

    // Draws the next part of the static models' shadows. After `frames` calls, all are drawn.
    void DrawMoreStill(int frames)
    {
        sunMap.BindNext();
        var end = Math.Min(stillCasters.Count, drawnCasters + stillCasters.Count / frames + 1);
        for (; drawnCasters < end; drawnCasters++)
            if (stillCasters[drawnCasters] is { Renderer.IsActiveAndEnabled: true, Mesh.IsDestroyed: false } item)
                DrawCaster(item, sunMap.NextWorldToClip);
        if (drawnCasters < stillCasters.Count)
            return;
        sunMap.UseNext();
        drawnMap = null;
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
        gl.PolygonOffset(2, 0);
    }

    // Returns the camera's shadow map. If it has none, a new one is created or the least recently used one is taken.
    // `isInMotion` is true if the camera also drew the previous frame, and so shows a moving picture.
    SunMap MapOf(Camera camera, out bool isInMotion)
    {
        SunMap? oldest = null;
        foreach (var map in sunMaps)
        {
            if (ReferenceEquals(map.User, camera))
            {
                isInMotion = Clock.Frame - map.LastUse == 1;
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
        (oldest.User, oldest.LastUse, isInMotion) = (camera, Clock.Frame, false);
        return oldest;
    }

    void CollectStill(Camera camera)
    {
        stillCasters.Clear();
        var lit = new Frustum(sunMap.NextWorldToClip);
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
            if (all[i] is MeshRenderer { Mesh: { } mesh } r && CastsShadow(r, camera, lit, out var isStill) && isStill)
            {
                sunMap.AddToNext(KeyOf(r));
                AddCaster(r, mesh, stillCasters);
            }
    }

    // Collects the models whose shadows must be drawn in each frame. Returns false if the shadow map of the static
    // models is out of date.
    bool CollectMoving(Camera camera, DirectionalLight sun)
    {
        worldToShadow = sunMap.WorldToClip * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);
        shadowed = new(sunMap.WorldToClip);
        movingCasters.Clear();
        var fall = sun.Transform.Forward * (SunMap.Above + sun.ShadowReach);
        var seen = new Frustum(camera.WorldToClip);
        var (drawn, missing) = (0, 0);
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
        {
            if (all[i] is not MeshRenderer { Mesh: { } mesh } r || !CastsShadow(r, camera, shadowed, out var isStill))
                continue;
            if (isStill && sunMap.HasStill(KeyOf(r)))
            {
                drawn++;
                continue;
            }
            if (isStill)
                missing++;
            else if (!seen.Touches(r.WorldBounds, fall))
                continue;   // skip this model, because its shadow isn't visible
            if (r is SkinnedMeshRenderer skinned && mesh.IsSkinned)
                RowsOf(skinned);
            AddCaster(r, mesh, movingCasters);
        }
        return missing == 0 && drawn == sunMap.StillCount;
    }

    static bool CastsShadow(MeshRenderer r, Camera camera, in Frustum lit, out bool isStill)
    {
        isStill = false;
        if (!r.CastsShadows || !camera.Sees(r.Object.Layer) || !lit.Touches(r.WorldBounds))
            return false;
        isStill = r.HasBeenStill(StillAfter);
        return (r.group is not { IsDestroyed: false } group
            || (r.levels & 1 << (isStill ? group.StillShadowLevel : group.ShadowLevelFor(camera))) != 0)
            && !camera.IsTooFar(r);
    }

    // A hash that changes when the model moves.
    static int KeyOf(MeshRenderer r) => HashCode.Combine(r.Id, r.BoundsRevision);

    static void AddCaster(MeshRenderer r, Mesh mesh, List<Item> casters)
    {
        for (var part = 0; part < mesh.Parts.Count; part++)
            if (r.MaterialOf(part) is { IsDestroyed: false } material
                && (material.Shader.Blend == BlendMode.Solid || r.keepsShadow))
                casters.Add(new(r, mesh, mesh.Parts[part], material));
    }

    unsafe void DrawCaster(in Item item, Matrix4x4 worldToClip)
    {
        var isSkinned = item.Renderer is SkinnedMeshRenderer && item.Mesh.IsSkinned;
        if (ModelShader.Find(renderer, caster, new(isSkinned ? ShaderNeeds.Skinned : ShaderNeeds.None, 0)) is not { } program)
            return;
        program.Use();
        gl.UniformMatrix4(program.SunToClip, 1, false, (float*)&worldToClip);
        GpuMesh.Bind(renderer, item.Mesh);
        SetTransform(program, item.Renderer, isSkinned);
        gl.DrawElements(PrimitiveType.Triangles, (uint)item.Part.Count, DrawElementsType.UnsignedInt,
            (void*)(item.Part.Start * 4));
    }
}
