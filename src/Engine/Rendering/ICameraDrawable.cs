namespace Larkfield.Engine;

/// A kind of thing that cameras draw, such as widgets or models: there is one of these a kind, not one an object.
/// Enters itself with `Renderer.Add`.
public interface ICameraDrawable
{
    /// Kinds of lower order are drawn first: models at 0, widgets at 100.
    int Order { get; }

    /// Whether it tests or writes depth. Flat things that lie in the order they are drawn save time without it.
    bool NeedsDepth => true;

    /// Draws what is on the layers that the camera sees. Sets all states of the graphics library that it relies on, but
    /// leaves the viewport alone and stays within `renderer.Area`.
    void Draw(Camera camera, Renderer renderer);
}
