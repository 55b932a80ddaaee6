using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Shows what a camera sees in the TextureWidget on its object. The camera's picture has the widget's size on
/// the screen, also after the window has changed.</summary>
public sealed class CameraView : Component
{
    public Camera? eye;

    /// <summary>Pixels of the picture for each of the screen, along one edge: 2 smooths the edges of models.</summary>
    public float oversampling = 1;

    RenderTexture? picture;

    protected override void OnEnabled() => Fit();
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
