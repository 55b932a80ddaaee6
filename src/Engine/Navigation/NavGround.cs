namespace Larkfield.Engine;

/// <summary>Activates a level's navigation mesh while this component is enabled.</summary>
public sealed class NavGround : Component
{
    [field: Kept]
    public NavMesh? Mesh
    {
        get;
        set
        {
            field = value;
            Navigation.UseNewestGround();
        }
    }

    protected override void OnEnabled() => Navigation.Add(this);
    protected override void OnDisabled() => Navigation.Remove(this);
}
