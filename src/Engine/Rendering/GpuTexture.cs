using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>The OpenGL copy of a texture. For a `RenderTexture`, it also has a framebuffer.</summary>
sealed unsafe class GpuTexture : GpuResource
{
    readonly uint id, framebuffer, flatFramebuffer, depth;
    int version;

    public GpuTexture(Renderer owner, Texture texture) : base(owner)
    {
        var gl = owner.GL;
        id = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, id);
        Set(gl, TextureParameterName.TextureMinFilter, GLEnum.Linear);
        Set(gl, TextureParameterName.TextureMagFilter, GLEnum.Linear);
        Set(gl, TextureParameterName.TextureWrapS, GLEnum.ClampToEdge);
        Set(gl, TextureParameterName.TextureWrapT, GLEnum.ClampToEdge);
        // The texture contains only opacity. Shaders must read it as white pixels with this opacity.
        if (texture.Format == TextureFormat.Alpha)
            for (var channel = TextureParameterName.TextureSwizzleR; channel <= TextureParameterName.TextureSwizzleA; channel++)
                Set(gl, channel, GLEnum.Red);
        if (texture is not RenderTexture)
            return;
        Allocate(gl, texture, null);
        version = texture.Version;
        depth = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, depth);
        gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.DepthComponent24, (uint)texture.Width,
            (uint)texture.Height);
        var drawnInto = gl.GetInteger(GLEnum.DrawFramebufferBinding);
        flatFramebuffer = MakeFramebuffer(gl);
        framebuffer = MakeFramebuffer(gl);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment,
            RenderbufferTarget.Renderbuffer, depth);
        Renderer.CheckFramebuffer(gl, $"{texture.Name}, {texture.Width} x {texture.Height}");
        gl.Disable(EnableCap.ScissorTest);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        gl.Enable(EnableCap.ScissorTest);
        // restore the previous framebuffer, because a camera may be drawing into it
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)drawnInto);
    }

    // Creates a framebuffer that draws into this texture, and binds it.
    uint MakeFramebuffer(GL gl)
    {
        var made = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, made);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0,
            TextureTarget.Texture2D, id, 0);
        return made;
    }

    public uint Framebuffer => framebuffer;

    /// <summary>A framebuffer without depth buffer, for copies: with one, Mesa's fast copy isn't used.</summary>
    public uint FlatFramebuffer => flatFramebuffer;

    /// <summary>The part of the depth buffer that must be cleared before models are drawn there. Empty if there is
    /// none.</summary>
    public PixelArea UnclearedDepth;

    public bool IsUpToDate(Texture texture) => version == texture.Version;

    /// <summary>Binds the texture to the active texture unit after uploading any changes.</summary>
    public void Bind(Texture texture)
    {
        var gl = Owner.GL;
        gl.BindTexture(TextureTarget.Texture2D, id);
        if (IsUpToDate(texture))
            return;
        fixed (byte* pixels = texture.Pixels)
            if (version == 0)
                Allocate(gl, texture, pixels);
            else
                UploadRows(gl, texture, pixels);
        version = texture.Version;
        texture.ForgetChanges();
        texture.ForgetPixels();
    }

    void Allocate(GL gl, Texture texture, byte* pixels)
    {
        var (stored, given) = Formats(texture);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.TexImage2D(TextureTarget.Texture2D, 0, stored, (uint)texture.Width, (uint)texture.Height, 0, given,
            PixelType.UnsignedByte, pixels);
    }

    void UploadRows(GL gl, Texture texture, byte* pixels)
    {
        var (from, to) = texture.ChangedRows;
        var rowLength = texture.Width * (texture.Format == TextureFormat.Color ? 4 : 1);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, from, (uint)texture.Width, (uint)(to - from),
            Formats(texture).Given, PixelType.UnsignedByte, pixels + from * rowLength);
    }

    // In software, Mesa copies pictures twice as fast if blue is stored first. It chooses that by the format of the pixels
    // given, unless the stored one is named exactly.
    (InternalFormat Stored, PixelFormat Given) Formats(Texture texture)
        => texture is RenderTexture && Owner.IsSoftware ? (InternalFormat.Rgba, PixelFormat.Bgra)
            : texture.Format == TextureFormat.Color ? (InternalFormat.Rgba8, PixelFormat.Rgba)
            : (InternalFormat.R8, PixelFormat.Red);

    static void Set(GL gl, TextureParameterName name, GLEnum value) => gl.TexParameter(TextureTarget.Texture2D, name, (int)value);

    public override void Free(GL gl)
    {
        gl.DeleteTexture(id);
        if (framebuffer == 0)
            return;
        gl.DeleteFramebuffer(framebuffer);
        gl.DeleteFramebuffer(flatFramebuffer);
        gl.DeleteRenderbuffer(depth);
    }
}
