using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Calculates the area of the window that shows the game, and the render size. The game's aspect ratio follows
/// the window within the limits that the UI supports; the rest of the window stays black.</summary>
sealed class WindowFit
{
    const float Narrowest = 16 / 9f, Widest = 2.4f;

    int windowWidth, windowHeight, givenWidth, givenHeight;
    float renderScale = 1;   // rendered pixels per window pixel

    /// <summary>The area of the window that shows the game, in window pixels.</summary>
    public PixelArea Picture { get; private set; }

    /// <summary>Adapts the picture to a new window size in pixels. If the game renders at a higher or lower resolution
    /// than the window's, keeps that ratio.</summary>
    public void Resize(int width, int height)
    {
        if (givenHeight != 0 && (Screen.Width != givenWidth || Screen.Height != givenHeight))
            renderScale = (float)Screen.Height / Picture.Height;
        (windowWidth, windowHeight) = (width, height);
        var pictureWidth = Math.Min(width, height * Widest);
        var pictureHeight = Math.Min(height, pictureWidth / Narrowest);
        Screen.FullSize = new(pictureWidth, pictureHeight);
        Screen.SetSize((int)MathF.Round(pictureWidth * renderScale), (int)MathF.Round(pictureHeight * renderScale));
        (givenWidth, givenHeight) = (Screen.Width, Screen.Height);
        Place();
    }

    /// <summary>Centres the game's image in the window and makes it as large as possible. Called each frame, because
    /// the game can change its resolution at any time.</summary>
    public void Place()
    {
        var scale = Math.Min((float)windowWidth / Screen.Width, (float)windowHeight / Screen.Height);
        var pictureWidth = (int)MathF.Round(Screen.Width * scale);
        var pictureHeight = (int)MathF.Round(Screen.Height * scale);
        // Because the render size is rounded, the image may leave a gap at the window's edge, up to one rendered pixel
        // wide. Then stretch the image to avoid a black line.
        var renderPixel = MathF.Ceiling(scale);
        pictureWidth = windowWidth - pictureWidth <= renderPixel ? windowWidth : pictureWidth;
        pictureHeight = windowHeight - pictureHeight <= renderPixel ? windowHeight : pictureHeight;
        Picture = new((windowWidth - pictureWidth) / 2, (windowHeight - pictureHeight) / 2, pictureWidth, pictureHeight);
    }

    Vector2 RenderPerWindow => Screen.Size / new Vector2(Picture.Width, Picture.Height);

    /// <summary>Converts a window position, measured from the top left, to a position in the rendered image.</summary>
    public Vector2 ToRender(Vector2 point)
        => new Vector2(point.X - Picture.X, windowHeight - point.Y - Picture.Y) * RenderPerWindow;

    /// <summary>Converts a position in the rendered image to a window position, measured from the top left.</summary>
    public Vector2 ToWindow(Vector2 pixel)
    {
        var point = pixel / RenderPerWindow;
        return new(point.X + Picture.X, windowHeight - point.Y - Picture.Y);
    }
}
