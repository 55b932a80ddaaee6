namespace Larkfield;

/// <summary>Closes the gap in its row when a buff comes or goes.</summary>
public class BuffIconController : Component
{
    protected override void OnEnabled() => Reposition();
    protected override void OnDisabled() => Reposition();

    void Reposition() => Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(false);
}
