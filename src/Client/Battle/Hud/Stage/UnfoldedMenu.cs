namespace Larkfield;

/// <summary>The menu that unfolds below the top row of the HUD, where tall announcements and the target's life bar also
/// appear. It folds when a window over it closes.</summary>
public class UnfoldedMenu : Component
{
    static UnfoldedMenu? last;

    public Toggle? toggle;

    internal static bool IsInView => last is { IsActiveAndEnabled: true };

    protected override void OnEnabled()
    {
        last = this;
        PopupManager.onPopupClose += Fold;
    }

    protected override void OnDisabled() => PopupManager.onPopupClose -= Fold;

    void Fold() => toggle.OrNull()?.Set(false);
}
