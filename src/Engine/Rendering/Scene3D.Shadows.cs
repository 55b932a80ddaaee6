using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// The sun's view of the surroundings: how far its light gets.
sealed partial class Scene3D
{
    const int ShadowSize = 1024;

    /// How far up towards the sun things still throw shadows into view.
    const float Above = 40;

    static readonly Shader caster = Shader.Find("Shadow")!;

    readonly List<Item> casters = [];
    uint shadowMap, shadowTarget;
    Matrix4x4 worldToShadow;
    bool hasShadows;
    Frustum shadowed;
    float shadowPixel;

    unsafe void PrepareShadows()
    {
        shadowMap = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, shadowMap);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.DepthComponent32f, ShadowSize, ShadowSize, 0, PixelFormat.DepthComponent, PixelType.Float, null);
        Set(TextureParameterName.TextureMinFilter, GLEnum.Linear);
        Set(TextureParameterName.TextureMagFilter, GLEnum.Linear);
        Set(TextureParameterName.TextureWrapS, GLEnum.ClampToEdge);
        Set(TextureParameterName.TextureWrapT, GLEnum.ClampToEdge);
        Set(TextureParameterName.TextureCompareMode, GLEnum.CompareRefToTexture);
        Set(TextureParameterName.TextureCompareFunc, GLEnum.Lequal);
        var drawnInto = gl.GetInteger(GLEnum.DrawFramebufferBinding);
        shadowTarget = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, shadowTarget);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, shadowMap, 0);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)drawnInto);

        void Set(TextureParameterName name, GLEnum value) => gl.TexParameter(TextureTarget.Texture2D, name, (int)value);
    }

    void DrawShadows(Camera camera)
    {
        var sun = DirectionalLight.Current;
        hasShadows = sun.Alive() && sun.shadowStrength > 0 && !camera.Orthographic;
        if (!hasShadows)
            return;
        var worldToClip = FindShadowView(camera, sun!);
        worldToShadow = worldToClip * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);
        shadowed = new(worldToClip);
        CollectCasters(camera, sun!.Transform.Forward * (Above + sun.shadowDistance));
        UploadBones();
        var target = gl.GetInteger(GLEnum.DrawFramebufferBinding);
        Span<int> view = stackalloc int[4];
        gl.GetInteger(GLEnum.Viewport, view);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, shadowTarget);
        gl.Viewport(0, 0, ShadowSize, ShadowSize);
        gl.Disable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Less);
        gl.Disable(EnableCap.Blend);
        gl.Enable(EnableCap.CullFace);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(1, 1, ShadowSize - 2, ShadowSize - 2);   // all beyond the map looks as its border does: in the sun
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(2, 4);
        foreach (var item in casters)
            DrawCaster(item, worldToClip);
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)target);
        gl.Viewport(view[0], view[1], (uint)view[2], (uint)view[3]);
        gl.Scissor(renderer.Area.X, renderer.Area.Y, (uint)renderer.Area.Width, (uint)renderer.Area.Height);
    }

    /// Around what the camera sees up to the shadows' distance. It moves in whole pixels, so that edges stand still.
    Matrix4x4 FindShadowView(Camera camera, DirectionalLight sun)
    {
        var reach = sun.shadowDistance / 2;
        var half = MathF.Tan(camera.FieldOfView * MathF.PI / 360) * sun.shadowDistance;
        var radius = MathF.Ceiling(Math.Min(MathF.Sqrt(reach * reach + half * half * (1 + camera.Aspect * camera.Aspect)), sun.shadowDistance * 0.75f));
        var center = camera.Transform.Position + camera.Transform.Forward * reach;
        var turn = Quaternion.Conjugate(sun.Transform.Rotation);
        var pixel = shadowPixel = radius * 2 / ShadowSize;
        var middle = Vector3.Transform(center, turn);
        middle = new(MathF.Floor(middle.X / pixel) * pixel, MathF.Floor(middle.Y / pixel) * pixel, middle.Z);
        var view = Matrix4x4.CreateFromQuaternion(turn) * Matrix4x4.CreateTranslation(-middle);
        var depth = radius * 2 + Above;
        return view * new Matrix4x4 { M11 = 1 / radius, M22 = 1 / radius, M33 = 2 / depth, M43 = Above / depth, M44 = 1 };
    }

    void CollectCasters(Camera camera, Vector3 fall)
    {
        casters.Clear();
        var seen = new Frustum(camera.WorldToClip);
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
        {
            var r = all[i];
            if (!r.CastsShadows || !camera.Sees(r.Object.Layer) || r is not MeshRenderer { Mesh: { } mesh } || r.group is { IsDestroyed: false } group && (r.levels & 1 << group.ShadowLevelFor(camera)) == 0 || !shadowed.Touches(r.WorldBounds) || !seen.Touches(r.WorldBounds, fall))
                continue;
            if (r is SkinnedMeshRenderer skinned && mesh.IsSkinned)
                RowsOf(skinned);
            for (var part = 0; part < mesh.Parts.Count; part++)
                if (r.MaterialOf(part) is { IsDestroyed: false } material && material.Shader.Blend == BlendMode.Solid)
                    casters.Add(new(r, mesh, mesh.Parts[part], material));
        }
    }

    unsafe void DrawCaster(in Item item, Matrix4x4 worldToClip)
    {
        var isSkinned = item.Renderer is SkinnedMeshRenderer && item.Mesh.IsSkinned;
        var program = ModelShader.Find(renderer, caster, new(isSkinned ? ShaderNeeds.Skinned : ShaderNeeds.None, 0));
        program.Use();
        gl.UniformMatrix4(program.Find("sunToClip"), 1, false, (float*)&worldToClip);
        GpuMesh.Bind(renderer, item.Mesh);
        SetPlace(program, item.Renderer, isSkinned);
        gl.DrawElements(PrimitiveType.Triangles, (uint)item.Part.Count, DrawElementsType.UnsignedInt, (void*)(item.Part.Start * 4));
    }
}
