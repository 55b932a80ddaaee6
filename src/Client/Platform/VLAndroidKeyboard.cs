namespace Larkfield;

/// <summary>The on-screen keyboard of a phone. It never opens on a desktop, so its settings have no effect
/// there.</summary>
public static class SoftKeyboard
{
    public enum InputMode { AdjustPan, AdjustResize }

    public const int TypePersonName = 96;

    public static bool IsInstalled { get; private set; }
    public static bool IsOpen => false;

    /// <summary>Whether to hide the text field that a phone shows above its on-screen keyboard.</summary>
    public static bool HidesInput { get; set; }
    public static bool FullScreenEditing { get; set; } = true;
    public static bool SuppressSuggestions { get; set; } = true;
    public static InputMode Mode { get; set; } = InputMode.AdjustResize;
    public static int TextTypeFlags { get; set; }
    public static int TextVariation { get; set; }

    public static void Install() => IsInstalled = true;
}

/// <summary>Configures the soft keyboard for entering names and chat messages.</summary>
public class VLAndroidKeyboard : SDKComponent
{
    public override void Init()
    {
        SoftKeyboard.Install();
        SoftKeyboard.FullScreenEditing = false;
        SoftKeyboard.SuppressSuggestions = false;
        SoftKeyboard.Mode = SoftKeyboard.InputMode.AdjustPan;
        SoftKeyboard.TextTypeFlags = 0;
        SoftKeyboard.TextVariation = SoftKeyboard.TypePersonName;
    }

    public bool IsOpen() => SoftKeyboard.IsOpen;
}
