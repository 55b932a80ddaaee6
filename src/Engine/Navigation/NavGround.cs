namespace Larkfield.Engine;

/// <summary>Puts a level's navigation mesh into use while it is enabled.</summary>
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
