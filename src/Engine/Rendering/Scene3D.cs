using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Draws models: first opaque ones from front to back, then the sky, then transparent ones from back to
/// front.</summary>
sealed partial class Scene3D
{
    static Scene3D? current;

    readonly Renderer renderer;
    readonly GL gl;
    readonly List<Item> items = [];
    ulong[] keys = new ulong[256];
    int[] order = new int[256];

    // Whether the current camera sees any models or the sky. Set by `Prepare`.
    bool hasWork;

    static readonly int outlineBorder = ShaderProperty.Id("_OutlineBorder"), rimColor = ShaderProperty.Id("_RimColor");

    // Something to draw: a part of a mesh, its outline, or a projector's material on it.
    record struct Item(ModelRenderer Renderer, Mesh Mesh, MeshPart Part, Material Material, int PartIndex = 0,
        bool IsOutline = false, GroundProjector? Projector = null);

    // Draws all 3D models that a camera sees.
    sealed class Entry : ICameraDrawable
    {
        public int Order => 0;
        public bool NeedsDepth => current is { hasWork: true };

        public void Prepare(Camera camera, Renderer renderer) => Of(renderer).Prepare(camera);
        public void Draw(Camera camera, Renderer renderer) => Of(renderer).Draw(camera);

        // Returns whether the 3D scene can't have changed this camera's picture. If the camera sees any models, it may
        // have, because they can move.
        public bool TryDescribe(Camera camera, ref HashCode look)
        {
            if (camera.CullingMask == 0)
                return true;
            var all = ModelRenderer.All;
            for (var i = 0; i < all.Count; i++)
                if (camera.Sees(all[i].Object.Layer))
                    return false;
            return camera.ClearFlags != ClearFlags.Sky;
        }
    }

    static Scene3D Of(Renderer renderer)
        => current?.renderer == renderer ? current : current = new(renderer);

    internal static void Enter() => Renderer.Add(new Entry());

    Scene3D(Renderer renderer)
    {
        this.renderer = renderer;
        gl = renderer.GL;
        PrepareFrame();
        PrepareBones();
        PrepareShadows();
        PrepareSky();
    }

    void Prepare(Camera camera)
    {
        Collect(camera);
        hasWork = items.Count > 0 || camera.ClearFlags == ClearFlags.Sky;
        if (hasWork)
            DrawShadows(camera);
    }

