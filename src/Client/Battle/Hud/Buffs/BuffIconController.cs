namespace Larkfield;

/// <summary>Has its row laid out again when a buff is added or removed.</summary>
public class BuffIconController : Component
{
    protected override void OnEnabled() => Reposition();
    protected override void OnDisabled() => Reposition();

    void Reposition() => Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(false);
}
