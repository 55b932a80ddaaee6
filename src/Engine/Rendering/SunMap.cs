using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>The sun's shadow map around a camera. Static models have a separate map, which is reused while the camera
/// stays near. In each frame, moving models are drawn into a copy of it. When the camera moves on, a new static map is
/// drawn over several frames, while the old one is still in use.</summary>
sealed unsafe class SunMap
{
    public const int Size = 2048;

    /// <summary>How far the shadow map extends beyond the view towards the sun, in metres, because tall objects there
    /// cast shadows into view.</summary>
    public const float Above = 40;

    // When the camera has moved by `NextFrom`, the next shadow map is begun. It must be ready at `Margin`. Both are
    // fractions of the distance up to which shadows are visible.
    const float NextFrom = 0.05f, Margin = 0.08f;

    readonly GL gl;
    readonly uint target;
    (uint Texture, uint Target) still, next;
    View current, coming;

    // The area covered by a shadow map of the models that don't move. `Still` identifies these models by hashes, which
    // change when a model moves.
    record struct View(Quaternion Turn, Vector3 Center, float Radius, Matrix4x4 WorldToClip, HashSet<int> Still);

    // The areas of the shadow map that contain shadows of moving models. They are redrawn in each frame.
    readonly PixelArea[] changed = new PixelArea[8];
    int changes;