    void Draw(Camera camera)
    {
        if (!hasWork)
            return;
        FillFrame(camera);
        var target = BeginSmooth(camera);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthFunc(DepthFunction.Lequal);
        var isSkyDrawn = camera.ClearFlags != ClearFlags.Sky;
        Sort(camera);
        state = default;
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[order[i]];
            if (!isSkyDrawn && item.Material.Queue > SolidQueues)
            {
                DrawSky(camera);
                isSkyDrawn = true;
            }
            Draw(item);
        }
        if (!isSkyDrawn)
            DrawSky(camera);
        gl.DepthMask(true);
        EndSmooth(target);
    }

    const int SolidQueues = 2500;

    void Collect(Camera camera)
    {
        items.Clear();
        var seen = new Frustum(camera.WorldToClip);
        var all = ModelRenderer.All;
        for (var i = 0; i < all.Count; i++)
        {
            var r = all[i];
            if (!camera.Sees(r.Object.Layer) || r is not MeshRenderer { Mesh: { } mesh } || !r.IsChosenFor(camera)
                || !seen.Touches(r.WorldBounds) || camera.IsTooFar(r))
                continue;
            r.LastSeen = Clock.Frame;
            if (r is SkinnedMeshRenderer skinned && mesh.IsSkinned)
                RowsOf(skinned);
            for (var part = 0; part < mesh.Parts.Count; part++)
            {
                if (mesh.Parts[part].Count == 0 || r.MaterialOf(part) is not { IsDestroyed: false } material)
                    continue;
                items.Add(new(r, mesh, mesh.Parts[part], material, part));
                if (!r.hidesOutline && IsSet(outlineBorder, r, material))
                    items.Add(new(r, mesh, mesh.Parts[part], material, part, IsOutline: true));
            }
        }
        CollectProjections(camera, seen);
    }

    // Whether a renderer or its material sets a property to a value other than 0.
    static bool IsSet(int property, ModelRenderer r, Material material)
        => r.Properties != null && r.Properties.TryGet(property, out var value)
            ? value.AsVector3() != Vector3.Zero && material.Has(property)
            : material.Block.TryGet(property, out value) && value.AsVector3() != Vector3.Zero;

    // Sorts by render queue, then by `SortingOrder`, then by distance: opaque models from front to back, transparent
    // ones from back to front.
    void Sort(Camera camera)
    {
        if (keys.Length < items.Count)
            (keys, order) = (new ulong[items.Count * 2], new int[items.Count * 2]);
        var (eye, forward) = (camera.Transform.Position, camera.Transform.Forward);
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            var queue = Math.Clamp(item.Material.Queue, 0, 0xFFFF);
            var distance = Vector3.Dot(item.Renderer.WorldBounds.Center - eye, forward);
            var depth = (uint)Math.Clamp((distance + 100) * 1000, 0, 0xFFFFFF);
            if (queue > SolidQueues)
                depth = 0xFFFFFF - depth << 8 | OrderInModel(item);
            else
                // Round the distance to about a metre and sort by material within each step, so that fewer OpenGL
                // states change.
                depth = depth >> 10 << 10 | (uint)item.Material.Id & 0x3FF;
            keys[i] = (ulong)queue << 48 | (ulong)(uint)Math.Clamp(item.Renderer.SortingOrder + 0x8000, 0, 0xFFFF) << 32 | depth;
            order[i] = i;
        }
        Array.Sort(keys, order, 0, items.Count);
    }

    // The place of a transparent part among those of its model, which are all at the same distance. Clothes follow the body in
    // the mesh. They come first here, so that they hide it also while the figure is see-through. Outlines are last.
    static uint OrderInModel(in Item item) => (item.IsOutline ? 0xFFu : 0x7F) - (uint)Math.Min(item.PartIndex, 0x7F);

    // The OpenGL state that was set for the previous item.
    (ModelProgram? Program, Material? Material, Mesh? Mesh, PropertyBlock? Block) state;

    void Draw(in Item item)
    {
        var shader = item.Material.Shader;
        var isSkinned = item.Renderer is SkinnedMeshRenderer && item.Mesh.IsSkinned;
        var lampCount = (shader.Uses & ShaderNeeds.Lamps) != 0 ? FindLamps(item.Renderer) : 0;
        var use = new ShaderUse(NeedsOf(item, isSkinned, lampCount > 0), item.Material.KeywordMask);
        if (ModelShader.Find(renderer, shader, use) is not { } program)
            return;
        if (program != state.Program)
            program.Use();
        var block = item.Renderer.Properties;
        if (program != state.Program || item.Material != state.Material || block != null || state.Block != null)
        {
            program.Set(renderer, item.Material, block);
            SetState(shader);
            gl.CullFace(item.IsOutline ? TriangleFace.Front : TriangleFace.Back);
        }
        if (!ReferenceEquals(item.Mesh, state.Mesh))
            GpuMesh.Bind(renderer, item.Mesh);
        state = (program, item.Material, item.Mesh, block);
        SetTransform(program, item.Renderer, isSkinned);
        if (lampCount > 0 && program.LampCount >= 0)
            SetLamps(program, lampCount);
        if (!ReferenceEquals(item.Projector, null))
            BeginProjection(program, item.Projector);
        if (shader is { Blend: not BlendMode.Solid, WritesDepth: true } && !item.IsOutline)
        {
            // Write only the depth first, so that the nearest surface alone is seen. All of them together would hide what is
            // behind the model.
            gl.ColorMask(false, false, false, false);
            DrawTriangles(item.Part);
            gl.ColorMask(true, true, true, true);
        }
        DrawTriangles(item.Part);
        if (!ReferenceEquals(item.Projector, null))
            EndProjection();
    }

    unsafe void DrawTriangles(MeshPart part)
        => gl.DrawElements(PrimitiveType.Triangles, (uint)part.Count, DrawElementsType.UnsignedInt, (void*)(part.Start * 4));

    // Outlines always compute haze, so that they need no further variants: they have few pixels.
    static ShaderNeeds NeedsOfOutline(bool isSkinned)
        => ShaderNeeds.Outline | ShaderNeeds.Haze | (isSkinned ? ShaderNeeds.Skinned : 0);

    ShaderNeeds NeedsOf(in Item item, bool isSkinned, bool hasLamps)
    {
        if (item.IsOutline)
            return NeedsOfOutline(isSkinned);
        var isInShadowMap = hasShadows && item.Renderer.ReceivesShadows && shadowed.Touches(item.Renderer.WorldBounds);
        return (isSkinned ? ShaderNeeds.Skinned : 0)
            | (item.Part.IsFaceted ? ShaderNeeds.Faceted : 0)
            | (isInShadowMap ? ShaderNeeds.Shadows : 0)
            | (hasLamps ? ShaderNeeds.Lamps : 0)
            | (!isSkinned && IsInHaze(item.Renderer.WorldBounds) ? ShaderNeeds.Haze : 0)
            | (IsSet(rimColor, item.Renderer, item.Material) ? ShaderNeeds.Rim : 0);
    }

    unsafe void SetTransform(ModelProgram program, ModelRenderer r, bool isSkinned)
    {
        if (isSkinned)
        {
            gl.Uniform1(program.FirstRow, RowsOf((SkinnedMeshRenderer)r));
            return;
        }
        var m = r.StandsInWorld ? Matrix4x4.Identity : r.Transform.LocalToWorld;
        var rows = stackalloc Vector4[3]
        {
            new(m.M11, m.M21, m.M31, m.M41), new(m.M12, m.M22, m.M32, m.M42), new(m.M13, m.M23, m.M33, m.M43)
        };
        gl.UniformMatrix3x4(program.ToWorld, 1, false, (float*)rows);
    }

    void SetState(Shader shader)
    {
        Set(EnableCap.CullFace, !shader.ShowsBack);
        Set(EnableCap.DepthTest, shader.TestsDepth);
        gl.DepthMask(shader.WritesDepth);
        Set(EnableCap.Blend, shader.Blend != BlendMode.Solid);
        switch (shader.Blend)
        {
            case BlendMode.Alpha: gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha); break;
            case BlendMode.Add: gl.BlendFunc(BlendingFactor.One, BlendingFactor.One); break;
            case BlendMode.Multiply: gl.BlendFunc(BlendingFactor.DstColor, BlendingFactor.Zero); break;
        }
    }

    void Set(EnableCap what, bool on)
    {
        if (on)
            gl.Enable(what);
        else
            gl.Disable(what);
    }
}
