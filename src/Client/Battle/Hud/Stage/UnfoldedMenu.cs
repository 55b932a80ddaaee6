namespace Larkfield;

/// <summary>Marks the menu that unfolds below the top row of the HUD, where tall announcements also appear.</summary>
public class UnfoldedMenu : Component
{
    static UnfoldedMenu? last;

    internal static bool IsInView => last is { IsActiveAndEnabled: true };

    protected override void OnEnabled() => last = this;
}
