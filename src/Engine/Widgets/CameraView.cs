using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Displays a camera's image in the `TextureWidget` on this object. The image always has the widget's size on
/// screen, even after the window was resized.</summary>
public sealed class CameraView : Component
{
    public Camera? eye;

    /// <summary>The image's resolution relative to the screen, per axis. A value of 2 smooths the edges of
    /// models.</summary>
    public float oversampling = 1;

    RenderTexture? picture;

    protected override void OnEnabled()
    {
        Fit();
        if (picture.Alive())
            eye!.Target = picture;   // Another view may have used this camera meanwhile.
    }

    protected override void OnLateUpdate() => Fit();
    protected override void OnDestroyed() => picture.OrNull()?.Destroy();

    void Fit()
    {
        if (!eye.Alive() || GetComponent<TextureWidget>() is not { } widget)
            return;
        var pixels = Vector2.Max(new Vector2(widget.width, widget.height) * oversampling / UIRoot.PixelSize, Vector2.One);
        var (width, height) = ((int)pixels.X, (int)pixels.Y);
        if (picture.Alive() && picture.Width == width && picture.Height == height)
            return;
        picture.OrNull()?.Destroy();
        widget.mainTexture = eye.Target = picture = new(Name, width, height);
    }
}
