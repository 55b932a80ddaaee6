using System.Collections.Concurrent;
using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Draws the world in the drawing phase of each frame. Each enabled camera draws everything registered with
/// `Add`. The renderer exists only while there is a window; the world also runs without it.</summary>
public sealed unsafe class Renderer : IDisposable
{
    static readonly List<ICameraDrawable> drawables = [];

    public static Renderer? Current { get; internal set; }

    internal readonly GL GL;
    internal readonly ConcurrentQueue<GpuResource> Unused = new();
    internal readonly Texture White = new("White", 1, 1, TextureFormat.Color, [255, 255, 255, 255]);
    RenderTexture screen = new("Screen", 1, 1);
    GpuTexture? drawnInto;

    /// <summary>Whether frames are drawn only when `Read` is called. Used when the game runs faster than real time, and
    /// in tests that take few screenshots.</summary>
    internal bool IsPaused { get; set; }

    /// <summary>Whether a frame is drawn only after all images in it have been decoded. False in the running game,
    /// which shows each image as soon as it is ready, because a large one can take a tenth of a second.</summary>
    internal bool WaitsForPictures { get; set; } = true;

    // Whether the last frame lacks an image because it was still being decoded.
    bool lacksPicture;

    static Renderer() => Frame.Every(FramePhase.Drawing, () =>
    {
        if (Current is not { IsPaused: false } renderer)
            return;
        if (!renderer.IsLastFrameStillRight())
            renderer.DrawFrame();
        if (renderer is { isStillScreen: true, WaitsForPictures: false })
            Scene3D.UseNextProgram(renderer);
    });

