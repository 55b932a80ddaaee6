using Silk.NET.OpenGL;

namespace Larkfield.Benchmarks;

/// <summary>Helpers for benchmarks that draw without the engine.</summary>
static class BareGL
{
    public static uint Compile(GL gl, string vertexShader, string fragmentShader)
    {
        var program = gl.CreateProgram();
        foreach (var (type, source) in new[]
            { (ShaderType.VertexShader, vertexShader), (ShaderType.FragmentShader, fragmentShader) })
        {
            var shader = gl.CreateShader(type);
            gl.ShaderSource(shader, "#version 330 core\n" + source);
            gl.CompileShader(shader);
            gl.AttachShader(program, shader);
        }
        gl.LinkProgram(program);
        return gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0
            ? program : throw new InvalidOperationException(gl.GetProgramInfoLog(program));
    }

    /// <summary>Creates a framebuffer of 1280 x 720 pixels with colour and depth.</summary>
    public static uint NewTarget(GL gl)
    {
        var target = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        foreach (var (format, attachment) in new[]
        {
            (InternalFormat.Rgba8, FramebufferAttachment.ColorAttachment0),
            (InternalFormat.Depth24Stencil8, FramebufferAttachment.DepthStencilAttachment),
        })
        {
            var buffer = gl.GenRenderbuffer();
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
            gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, format, 1280, 720);
            gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, attachment, RenderbufferTarget.Renderbuffer, buffer);
        }
        return target;
    }

    /// <summary>Prepares a framebuffer for drawing opaque objects.</summary>
    public static void Begin(GL gl, uint target)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(0, 0, 1280, 720);
        gl.Disable(EnableCap.ScissorTest);
        gl.Disable(EnableCap.Blend);
        gl.Enable(EnableCap.DepthTest);
        gl.Enable(EnableCap.CullFace);
        gl.CullFace(TriangleFace.Back);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.DepthMask(true);
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
    }
}
