using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What a camera clears before it draws.</summary>
public enum ClearFlags
{
    /// <summary>Clears colour and depth, so that nothing drawn earlier remains visible.</summary>
    Color,
    /// <summary>Clears only the depth, so that the camera draws over the existing image.</summary>
    Depth,
    Nothing,
    /// <summary>Clears colour and depth, and fills the background with the sky.</summary>
    Sky,
}

/// <summary>A view of the world. All cameras draw into the same frame one after the other, lowest depth first. A camera
/// looks along its object's forward axis; the object's scale has no effect. Viewport points range from (0, 0) at the
/// bottom left to (1, 1), and screen points are in pixels. In both, z is the distance along the view direction in
/// metres, negative behind the camera.</summary>
public sealed class Camera : Component
{
    static readonly List<Camera> enabled = [];
    static bool sorted = true;

    [Kept] float depth;

    /// <summary>All enabled cameras in drawing order.</summary>
    public static IReadOnlyList<Camera> All
    {
        get
        {
            if (!sorted)
                Sort();
            return enabled;
        }
    }

    /// <summary>Position in the drawing order, lowest first. Cameras of the same depth draw in the order in which they
    /// were enabled.</summary>
    public float Depth
    {
        get => depth;
        set
        {
            depth = value;
            sorted = false;
        }
    }

    /// <summary>The layers to draw, one bit each.</summary>
    public int CullingMask = -1;

    /// <summary>The distance in metres beyond which a layer's models aren't drawn, by layer. 0 or a missing entry means
    /// the far plane.</summary>
    public float[] LayerDistances = [];

    /// <summary>Whether to smooth the edges of models. `Renderer.Samples` sets the quality.</summary>
    public bool Smooths = true;

    /// <summary>The resolution relative to the full width and height. Below 1, fewer pixels are drawn and scaled up,
    /// which makes software rendering faster.</summary>
    public float RenderScale = 1;

    /// <summary>The part of the target to draw into: x, y, width and height, from 0 to 1. It may extend beyond the
    /// target.</summary>
    public Vector4 Viewport = new(0, 0, 1, 1);

    public bool Orthographic;

    /// <summary>Half the height of the visible area of an orthographic camera, in metres.</summary>
    public float OrthographicSize = 5;

    /// <summary>The vertical field of view in degrees.</summary>
    public float FieldOfView = 60;

    /// <summary>The horizontal field of view in degrees. Setting it changes `FieldOfView` according to the current
    /// aspect ratio.</summary>
    public float HorizontalFieldOfView
    {
        get => ToDegrees(HalfHeightAtOneMetre * Aspect);
        set => FieldOfView = ToDegrees(MathF.Tan(value * MathF.PI / 360) / Aspect);
    }
    public float NearPlane = 0.3f, FarPlane = 1000;

    public ClearFlags ClearFlags;

    /// <summary>The background colour: red, green, blue and opacity.</summary>
    public Vector4 Background = new(0, 0, 0, 1);

    /// <summary>The texture to draw into; null for the screen.</summary>
    public RenderTexture? Target;

    /// <summary>The size of the whole target in pixels. The viewport may cover only a part of it.</summary>
    public Vector2 TargetSize => Target.Alive() ? new(Target.Width, Target.Height) : Screen.Size;

    /// <summary>Called each time the camera has finished drawing.</summary>
    [State] public Action<Camera>? onDrawn;

    /// <summary>The viewport's width divided by its height.</summary>
    public float Aspect
    {
        get
        {
            var size = TargetSize * new Vector2(Viewport.Z, Viewport.W);
            return size.X > 0 && size.Y > 0 ? size.X / size.Y : 1;
        }
    }

    public bool Sees(int layer) => (CullingMask & 1 << layer) != 0;

    internal bool IsTooFar(ModelRenderer r)
    {
        var distance = r.Object.Layer < LayerDistances.Length ? LayerDistances[r.Object.Layer] : 0;
        if (r.DrawDistance > 0 && !Orthographic && (distance <= 0 || r.DrawDistance < distance))
            distance = r.DrawDistance;
        if (distance <= 0)
            return false;
        var (eye, box) = (Transform.Position, r.WorldBounds);
        return Vector3.Distance(eye, Vector3.Clamp(eye, box.Min, box.Max)) > distance;
    }

