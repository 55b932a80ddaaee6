using System.Numerics;
using Silk.NET.OpenGL;
using Texture = Larkfield.Engine.Texture;

namespace Larkfield.Benchmarks;

/// A full screen of widgets, drawn off any screen: 2,000 sprites and 200 labels on 20 panels.
public static class DrawingBenchmarks
{
    const int Panels = 20, SpritesAPanel = 100, LabelsAPanel = 10, GlyphsALabel = 12;

    [Measure("draw-2d")]
    public static void DrawPanels()
    {
        World.Reset();
        SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", "0", 1);   // software drawing on one core: others on the machine disturb it least
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        var gl = Renderer.Current!.GL;
        var (atlas, font) = (Noise("Atlas", TextureFormat.Color), Noise("Font", TextureFormat.Alpha));
        var (sprites, letters) = (new List<UIVertex>(), new List<UIVertex>());
        var layer = new Layer();
        var random = new Random(1);
        for (var panel = 0; panel < Panels; panel++)
        {
            var (ownSprites, ownLetters) = (new List<UIVertex>(), new List<UIVertex>());
            for (var i = 0; i < SpritesAPanel; i++)
                AddQuad(ownSprites, random.Next(1240), random.Next(680), 32);
            for (var i = 0; i < LabelsAPanel; i++)
            {
                var (x, y) = (random.Next(1080), random.Next(700));
                for (var glyph = 0; glyph < GlyphsALabel; glyph++)
                    AddQuad(ownLetters, x + glyph * 16, y, 18);
            }
            layer.Add(atlas, ownSprites);
            layer.Add(font, ownLetters);
            sprites.AddRange(ownSprites);
            letters.AddRange(ownLetters);
        }
        AddCamera();
        Renderer.Add(layer);
        var plain = new PlainBuffers(gl, (atlas, sprites), (font, letters));
        var (ours, peer) = (double.MaxValue, double.MaxValue);
        for (var round = 0; round < 5; round++)   // in turns, so that both meet the same disturbances
        {
            ours = Math.Min(ours, Bench.Best(() => { Frame.Step(); gl.Finish(); }, runs: 8));
            peer = Math.Min(peer, Bench.Best(() => { plain.Draw(); gl.Finish(); }, runs: 8));
        }
        var allocated = Bench.Allocated(() => Frame.Step());
        Renderer.Remove(layer);
        World.Reset();
        Bench.Against("draw-2d: panels against one prepared buffer a texture", ours, peer, 1.3);
        Bench.Within("draw-2d: allocated by an unchanged frame", allocated, 1, "bytes");
    }

