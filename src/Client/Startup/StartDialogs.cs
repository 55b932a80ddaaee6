namespace Larkfield;

/// <summary>The dialogs that the title and the server's scene bring along: the popups of the game come later, with the
/// content.</summary>
static class StartDialogs
{
    public static bool IsShown(this SceneObject? dialog) => dialog.Alive() && dialog.ActiveInHierarchy;
    public static PopupConfirmHandler Handler(this SceneObject? dialog) => dialog!.GetComponent<PopupConfirmHandler>()!;

    /// <summary>Makes the action of a button: it closes the dialog, and only then runs the callback, which may ask the
    /// next question.</summary>
    public static Action Closing(this SceneObject dialog, Action? then) => () =>
    {
        dialog.SetActive(false);
        then?.Invoke();
    };
}
