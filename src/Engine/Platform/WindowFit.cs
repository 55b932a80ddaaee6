using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Decides where the picture lies in the window, and how many pixels are drawn. The picture takes the window's
/// shape as far as the interface allows; the rest of the window stays black.</summary>
sealed class WindowFit
{
    const float Narrowest = 16 / 9f, Widest = 2.4f;

    int windowWidth, windowHeight, givenWidth, givenHeight;
    float renderScale = 1;   // rendered pixels for each pixel of the window

    /// <summary>The part of the window that shows the picture, in the window's pixels.</summary>
    public PixelArea Picture { get; private set; }

    /// <summary>Adapts to the window's new size in pixels. The render size follows; if the game had set another one
    /// than the window's, it keeps that ratio.</summary>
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

    /// <summary>Centres the picture, as large as it fits. Called for each frame, for the game may change the render
    /// size at any time.</summary>
    public void Place()
    {
        var scale = Math.Min((float)windowWidth / Screen.Width, (float)windowHeight / Screen.Height);
        var pictureWidth = (int)MathF.Round(Screen.Width * scale);
        var pictureHeight = (int)MathF.Round(Screen.Height * scale);
        // The render size is rounded to whole pixels, so the picture may miss the window's edge by one of them. Then it
        // is stretched, instead of leaving a black line.
        var renderPixel = MathF.Ceiling(scale);
        pictureWidth = windowWidth - pictureWidth <= renderPixel ? windowWidth : pictureWidth;
        pictureHeight = windowHeight - pictureHeight <= renderPixel ? windowHeight : pictureHeight;
        Picture = new((windowWidth - pictureWidth) / 2, (windowHeight - pictureHeight) / 2, pictureWidth, pictureHeight);
    }

    Vector2 RenderPerWindow => Screen.Size / new Vector2(Picture.Width, Picture.Height);

    /// <summary>Turns a pixel of the window, counted from its top left, into one of the render size.</summary>
    public Vector2 ToRender(Vector2 point)
        => new Vector2(point.X - Picture.X, windowHeight - point.Y - Picture.Y) * RenderPerWindow;

    /// <summary>Turns a pixel of the render size into one of the window, counted from its top left.</summary>
    public Vector2 ToWindow(Vector2 pixel)
    {
        var point = pixel / RenderPerWindow;
        return new(point.X + Picture.X, windowHeight - point.Y - Picture.Y);
    }
}
