namespace Larkfield;

/// <summary>Debug component: keeps its object on the navigation mesh and marks where a straight walk to `target` is
/// blocked.</summary>
[UnusedHere]
public class NavHitTest : Component
{
    public Transform? target;
    [State] public SceneObject? go;

    protected override void OnUpdate()
    {
        if (!target.Alive())
        {
            Enabled = false;
            return;
        }
        Transform.Position = KBattleScript.StickToGround(Transform.Position);
        if (!Navigation.Raycast(Transform.Position, KBattleScript.StickToGround(target.Position), out var blocked))
            return;
        if (!go.Alive())
            go = Shapes.Create(Shapes.Sphere);
        go.Transform.Position = blocked;
    }
}
