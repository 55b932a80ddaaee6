namespace Larkfield;

/// <summary>The menu that unfolds below the top row of the HUD, where tall announcements and the target's life bar also
/// appear. It folds when the player opens a window from it.</summary>
public class UnfoldedMenu : Component
{
    static UnfoldedMenu? last;

    public Toggle? toggle;

    double unfoldedAt;

    internal static bool IsInView => last is { IsActiveAndEnabled: true };

    /// <summary>Whether the player has just unfolded the menu, so that he is probably about to choose from it.</summary>
    internal static bool IsBeingRead => IsInView && Clock.GameTime - last!.unfoldedAt < TimeToRead;
    const double TimeToRead = 5;

    protected override void OnEnabled() => (last, unfoldedAt) = (this, Clock.GameTime);

    internal void Fold() => toggle.OrNull()?.Set(false);
}