    /// <summary>Creates a renderer, which can be used only on the current thread. `findFunction` returns the address of
    /// an OpenGL function.</summary>
    public Renderer(Func<string, nint> findFunction)
    {
        GL = GL.GetApi(findFunction);
        DeviceName = GL.GetStringS(StringName.Renderer);
        DriverVersion = GL.GetStringS(StringName.Version);
        IsSoftware = !ActsAsCard && (DeviceName.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase)
            || DeviceName.Contains("softpipe", StringComparison.OrdinalIgnoreCase));
        if (IsSoftware)
            NativeHeap.KeepFreedMemory();
        UI = new(this);
        Current = this;
    }

    public UIRenderer UI { get; }

    /// <summary>The number of samples per pixel for smoothing the edges of models; 1 for no smoothing. With 0, the
    /// renderer uses four with a graphics card and one without, where four would halve the speed.</summary>
    public static int Samples { get; set; }

    /// <summary>Whether the next renderer draws as with a graphics card, though there may be none. For tests, because most
    /// players have one.</summary>
    public static bool ActsAsCard { get; set; }

    /// <summary>OpenGL's name for the graphics card or the software renderer.</summary>
    public string DeviceName { get; }

    /// <summary>The version of OpenGL, and of the driver.</summary>
    public string DriverVersion { get; }

    /// <summary>Whether frames are drawn by the CPU, because there is no graphics card or driver.</summary>
    public bool IsSoftware { get; }

    internal int SamplesNow => Samples > 0 ? Samples : IsSoftware ? 1 : 4;

    /// <summary>The part of the screen or render target that the current camera draws into.</summary>
    public PixelArea Area { get; private set; }

    internal bool IsDisposed { get; private set; }

    /// <summary>Whether the window is hidden. Then only cameras with a `Target` draw, because their images may be shown
    /// later.</summary>
    internal bool IsScreenHidden { get; set; }

    /// <summary>Registers something for all cameras to draw.</summary>
    public static void Add(ICameraDrawable drawable)
    {
        var index = drawables.FindIndex(d => d.Order > drawable.Order);
        drawables.Insert(index < 0 ? drawables.Count : index, drawable);
    }

    public static void Remove(ICameraDrawable drawable) => drawables.Remove(drawable);

    // The maximum time in seconds between two frames if nothing changes.
    const double LongestStill = 1;

    // Whether the image stays the same until a widget changes. False while a level is shown.
    bool isStillScreen;

    int lastLook;
    double lastDrawn;

    /// <summary>Whether a frame was drawn since the last `Present`.</summary>
    internal bool HasNewFrame { get; private set; }

    // Whether the next frame would look the same as the last one. Never true in a level, where something always moves.
    bool IsLastFrameStillRight()
    {
        var look = new HashCode();
        isStillScreen = TryDescribe(ref look);
        var (before, now) = (lastLook, look.ToHashCode());
        lastLook = now;
        return isStillScreen && now == before && !lacksPicture && HasDrawnWithin(LongestStill);
    }

    bool HasDrawnWithin(double seconds) => Clock.RealTime >= lastDrawn && Clock.RealTime - lastDrawn < seconds;

    // Adds everything that affects the image on the screen to `look`. Returns false if the image may change each frame.
    bool TryDescribe(ref HashCode look)
    {
        look.Add(Screen.Size);
        look.Add(IsScreenHidden);
        var cameras = Camera.All;
        for (var i = 0; i < cameras.Count; i++)
        {
            var camera = cameras[i];
            if (camera.Target.Alive() || camera.onDrawn != null || ImageEffect.AreOn(camera))
                return false;
            look.Add(camera.Id);
            look.Add(camera.CullingMask);
            look.Add(camera.ClearFlags);
            look.Add(camera.Background);
            look.Add(camera.Viewport);
            look.Add(camera.RenderScale);
            look.Add(camera.WorldToClip);
            foreach (var drawable in drawables)
                if (!drawable.TryDescribe(camera, ref look))
                    return false;
        }
        return true;
    }

    internal void DrawFrame()
    {
        HasNewFrame = true;
        lacksPicture = false;
        lastDrawn = Clock.RealTime;
        while (Unused.TryDequeue(out var resource))
            resource.Free(GL);
        if (screen.Width != Screen.Width || screen.Height != Screen.Height)
        {
            screen.Release();
            screen = new("Screen", Screen.Width, Screen.Height);
            RenderTexture.ReleaseSpare();
        }
        var cameras = Camera.All;
        if (!IsScreenHidden && !IsScreenFilled(cameras))
        {
            BindTarget(screen, new(0, 0, screen.Width, screen.Height));
            Clear(ClearFlags.Color, new(0, 0, 0, 1));
        }
        for (var i = 0; i < cameras.Count; i++)
            if (!IsScreenHidden || cameras[i].Target.Alive())
                Draw(cameras[i]);
    }

    // Whether the first camera that draws to the screen clears all of it.
    static bool IsScreenFilled(IReadOnlyList<Camera> cameras)
    {
        for (var i = 0; i < cameras.Count; i++)
            if (!cameras[i].Target.Alive())
                return cameras[i].ClearFlags is ClearFlags.Color or ClearFlags.Sky && cameras[i].Viewport == new Vector4(0, 0, 1, 1);
        return false;
    }

    void Draw(Camera camera)
    {
        var target = camera.Target.Alive() ? camera.Target : screen;
        var hasEffects = ImageEffect.AreOn(camera);
        if (!hasEffects && (camera.RenderScale >= 1 || camera.CullingMask == 0))
        {
            Draw(camera, target);
            return;
        }
        var scale = Math.Min(1, camera.RenderScale);
        var drawn = RenderTexture.Temporary((int)(target.Width * scale), (int)(target.Height * scale));
        if (camera.ClearFlags is ClearFlags.Depth or ClearFlags.Nothing || camera.Viewport != new Vector4(0, 0, 1, 1))
            ImagePass.Copy(target, drawn);
        Draw(camera, drawn);
        if (hasEffects)
        {
            ImageEffect.RunAll(camera, drawn, target);
            return;
        }
        ImagePass.Copy(drawn, target);
        RenderTexture.GiveBack(drawn);
    }

    void Draw(Camera camera, RenderTexture target)
    {
        var size = new Vector4(target.Width, target.Height, target.Width, target.Height);
        var viewport = PixelArea.Around(camera.Viewport * size);
        if (viewport.Within(new(0, 0, target.Width, target.Height)).IsEmpty)
            return;
        // A camera without layers only clears its target. This happens while a full-screen UI hides the level.
        var seesLayers = camera.CullingMask != 0;
        if (seesLayers)
            PrepareAll(camera);
        BindTarget(target, viewport);
        Clear(camera.ClearFlags, camera.Background);
        if (seesLayers)
            DrawAll(camera);
        if (camera.onDrawn != null)
            CallOnDrawn(camera);
    }

    void PrepareAll(Camera camera)
    {
        foreach (var drawable in drawables)
            try
            {
                drawable.Prepare(camera, this);
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
    }

    void DrawAll(Camera camera)
    {
        foreach (var drawable in drawables)
            try
            {
                if (drawable.NeedsDepth)
                    ClearDepth();
                drawable.Draw(camera, this);
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
    }

    static void CallOnDrawn(Camera camera) => Guard.Run(() => camera.onDrawn?.Invoke(camera));

    /// <summary>Directs all following drawing to the whole of a render texture.</summary>
    internal void DrawInto(RenderTexture picture, bool needsDepth = true)
        => BindTarget(picture, new(0, 0, picture.Width, picture.Height), needsDepth);

    void BindTarget(RenderTexture target, PixelArea viewport, bool needsDepth = true)
    {
        Area = viewport.Within(new(0, 0, target.Width, target.Height));
        drawnInto = GpuOf(target);
        GL.BindFramebuffer(FramebufferTarget.Framebuffer, needsDepth ? drawnInto.Framebuffer : drawnInto.FlatFramebuffer);
        GL.Viewport(viewport.X, viewport.Y, (uint)viewport.Width, (uint)viewport.Height);
        GL.Enable(EnableCap.ScissorTest);
        SetScissor(Area);
    }

    /// <summary>Logs whether the driver refuses the framebuffer that was just made, because what is drawn there stays
    /// black.</summary>
    internal static void CheckFramebuffer(GL gl, string name)
    {
        var status = gl.CheckFramebufferStatus(FramebufferTarget.DrawFramebuffer);
        if (status != GLEnum.FramebufferComplete)
            Log.Error($"The graphics card's driver refuses the framebuffer {name}: {status}");
    }

    internal void SetScissor(PixelArea area) => GL.Scissor(area.X, area.Y, (uint)area.Width, (uint)area.Height);

    void Clear(ClearFlags what, Vector4 color)
    {
        if (what == ClearFlags.Nothing)
            return;
        if (what != ClearFlags.Depth)
        {
            GL.ClearColor(color.X * color.W, color.Y * color.W, color.Z * color.W, color.W);
            GL.Clear(ClearBufferMask.ColorBufferBit);
        }
        if (Area.Within(drawnInto!.UnclearedDepth) != drawnInto.UnclearedDepth)
            ClearDepth();
        drawnInto.UnclearedDepth = Area;
    }

    // Clears the depth buffer. `Clear` doesn't do this itself, because the UI doesn't need the depth buffer.
    void ClearDepth()
    {
        if (drawnInto!.UnclearedDepth.IsEmpty)
            return;
        SetScissor(drawnInto.UnclearedDepth);
        GL.DepthMask(true);
        GL.Clear(ClearBufferMask.DepthBufferBit);
        SetScissor(Area);
        drawnInto.UnclearedDepth = default;
    }

    /// <summary>Binds a texture to the active texture unit after uploading any changes.</summary>
    internal void Bind(Texture texture) => GpuOf(texture).Bind(texture);

    /// <summary>Whether a texture can be bound without delaying the frame.</summary>
    internal bool IsAtHand(Texture texture)
    {
        if (WaitsForPictures || GpuOf(texture).IsUpToDate(texture) || texture.HasPixels())
            return true;
        lacksPicture = true;
        return false;
    }

    GpuTexture GpuOf(Texture texture)
        => texture.Gpu is { } gpu && gpu.Owner == this ? gpu : texture.Gpu = new(this, texture);

    /// <summary>Shows the last frame in a part of the window, scaled to fit. The rest of the window becomes
    /// black.</summary>
    public void Present(PixelArea picture)
    {
        HasNewFrame = false;
        GL.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        GL.Disable(EnableCap.ScissorTest);
        if (picture.X > 0 || picture.Y > 0)
        {
            GL.ClearColor(0, 0, 0, 1);
            GL.Clear(ClearBufferMask.ColorBufferBit);
        }
        GL.BindFramebuffer(FramebufferTarget.ReadFramebuffer, GpuOf(screen).Framebuffer);
        GL.BlitFramebuffer(0, 0, screen.Width, screen.Height, picture.X, picture.Y, picture.X + picture.Width,
            picture.Y + picture.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Linear);
    }

    /// <summary>Reads the pixels of the last frame or a render texture, with four bytes per pixel and the top row
    /// first. If the renderer `IsPaused`, a frame is drawn first.</summary>
    public byte[] Read(RenderTexture? picture = null)
    {
        if (IsPaused)
            DrawPausedFrame();
        var source = picture.Alive() ? picture : screen;
        var rowLength = source.Width * 4;
        var upsideDown = new byte[rowLength * source.Height];
        GL.BindFramebuffer(FramebufferTarget.ReadFramebuffer, GpuOf(source).Framebuffer);
        GL.PixelStore(PixelStoreParameter.PackAlignment, 1);
        fixed (byte* to = upsideDown)
            GL.ReadPixels(0, 0, (uint)source.Width, (uint)source.Height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        var pixels = new byte[upsideDown.Length];
        for (var row = 0; row < source.Height; row++)
            upsideDown.AsSpan(row * rowLength, rowLength).CopyTo(pixels.AsSpan((source.Height - 1 - row) * rowLength));
        return pixels;
    }

    void DrawPausedFrame()
    {
        IsPaused = false;   // Otherwise, each call of `Read` during `DrawFrame` would draw another frame, without end.
        try
        {
            DrawFrame();
            // Draw the frame twice, because it may show a texture that another camera draws only later in the same
            // frame.
            DrawFrame();
        }
        finally
        {
            IsPaused = true;
        }
    }

    /// <summary>The width and height of the last frame.</summary>
    internal (int Width, int Height) Size => (screen.Width, screen.Height);

    public void Dispose()
    {
        IsDisposed = true;
        if (Current == this)
            Current = null;
    }
}
