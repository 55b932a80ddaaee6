namespace Larkfield;

/// <summary>The menu that unfolds below the top row of the HUD, where tall announcements and the target's life bar also
/// appear. It folds when the player opens a window from it.</summary>
public class UnfoldedMenu : Component
{
    static UnfoldedMenu? last;

    public Toggle? toggle;

    internal static bool IsInView => last is { IsActiveAndEnabled: true };

    protected override void OnEnabled() => last = this;

    internal void Fold() => toggle.OrNull()?.Set(false);
}
