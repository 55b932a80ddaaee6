namespace Larkfield;

/// <summary>Helper methods for the dialogs of the title and server screens. These scenes contain their own dialogs,
/// because the game's popups aren't loaded yet.</summary>
static class StartDialogs
{
    public static bool IsShown(this SceneObject? dialog) => dialog.Alive() && dialog.ActiveInHierarchy;
    public static PopupConfirmHandler Handler(this SceneObject? dialog) => dialog!.GetComponent<PopupConfirmHandler>()!;

    /// <summary>Creates the action for a button. It closes the dialog before calling `then`, because that may open the
    /// dialog again.</summary>
    public static Action Closing(this SceneObject dialog, Action? then) => () =>
    {
        dialog.SetActive(false);
        then?.Invoke();
    };
}
