namespace Larkfield.Engine;

/// <summary>Draws all things of one kind for a camera, such as all widgets or all models. It is registered with
/// `Renderer.Add`.</summary>
public interface ICameraDrawable
{
    /// <summary>Kinds of lower order are drawn first: models at 0, widgets at 100.</summary>
    int Order { get; }

    /// <summary>Whether it tests or writes depth. What is simply drawn from back to front saves time without
    /// it.</summary>
    bool NeedsDepth => true;

    /// <summary>Draws into pictures of its own what `Draw` needs, such as shadows. It comes before anything is drawn into
    /// the camera's picture, for in software each change of the picture costs a wait for all drawing threads.</summary>
    void Prepare(Camera camera, Renderer renderer) { }

    /// <summary>Draws what is on the layers that the camera sees. Sets all states of the graphics library that it
    /// relies on, but leaves the viewport alone and stays within `renderer.Area`.</summary>
    void Draw(Camera camera, Renderer renderer);

    /// <summary>Adds all that its picture depends on to `look`, so that a frame that would look like the last one need
    /// not be drawn. False when it may look different in each frame.</summary>
    bool TryDescribe(Camera camera, ref HashCode look) => false;
}