    static void AddCamera()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = Screen.Height / 2f;
        camera.Transform.LocalPosition = new(Screen.Width / 2f, Screen.Height / 2f, -10);
    }

    static Texture Noise(string name, TextureFormat format)
    {
        var texture = new Texture(name, 1024, 1024, format);
        new Random(1).NextBytes(texture.Pixels);
        return texture;
    }

    static void AddQuad(List<UIVertex> into, float x, float y, float size)
    {
        var (u, v, part) = (x % 900 / 1024, y % 900 / 1024, size / 1024);
        into.Add(new(new(x, y, 0), new(u, v), uint.MaxValue));
        into.Add(new(new(x, y + size, 0), new(u, v + part), uint.MaxValue));
        into.Add(new(new(x + size, y + size, 0), new(u + part, v + part), uint.MaxValue));
        into.Add(new(new(x + size, y, 0), new(u + part, v), uint.MaxValue));
    }

    sealed class Layer : ICameraDrawable
    {
        readonly List<DrawCall> calls = [];

        public int Order => 100;
        public bool NeedsDepth => false;

        public void Add(Texture texture, List<UIVertex> corners)
            => calls.Add(new() { Texture = texture, Vertices = [.. corners], VertexCount = corners.Count });

        public void Draw(Camera camera, Renderer renderer) => renderer.UI.Draw(calls, camera.WorldToClip);
    }

    /// The least that OpenGL needs for the same picture: no panels, no engine.
    sealed unsafe class PlainBuffers
    {
        readonly GL gl;
        readonly uint framebuffer, program;
        readonly List<(uint Texture, uint Arrays, int Count)> batches = [];

        public PlainBuffers(GL gl, params (Texture Texture, List<UIVertex> Corners)[] given)
        {
            this.gl = gl;
            program = Compile();
            framebuffer = gl.GenFramebuffer();
            gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
            var target = NewTexture(InternalFormat.Rgba8, PixelFormat.Rgba, 1280, 720, null);
            gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, target, 0);
            foreach (var (texture, corners) in given)
                Prepare(texture, corners);
        }

        uint Compile()
        {
            var id = gl.CreateProgram();
            foreach (var (type, source) in new[]
            {
                (ShaderType.VertexShader, "layout(location=0) in vec3 p; layout(location=1) in vec2 t; layout(location=2) in vec4 c; out vec2 uv; out vec4 tint; void main() { gl_Position = vec4(p.x / 640 - 1, p.y / 360 - 1, 0, 1); uv = t; tint = c; }"),
                (ShaderType.FragmentShader, "in vec2 uv; in vec4 tint; uniform sampler2D s; out vec4 o; void main() { o = texture(s, uv) * tint; }"),
            })
            {
                var shader = gl.CreateShader(type);
                gl.ShaderSource(shader, "#version 330 core\n" + source);
                gl.CompileShader(shader);
                gl.AttachShader(id, shader);
            }
            gl.LinkProgram(id);
            return id;
        }

        uint NewTexture(InternalFormat stored, PixelFormat format, int width, int height, byte[]? pixels)
        {
            var id = gl.GenTexture();
            gl.BindTexture(TextureTarget.Texture2D, id);
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Linear);
            fixed (byte* from = pixels)
                gl.TexImage2D(TextureTarget.Texture2D, 0, stored, (uint)width, (uint)height, 0, format, PixelType.UnsignedByte, from);
            return id;
        }

        void Prepare(Texture texture, List<UIVertex> corners)
        {
            var isColor = texture.Format == TextureFormat.Color;
            var id = NewTexture(isColor ? InternalFormat.Rgba8 : InternalFormat.R8, isColor ? PixelFormat.Rgba : PixelFormat.Red, texture.Width, texture.Height, texture.Pixels);
            if (!isColor)
                for (var channel = TextureParameterName.TextureSwizzleR; channel <= TextureParameterName.TextureSwizzleA; channel++)
                    gl.TexParameter(TextureTarget.Texture2D, channel, (int)GLEnum.Red);
            var arrays = gl.GenVertexArray();
            gl.BindVertexArray(arrays);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, gl.GenBuffer());
            gl.BufferData<UIVertex>(BufferTargetARB.ArrayBuffer, corners.ToArray(), BufferUsageARB.StaticDraw);
            gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, 24, (void*)0);
            gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, 24, (void*)12);
            gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, 24, (void*)20);
            for (var i = 0u; i < 3; i++)
                gl.EnableVertexAttribArray(i);
            var indices = Enumerable.Range(0, corners.Count / 4).SelectMany(q => new[] { 0, 1, 2, 0, 2, 3 }.Select(c => (uint)(q * 4 + c))).ToArray();
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, gl.GenBuffer());
            gl.BufferData<uint>(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StaticDraw);
            batches.Add((id, arrays, indices.Length));
        }

        public void Draw()
        {
            gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
            gl.Disable(EnableCap.ScissorTest);
            gl.Clear(ClearBufferMask.ColorBufferBit);
            gl.UseProgram(program);
            foreach (var (texture, arrays, count) in batches)
            {
                gl.BindTexture(TextureTarget.Texture2D, texture);
                gl.BindVertexArray(arrays);
                gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, null);
            }
        }
    }
}
