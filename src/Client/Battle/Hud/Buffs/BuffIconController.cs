namespace Larkfield;

/// <summary>Updates the layout of the parent grid when this buff icon appears or disappears.</summary>
[UnusedHere]
public class BuffIconController : Component
{
    protected override void OnEnabled() => Reposition();
    protected override void OnDisabled() => Reposition();

    void Reposition() => Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(false);
}
