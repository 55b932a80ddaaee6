namespace Larkfield.Engine;

/// <summary>Draws everything of one kind for a camera, such as all widgets or all models. Register it with
/// `Renderer.Add`.</summary>
public interface ICameraDrawable
{
    /// <summary>The drawing order, lowest first: 0 for models, 100 for widgets.</summary>
    int Order { get; }

    /// <summary>Whether drawing uses the depth buffer. If not, the renderer needn't clear it.</summary>
    bool NeedsDepth => true;

    /// <summary>Draws into other render targets, such as shadow maps. Called before the camera's image is begun,
    /// because switching targets in between is slow in software rendering.</summary>
    void Prepare(Camera camera, Renderer renderer) { }

    /// <summary>Draws everything on the layers that the camera sees. It must set all OpenGL state that it relies on,
    /// leave the viewport unchanged and stay within `renderer.Area`.</summary>
    void Draw(Camera camera, Renderer renderer);

    /// <summary>Adds everything that affects the image to the hash `look`, so that an unchanged frame needn't be drawn
    /// again. Returns false if the image may change each frame.</summary>
    bool TryDescribe(Camera camera, ref HashCode look) => false;
}