    public SunMap(GL gl)
    {
        this.gl = gl;
        var drawnInto = (uint)gl.GetInteger(GLEnum.DrawFramebufferBinding);
        (still, next) = (MakePicture(), MakePicture());
        (Texture, target) = MakePicture();
        (current.Still, coming.Still) = ([], []);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, drawnInto);
    }

    public uint Texture { get; }
    public Camera? User { get; set; }
    public int LastUse { get; set; }

    public Matrix4x4 WorldToClip => current.WorldToClip;
    public Matrix4x4 NextWorldToClip => coming.WorldToClip;
    public float Pixel => PixelOf(current.Radius);

    static float PixelOf(float radius) => radius * 2 / Size;

    (uint Texture, uint Target) MakePicture()
    {
        var texture = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, texture);
        Set(TextureParameterName.TextureMinFilter, GLEnum.Linear);
        Set(TextureParameterName.TextureMagFilter, GLEnum.Linear);
        Set(TextureParameterName.TextureWrapS, GLEnum.ClampToEdge);
        Set(TextureParameterName.TextureWrapT, GLEnum.ClampToEdge);
        Set(TextureParameterName.TextureCompareMode, GLEnum.CompareRefToTexture);
        Set(TextureParameterName.TextureCompareFunc, GLEnum.Lequal);
        // Allocate the texture only after setting the filter; otherwise some drivers also reserve memory for mipmaps.
        // 16 bits are exact to 2 mm, and quicker to read in software than 32.
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.DepthComponent16, Size, Size, 0,
            PixelFormat.DepthComponent, PixelType.UnsignedShort, null);
        var into = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, into);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment,
            TextureTarget.Texture2D, texture, 0);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.ReadBuffer(ReadBufferMode.None);
        Renderer.CheckFramebuffer(gl, "for shadows");
        return (texture, into);

        void Set(TextureParameterName name, GLEnum value) => gl.TexParameter(TextureTarget.Texture2D, name, (int)value);
    }

    /// <summary>Whether the shadow map can still be used: the camera hasn't left its area, and the sun hasn't
    /// turned.</summary>
    public bool Covers(Vector3 eye, DirectionalLight sun) => Covers(eye, sun, Margin);

    /// <summary>Whether to prepare the next shadow map, because the camera approaches the edge of the current
    /// one.</summary>
    public bool WantsNext(Vector3 eye, DirectionalLight sun) => !Covers(eye, sun, NextFrom);

    bool Covers(Vector3 eye, DirectionalLight sun, float margin)
        => current.Radius == RadiusFor(sun) && current.Turn == TurnFor(sun)
            && Vector3.Distance(eye, current.Center) < sun.ShadowReach * margin;

    static float RadiusFor(DirectionalLight sun) => sun.ShadowReach * (1 + Margin);
    static Quaternion TurnFor(DirectionalLight sun) => Quaternion.Conjugate(sun.Transform.Rotation);

    /// <summary>Whether the shadow map of the static models contains this model. `key` comes from
    /// `Scene3D.KeyOf`.</summary>
    public bool HasStill(int key) => current.Still.Contains(key);

    /// <summary>The number of models in the shadow map of the static models.</summary>
    public int StillCount => current.Still.Count;

    /// <summary>Starts the next shadow map of the models that don't move, around the camera. The caller then adds the
    /// models with `AddToNext`, draws them, and calls `UseNext`.</summary>
    public void BeginNext(Vector3 eye, DirectionalLight sun)
    {
        var (turn, radius) = (TurnFor(sun), RadiusFor(sun));
        var middle = Vector3.Transform(eye, turn);
        var pixel = PixelOf(radius);
        // Move the shadow map only by whole pixels, because the edges of shadows would flicker otherwise.
        middle = new(MathF.Floor(middle.X / pixel) * pixel, MathF.Floor(middle.Y / pixel) * pixel, middle.Z);
        var depth = radius * 2 + Above;
        coming.Still.Clear();
        coming = new(turn, eye, radius, Matrix4x4.CreateFromQuaternion(turn) * Matrix4x4.CreateTranslation(-middle)
            * new Matrix4x4 { M11 = 1 / radius, M22 = 1 / radius, M33 = 2 / depth, M43 = Above / depth, M44 = 1 },
            coming.Still);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, next.Target);
        gl.Scissor(0, 0, Size, Size);
        gl.Clear(ClearBufferMask.DepthBufferBit);
    }

    public void AddToNext(int key) => coming.Still.Add(key);

    /// <summary>Directs the following drawing to the shadow map that is being prepared for static models.</summary>
    public void BindNext()
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, next.Target);
        // The outermost pixels must stay lit, because everything outside of the shadow map is lit like them.
        gl.Scissor(1, 1, Size - 2, Size - 2);
    }

    public void UseNext()
    {
        (still, next) = (next, still);
        (current, coming) = (coming, current);
        (changed[0], changes) = (new(0, 0, Size, Size), 1);
    }

    /// <summary>Begins drawing the moving models into the shadow map, without those of the last frame.</summary>
    public void BeginMoving()
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, still.Target);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        gl.Scissor(0, 0, Size, Size);
        foreach (var area in changed.AsSpan(0, changes))
        {
            var (left, bottom, right, top) = (area.X, area.Y, area.X + area.Width, area.Y + area.Height);
            gl.BlitFramebuffer(left, bottom, right, top, left, bottom, right, top, ClearBufferMask.DepthBufferBit,
                BlitFramebufferFilter.Nearest);
        }
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        changes = 0;
    }

    /// <summary>Limits the following drawing to the part of the shadow map in which this box can cast a
    /// shadow.</summary>
    public void LimitTo(in Bounds box)
    {
        var seen = box.Transformed(WorldToClip);
        var (min, max) = ((seen.Min + Vector3.One) * (Size / 2), (seen.Max + Vector3.One) * (Size / 2));
        var own = new PixelArea((int)min.X - 1, (int)min.Y - 1, (int)(max.X - min.X) + 4, (int)(max.Y - min.Y) + 4)
            .Within(new(1, 1, Size - 2, Size - 2));
        gl.Scissor(own.X, own.Y, (uint)Math.Max(0, own.Width), (uint)Math.Max(0, own.Height));
        if (own.IsEmpty)
            return;
        for (var i = 0; i < changes; i++)
            if (changes == changed.Length || !own.Within(changed[i]).IsEmpty)
            {
                changed[i] = Around(own, changed[i]);
                return;
            }
        changed[changes++] = own;
    }

    static PixelArea Around(PixelArea a, PixelArea b)
    {
        var (left, bottom) = (Math.Min(a.X, b.X), Math.Min(a.Y, b.Y));
        return new(left, bottom, Math.Max(a.X + a.Width, b.X + b.Width) - left,
            Math.Max(a.Y + a.Height, b.Y + b.Height) - bottom);
    }
}
