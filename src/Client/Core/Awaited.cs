namespace Larkfield;

// What this folder calls of classes that are being built elsewhere. Each goes when the real one arrives.

/// The progress bar that is telling of its change, and labels, as the widgets will give them.
static class CurrentBar
{
    /// None outside a bar's change event.
    public static float? Value;
    public static Action<SceneObject, string> ShowIn = (label, text) => { };
}
