using System.Numerics;

namespace Larkfield;

// --- Components that fit their objects to the screen when they are shown

/// <summary>Scales a quad in front of the UI camera so that it fills the screen, keeping the proportions of its
/// image.</summary>
[UnusedHere]
public class VLResizeQuad : Component
{
    /// <summary>The size of the quad's image, which determines its proportions.</summary>
    public Vector2 StandardResolution = new(2560, 1440);

    /// <summary>Whether to stretch the quad to the screen's width or height, ignoring the proportions.</summary>
    public bool Stretch_Width, Stretch_Height;

    protected override void OnEnabled()
    {
        var shape = StandardResolution.X / StandardResolution.Y;
        var seen = Vector2.One;
        foreach (var camera in Camera.All)
            if (camera.Sees(MotiveConst.LAYER_UI))
                seen = SeenBy(camera);
        var (width, height) = (seen.X, seen.Y);
        var isWide = Screen.Size.X / Screen.Size.Y >= shape;
        var size = (Stretch_Width, Stretch_Height) switch
        {
            (true, true) => seen,
            (true, false) => new(width, width / shape),
            (false, true) => new(height * shape, height),
            _ => isWide ? new(width, width / shape) : new(height * shape, height),
        };
        var around = Object.Parent.Alive() ? Object.Parent.Transform.WorldScale : Vector3.One;
        Transform.LocalScale = new(size.X / around.X, size.Y / around.Y, 1);
    }

    static Vector2 SeenBy(Camera camera)
    {
        var way = camera.ViewportToWorld(Vector3.Zero) - camera.ViewportToWorld(new(1, 1, 0));
        var size = camera.OrthographicSize;
        if (camera.Object.GetComponent<IPhoneXCam>() is { } tall)
            size = tall.GetOrhSize(size);
        return new Vector2(Math.Abs(way.X), Math.Abs(way.Y)) * size;
    }
}

/// <summary>Resizes an image or a collider to the size of the screen.</summary>
[UnusedHere]
public class VLResizeImage : Component
{
    public enum ResizeType { FULL_SCREEN, WIDTH, HEIGHT, HEIGHT_PADDING }

    public ResizeType resizeType;

    /// <summary>Whether to stretch the image to the exact size of the screen. If false, it keeps its proportions and
    /// may extend beyond the screen.</summary>
    public bool IsStretch = true;
    public int Padding;

    protected override void OnEnabled() => ReEnable();

    public void ReEnable()
    {
        if (GetComponentAbove<UIRoot>() is not { } root)
            return;
        var size = Screen.Size * root.PixelSizeAdjustment;
        if (IsStretch)
            StretchCollider(size);
        else if (size.X / root.manualWidth is var across && size.Y / root.manualHeight is var up && across > up)
            size.Y *= across;
        else
            size.X *= size.Y / root.manualHeight;
        var widget = Object.GetComponent<Widget>();
        size = Choose(size, widget.Alive() ? widget.LocalSize : new(Transform.LocalScale.X, Transform.LocalScale.Y));
        if (widget.Alive())
            widget.SetSize(size.X, size.Y);
        else
            Transform.LocalScale = new(size, 1);
    }

    void StretchCollider(Vector2 size)
    {
        if (GetComponentAbove<BoxCollider>() is { } collider)
            collider.size = new(size, 0);
    }

    Vector2 Choose(Vector2 screen, Vector2 own) => resizeType switch
    {
        ResizeType.WIDTH => new(screen.X, own.Y),
        ResizeType.HEIGHT => new(own.X, screen.Y),
        ResizeType.HEIGHT_PADDING => new(own.X, screen.Y - Padding),
        _ => screen,
    };
}

static class PersistentRoot
{
    /// <summary>The scale of the UI root, relative to its scale on a screen with a height of 720.</summary>
    public static Vector3? RelativeScale
        => MainDataManager.getUIRootTransform() is { } root && root.Alive() ? root.LocalScale * 360 : null;
}

/// <summary>Gives its object the same scale as the rest of the user interface.</summary>
[UnusedHere]
public class VLResizeUIObject : Component
{
    protected override void OnEnabled()
    {
        if (PersistentRoot.RelativeScale is { } scale)
            Transform.LocalScale = scale;
    }
}

[UnusedHere]
public class VLResizeBoxColliderY : Component
{
    protected override void OnCreated()
    {
        if (PersistentRoot.RelativeScale is { } scale && Object.GetComponent<BoxCollider>() is { } collider)
            collider.size = collider.size with { Y = collider.size.Y / scale.Y };
    }
}
