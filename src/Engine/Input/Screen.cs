using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The size that the game renders in. The window stretches the picture to its own size.</summary>
public static class Screen
{
    /// <summary>The height that interface layouts are made for.</summary>
    public const float VirtualHeight = 720;

    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;
    public static Vector2 Size => new(Width, Height);

    /// <summary>The pixels of the display that the window stands on. None without a display.</summary>
    public static Vector2? Display { get; set; }

    /// <summary>The render size that fills the window pixel for pixel. None without a window.</summary>
    public static Vector2? FullSize { get; internal set; }

    /// <summary>The render size changed.</summary>
    public static event Action? Resized;

    public static void SetSize(int width, int height)
    {
        if (width < 1 || height < 1 || width == Width && height == Height)
            return;
        (Width, Height) = (width, height);
        Guard.Tell(Resized, listener => listener());
    }

    /// <summary>The area of the focused text field, beside which an input method opens its window; null without
    /// one.</summary>
    public static TextInputArea? TextInput
    {
        get => textInput;
        set
        {
            textInput = value;
            if (value == null)
                FieldsLeft++;
        }
    }

    static TextInputArea? textInput;

    /// <summary>Counts how often a field lost the focus, also when another one took it in the same frame.</summary>
    internal static int FieldsLeft { get; private set; }

    /// <summary>The system's clipboard; in memory without a window.</summary>
    public static IClipboard Clipboard { get; set; } = new MemoryClipboard();

    sealed class MemoryClipboard : IClipboard
    {
        public string Text { get; set; } = "";
    }
}

/// <summary>Where a text is being typed, for the window of an input method. In pixels of the render size, from the
/// bottom left.</summary>
public sealed record TextInputArea(Vector2 Position, Vector2 Size);

public interface IClipboard
{
    string Text { get; set; }
}
