using System.Numerics;
using Silk.NET.OpenGL;
using Texture = Larkfield.Engine.Texture;

namespace Larkfield.Benchmarks;

/// <summary>Measures drawing a full screen of widgets offscreen: 2,000 sprites and 200 labels on 20 panels.</summary>
public static class DrawingBenchmarks
{
    const int Panels = 20, SpritesAPanel = 100, LabelsAPanel = 10;

    [Measure("draw-2d")]
    public static void DrawPanels()
    {
        World.Reset();
        // Draw in software on one core, which is least affected by other processes.
        SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", "0", 1);
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        var gl = Renderer.Current!.GL;
        // Stop the engine's own drawing, because it would skip an unchanged screen.
        Renderer.Current.IsPaused = true;
        FillScreen();
        DrawFrame();
        var plain = new PlainBuffers(gl, [.. Panel.All.SelectMany(panel => panel.DrawCalls).GroupBy(call => call.Texture!)
            .Select(calls => (calls.Key, calls.SelectMany(InPixels).ToList()))]);
        var times = Bench.InTurns(150, () => Bench.Work(() => { DrawFrame(); gl.Finish(); }),
            () => Bench.Work(() => { plain.Draw(); gl.Finish(); }));
        Bench.Against("draw-2d: 2,000 sprites and 200 labels against one prepared buffer a texture", times[0], times[1], 1.3);
        Bench.Within("draw-2d: allocated by an unchanged frame", Bench.Allocated(DrawFrame), 0.5, "bytes");
    }

    static void DrawFrame()
    {
        Frame.Step();
        Renderer.Current!.DrawFrame();
    }

    static void FillScreen()
    {
        var root = WidgetBenchmarks.Begin();
        var random = new Random(1);
        var pictures = new Texture("Pictures", 1024, 1024, TextureFormat.Color);
        random.NextBytes(pictures.Pixels);
        Atlas.Default = new("Pictures", pictures,
            Enumerable.Range(0, 1024).Select(i => new AtlasSprite($"{i}", i % 32 * 32, i / 32 * 32, 32, 32)));
        Font.Default = new("Korean", TextBenchmarks.OpenFont());
        for (var i = 0; i < Panels; i++)
        {
            var panel = new SceneObject("Panel", root).AddComponent<Panel>().Object;
            for (var j = 0; j < SpritesAPanel; j++)
                Anywhere(panel).AddComponent<Sprite>().spriteName = $"{random.Next(1024)}";
            for (var j = 0; j < LabelsAPanel; j++)
                Anywhere(panel).AddComponent<Label>().text = $"등불을 든 나그네 {random.Next(100_000):#,0}";
        }

        SceneObject Anywhere(SceneObject panel)
            => new("Widget", panel)
            {
                Transform = { LocalPosition = new(random.Next(-540, 540), random.Next(-340, 340), 0) }
            };
    }

    // Converts the engine's vertices to pixels for `PlainBuffers`, which draws the same image without the engine.
    static IEnumerable<UIVertex> InPixels(DrawCall call) => call.Vertices.Take(call.VertexCount).Select(corner =>
        new UIVertex(new(EventCamera.ToPixels(Vector3.Transform(corner.Position, call.PanelToWorld), 0), 0),
            corner.UV with { Y = 1 - corner.UV.Y }, corner.Color));

    // Draws the same image as the engine, but with as few OpenGL calls as possible. The benchmark compares the engine's
    // time with this one.
    sealed unsafe class PlainBuffers
    {
        readonly GL gl;
        readonly uint framebuffer, program;
        readonly List<(uint Texture, uint Arrays, int Count)> batches = [];

        public PlainBuffers(GL gl, params (Texture Texture, List<UIVertex> Corners)[] given)
        {
            this.gl = gl;
            program = BareGL.Compile(gl,
                "layout(location=0) in vec3 p; layout(location=1) in vec2 t; layout(location=2) in vec4 c; out vec2 uv; out vec4 tint; void main() { gl_Position = vec4(p.x / 640 - 1, p.y / 360 - 1, 0, 1); uv = t; tint = c; }",
                "in vec2 uv; in vec4 tint; uniform sampler2D s; out vec4 o; void main() { o = texture(s, uv) * tint; }");
            framebuffer = gl.GenFramebuffer();
            gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
            var target = NewTexture(InternalFormat.Rgba8, PixelFormat.Rgba, 1280, 720, null);
            gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0,
                TextureTarget.Texture2D, target, 0);
            foreach (var (texture, corners) in given)
                Prepare(texture, corners);
        }

        uint NewTexture(InternalFormat stored, PixelFormat format, int width, int height, byte[]? pixels)
        {
            var id = gl.GenTexture();
            gl.BindTexture(TextureTarget.Texture2D, id);
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Linear);
            fixed (byte* from = pixels)
                gl.TexImage2D(TextureTarget.Texture2D, 0, stored, (uint)width, (uint)height, 0, format,
                    PixelType.UnsignedByte, from);
            return id;
        }

        void Prepare(Texture texture, List<UIVertex> corners)
        {
            var isColor = texture.Format == TextureFormat.Color;
            var id = NewTexture(isColor ? InternalFormat.Rgba8 : InternalFormat.R8,
                isColor ? PixelFormat.Rgba : PixelFormat.Red, texture.Width, texture.Height, texture.Pixels);
            if (!isColor)
                for (var channel =
                    TextureParameterName.TextureSwizzleR; channel <= TextureParameterName.TextureSwizzleA; channel++)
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
            var indices = Enumerable.Range(0, corners.Count / 4)
                .SelectMany(q => new[] { 0, 1, 2, 0, 2, 3 }.Select(c => (uint)(q * 4 + c))).ToArray();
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
