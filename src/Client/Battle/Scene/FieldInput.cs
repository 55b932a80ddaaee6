namespace Larkfield;

/// <summary>Keyboard and mouse wheel input for the HUD and the field. They receive none while a text field, dialog or
/// screen is in front. Clicks aren't handled here, because the widget under the pointer takes them.</summary>
public static class FieldInput
{
    /// <summary>Whether the keyboard and mouse wheel control the field. False while a text field, a dialog, a screen or
    /// the loading screen is in front of it.</summary>
    public static bool IsOpen
        => Screen.TextInput == null && !PopupManager.IsFieldCovered && !PublisherPage.IsAnyOpen && MainSceneItem.IsHome()
            && !LoadingController.GetActiveLoadingController() && !PopupManager.IsActiveLoadingPopup();

    public static bool IsHeld(Key key) => Input.IsHeld(key) && IsOpen;
    public static bool WentDown(Key key) => Input.WentDown(key) && IsOpen;

    /// <summary>The notches that the wheel has turned in this frame, forwards positive; 0 over a widget.</summary>
    public static float Wheel => Input.Wheel.Y != 0 && IsOpen && !Pointers.Hovered.Alive() ? Input.Wheel.Y : 0;
}
