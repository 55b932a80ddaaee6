using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Smooths the edges of models. They are drawn into a separate multisampled target, which is then copied into
/// the camera's. Widgets don't need this.</summary>
sealed partial class Scene3D
{
    uint smoothTarget, smoothColor, smoothDepth;
    (int Width, int Height, int Samples) smoothSize;

    // Makes the camera draw into the multisampled target. Returns the camera's own framebuffer for `EndSmooth`, or 0 if
    // the camera doesn't use multisampling.
    unsafe uint BeginSmooth(Camera camera)
    {
        if (renderer.SamplesNow <= 1 || !camera.Smooths)
            return 0;
        var target = (uint)gl.GetInteger(GLEnum.DrawFramebufferBinding);
        var size = camera.TargetSize;
        PrepareSmooth((int)size.X, (int)size.Y);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, smoothTarget);
        if (camera.ClearFlags is ClearFlags.Sky or ClearFlags.Color)
        {
            var color = camera.Background;
            gl.ClearColor(color.X * color.W, color.Y * color.W, color.Z * color.W, color.W);
            gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
            return target;
        }
        // Copy the camera's current image first, because models are drawn over it.
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, target);
        Copy(ClearBufferMask.ColorBufferBit);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        return target;
    }

    void EndSmooth(uint target)
    {
        if (target == 0)
            return;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, smoothTarget);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        Copy(ClearBufferMask.ColorBufferBit);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
    }

    void Copy(ClearBufferMask what)
    {
        var area = renderer.Area;
        gl.BlitFramebuffer(area.X, area.Y, area.X + area.Width, area.Y + area.Height, area.X, area.Y, area.X + area.Width,
            area.Y + area.Height, what, BlitFramebufferFilter.Nearest);
    }

    void PrepareSmooth(int width, int height)
    {
        // Never make the shared target smaller, because another camera may need the larger size again.
        (width, height) = (Math.Max(width, smoothSize.Width), Math.Max(height, smoothSize.Height));
        if (smoothSize == (width, height, renderer.SamplesNow))
            return;
        smoothSize = (width, height, renderer.SamplesNow);
        if (smoothTarget == 0)
            (smoothTarget, smoothColor, smoothDepth) = (gl.GenFramebuffer(), gl.GenRenderbuffer(), gl.GenRenderbuffer());
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, smoothTarget);
        Attach(smoothColor, InternalFormat.Rgba8, FramebufferAttachment.ColorAttachment0);
        Attach(smoothDepth, InternalFormat.Depth24Stencil8, FramebufferAttachment.DepthStencilAttachment);
        Renderer.CheckFramebuffer(gl, $"for smooth edges, {width} x {height}, {renderer.SamplesNow} samples");

        void Attach(uint buffer, InternalFormat format, FramebufferAttachment attachment)
        {
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
            gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)renderer.SamplesNow, format,
                (uint)width, (uint)height);
            gl.FramebufferRenderbuffer(FramebufferTarget.DrawFramebuffer, attachment, RenderbufferTarget.Renderbuffer, buffer);
        }
    }
}
