using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Where the picture lies in the window, and how large it is drawn. The picture takes the window's shape as
/// far as the interface suits it; what is left of the window stays black.</summary>
sealed class WindowFit
{
    const float Narrowest = 16 / 9f, Widest = 2.4f;

    int windowWidth, windowHeight, givenWidth, givenHeight;
    float share = 1;

    /// <summary>The part of the window that shows the picture, in the window's pixels.</summary>
    public PixelArea Picture { get; private set; }

    /// <summary>The window has this many pixels now. The render size follows, and keeps its share when the game asked
    /// for fewer pixels than the window has.</summary>
    public void Resize(int width, int height)
    {
        if (givenHeight != 0 && (Screen.Width != givenWidth || Screen.Height != givenHeight))
            share = (float)Screen.Height / Picture.Height;
        (windowWidth, windowHeight) = (width, height);
        var across = Math.Min(width, height * Widest);
        var up = Math.Min(height, across / Narrowest);
        Screen.FullSize = new(across, up);
        Screen.SetSize((int)MathF.Round(across * share), (int)MathF.Round(up * share));
        (givenWidth, givenHeight) = (Screen.Width, Screen.Height);
        Place();
    }

    /// <summary>Centres the picture, as large as its shape lets it be. The game may change the render size at any time.</summary>
    public void Place()
    {
        var scale = Math.Min((float)windowWidth / Screen.Width, (float)windowHeight / Screen.Height);
        var (across, up) = ((int)MathF.Round(Screen.Width * scale), (int)MathF.Round(Screen.Height * scale));
        // A render size is whole pixels, so it misses the window's shape by up to one of them: that is no reason for a bar.
        var renderPixel = MathF.Ceiling(scale);
        across = windowWidth - across <= renderPixel ? windowWidth : across;
        up = windowHeight - up <= renderPixel ? windowHeight : up;
        Picture = new((windowWidth - across) / 2, (windowHeight - up) / 2, across, up);
    }

    Vector2 RenderPerWindow => Screen.Size / new Vector2(Picture.Width, Picture.Height);

    /// <summary>From a pixel of the window, counted from its top left, to one of the render size.</summary>
    public Vector2 ToRender(Vector2 point)
        => new Vector2(point.X - Picture.X, windowHeight - point.Y - Picture.Y) * RenderPerWindow;

    /// <summary>From a pixel of the render size to one of the window, counted from its top left.</summary>
    public Vector2 ToWindow(Vector2 pixel)
    {
        var place = pixel / RenderPerWindow;
        return new(place.X + Picture.X, windowHeight - place.Y - Picture.Y);
    }
}