    public Matrix4x4 WorldToCamera
    {
        get
        {
            var turn = Quaternion.Conjugate(Transform.Rotation);
            var view = Matrix4x4.CreateFromQuaternion(turn);
            view.Translation = Vector3.Transform(-Transform.Position, turn);
            return view;
        }
    }

    /// <summary>Transforms from camera space to OpenGL's clip space, in which depth ranges from -1 to 1.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            var depthRange = FarPlane - NearPlane;
            if (Orthographic)
                return new Matrix4x4
                {
                    M11 = 1 / (OrthographicSize * Aspect), M22 = 1 / OrthographicSize, M33 = 2 / depthRange,
                    M43 = -(FarPlane + NearPlane) / depthRange, M44 = 1
                };
            var zoom = 1 / HalfHeightAtOneMetre;
            return new Matrix4x4
            {
                M11 = zoom / Aspect, M22 = zoom, M33 = (FarPlane + NearPlane) / depthRange, M34 = 1,
                M43 = -2 * FarPlane * NearPlane / depthRange
            };
        }
    }

    public Matrix4x4 WorldToClip => WorldToCamera * Projection;

    static float ToDegrees(float halfAtOneMetre) => MathF.Atan(halfAtOneMetre) * 360 / MathF.PI;

    float HalfHeightAtOneMetre => MathF.Tan(FieldOfView * MathF.PI / 360);

    // Half the width and height of the visible area at this distance, in metres.
    Vector2 HalfSize(float distance)
    {
        var height = Orthographic ? OrthographicSize : HalfHeightAtOneMetre * distance;
        return new(height * Aspect, height);
    }

    public Vector3 WorldToViewport(Vector3 point)
    {
        var seen = Vector3.Transform(point - Transform.Position, Quaternion.Conjugate(Transform.Rotation));
        // avoid a division by zero for points at the camera's own depth
        var half = HalfSize(seen.Z == 0 ? float.Epsilon : seen.Z);
        return new(seen.X / half.X / 2 + 0.5f, seen.Y / half.Y / 2 + 0.5f, seen.Z);
    }

    public Vector3 ViewportToWorld(Vector3 point)
    {
        var half = HalfSize(point.Z);
        return Transform.Position + Vector3.Transform(new Vector3((point.X * 2 - 1) * half.X, (point.Y * 2 - 1) * half.Y,
            point.Z), Transform.Rotation);
    }

    public Vector3 WorldToScreen(Vector3 point) => ViewportToScreen(WorldToViewport(point));
    public Vector3 ScreenToWorld(Vector3 point) => ViewportToWorld(ScreenToViewport(point));

    public Vector3 ViewportToScreen(Vector3 point)
    {
        var size = TargetSize;
        return new((Viewport.X + point.X * Viewport.Z) * size.X, (Viewport.Y + point.Y * Viewport.W) * size.Y, point.Z);
    }

    public Vector3 ScreenToViewport(Vector3 point)
    {
        var size = TargetSize;
        return new((point.X / size.X - Viewport.X) / Viewport.Z, (point.Y / size.Y - Viewport.Y) / Viewport.W, point.Z);
    }

    /// <summary>The ray from the near plane through a pixel into the world.</summary>
    public Ray ScreenRay(Vector2 pixel)
    {
        var near = ScreenToWorld(new(pixel, NearPlane));
        return new(near, Vector3.Normalize(ScreenToWorld(new(pixel, NearPlane + 1)) - near));
    }

    protected override void OnEnabled()
    {
        enabled.Add(this);
        sorted = false;
    }

    protected override void OnDisabled() => enabled.Remove(this);

    // An insertion sort, which keeps the order of cameras with equal depth. List.Sort doesn't.
    static void Sort()
    {
        for (var i = 1; i < enabled.Count; i++)
        {
            var camera = enabled[i];
            var to = i;
            for (; to > 0 && enabled[to - 1].depth > camera.depth; to--)
                enabled[to] = enabled[to - 1];
            enabled[to] = camera;
        }
        sorted = true;
    }
}
