using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Draws the quads of UI panels in the order of the draw calls. Later ones cover earlier ones, regardless of
/// their z.</summary>
public sealed unsafe class UIRenderer
{
    // The number of quads whose vertices 16-bit indices can address.
    const int QuadsAtOnce = (ushort.MaxValue + 1) / 4;

    readonly Renderer renderer;
    readonly GL gl;
    readonly QuadProgram plain, withEffects;
    readonly uint indices;

    internal UIRenderer(Renderer renderer)
    {
        this.renderer = renderer;
        gl = renderer.GL;
        plain = new(gl, "");
        withEffects = new(gl, "#define EFFECTS\n");
        indices = gl.GenBuffer();
        gl.BindVertexArray(0);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, indices);
        gl.BufferData<ushort>(BufferTargetARB.ArrayBuffer, QuadIndices(), BufferUsageARB.StaticDraw);
    }

    static ushort[] QuadIndices()
    {
        ReadOnlySpan<int> corners = [0, 1, 2, 0, 2, 3];
        var all = new ushort[QuadsAtOnce * 6];
        for (var i = 0; i < all.Length; i++)
            all[i] = (ushort)(i / 6 * 4 + corners[i % 6]);
        return all;
    }

    public void Draw(IReadOnlyList<DrawCall> calls, Matrix4x4 worldToClip)
    {
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.ActiveTexture(TextureUnit.Texture0);
        QuadProgram? program = null;
        var scissor = renderer.Area;
        for (var i = 0; i < calls.Count; i++)
        {
            var call = calls[i];
            var texture = ReferenceEquals(call.Texture, null) ? renderer.White : call.Texture;
            var area = call.Clip is { } clip ? PixelArea.Around(clip).Within(renderer.Area) : renderer.Area;
            if (call.VertexCount < 4 || call.Alpha <= 0 || area.IsEmpty || !texture.Alive() || !renderer.IsAtHand(texture))
                continue;
            if (area != scissor)
                renderer.SetScissor(area);
            scissor = area;
            renderer.Bind(texture);
            var wanted = call.Effect == UIEffect.None && call.ClipSoftness == default ? plain : withEffects;
            if (wanted != program)
                wanted.Use();
            program = wanted;
            program.Set(call, call.PanelToWorld * worldToClip, isDrawn: texture is RenderTexture);
            DrawQuads(call);
        }
        if (scissor != renderer.Area)
            renderer.SetScissor(renderer.Area);
    }

    void DrawQuads(DrawCall call)
    {
        if (call.Buffer is not QuadBuffer buffer || buffer.Owner != renderer)
            call.Buffer = buffer = new QuadBuffer(renderer, indices);
        buffer.Bind(call);
        var quads = call.VertexCount / 4;
        for (var from = 0; from < quads; from += QuadsAtOnce)
            gl.DrawElementsBaseVertex(PrimitiveType.Triangles, (uint)Math.Min(quads - from, QuadsAtOnce) * 6,
                DrawElementsType.UnsignedShort, null, from * 4);
    }

    // A shader program for quads. Rare effects have a separate program, because with software rendering each pixel pays
    // for every feature of the program in use.
    sealed class QuadProgram
    {
        readonly GL gl;
        readonly ShaderProgram program;
        readonly int panelToClip, look, gray = -1, shown = -1, softness = -1;
        Vector3 lastLook;

        public QuadProgram(GL gl, string head)
        {
            this.gl = gl;
            program = new(gl, "ui.glsl", head, ShaderProgram.ReadFile("ui.glsl"));
            panelToClip = program.Uniform("panelToClip");
            look = program.Uniform("look");
            if (head != "")
                (gray, shown, softness) = (program.Uniform("gray"), program.Uniform("shown"), program.Uniform("softness"));
        }

        public void Use() => program.Use();

        public void Set(DrawCall call, Matrix4x4 matrix, bool isDrawn)
        {
            gl.UniformMatrix4(panelToClip, 1, false, (float*)&matrix);
            // Textures that a camera has drawn are stored upside down compared with loaded ones, so flip them.
            var newLook = isDrawn ? new Vector3(call.Alpha, 1, 0) : new Vector3(call.Alpha, -1, 1);
            if (newLook != lastLook)
                gl.Uniform3(look, ref newLook);
            lastLook = newLook;
            if (gray < 0)
                return;
            gl.Uniform1(gray, call.Effect == UIEffect.Gray ? 1f : 0);
            var fade = call.Clip == null ? default : call.ClipSoftness;
            gl.Uniform2(softness, fade.X, fade.Y);
            if (call.Clip is { } edges)
                gl.Uniform4(shown, edges.X, edges.Y, edges.X + edges.Z, edges.Y + edges.W);
        }
    }

    sealed class QuadBuffer : GpuResource
    {
        readonly uint arrays, vertices;
        int version;
        bool filled;

        public QuadBuffer(Renderer owner, uint indices) : base(owner)
        {
            var gl = owner.GL;
            arrays = gl.GenVertexArray();
            vertices = gl.GenBuffer();
            gl.BindVertexArray(arrays);
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
            var size = (uint)sizeof(UIVertex);
            gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, (void*)0);
            gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, size, (void*)12);
            gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, size, (void*)20);
            for (var i = 0u; i < 3; i++)
                gl.EnableVertexAttribArray(i);
        }

        public void Bind(DrawCall call)
        {
            var gl = Owner.GL;
            gl.BindVertexArray(arrays);
            if (filled && version == call.Version)
                return;
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
            gl.BufferData<UIVertex>(BufferTargetARB.ArrayBuffer, call.Vertices.AsSpan(0, call.VertexCount),
                BufferUsageARB.DynamicDraw);
            (filled, version) = (true, call.Version);
        }

        public override void Free(GL gl)
        {
            gl.DeleteVertexArray(arrays);
            gl.DeleteBuffer(vertices);
        }
    }
}
