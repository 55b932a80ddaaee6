using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The size in which the game is rendered. The result is stretched to the size of the window.</summary>
public static class Screen
{
    /// <summary>The height for which UI layouts are designed.</summary>
    public const float VirtualHeight = 720;

    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;
    public static Vector2 Size => new(Width, Height);

    /// <summary>The size in pixels of the display that contains the window, or null without a display.</summary>
    public static Vector2? Display { get; set; }

    /// <summary>The render size that matches the window's pixels exactly, or null without a window.</summary>
    public static Vector2? FullSize { get; internal set; }

    /// <summary>Raised when the render size has changed.</summary>
    public static event Action? Resized;

    public static void SetSize(int width, int height)
    {
        if (width < 1 || height < 1 || width == Width && height == Height)
            return;
        (Width, Height) = (width, height);
        Guard.Tell(Resized, listener => listener());
    }

    /// <summary>The area of the focused text field, or null if there is none. An input method opens its window next to
    /// it.</summary>
    public static TextInputArea? TextInput { get; set; }

    /// <summary>The system's clipboard, or a substitute in memory when there is no window.</summary>
    public static IClipboard Clipboard { get; set; } = new MemoryClipboard();

    sealed class MemoryClipboard : IClipboard
    {
        public string Text { get; set; } = "";
    }
}

/// <summary>The area in which text is being typed, used to place the window of an input method. In pixels of the render
/// size, from the bottom left. `Context` identifies what the input method composes for: it forgets the unfinished syllable
/// when a new text has another context.</summary>
public sealed record TextInputArea(Vector2 Position, Vector2 Size, object? Context = null);

public interface IClipboard
{
    string Text { get; set; }
}
