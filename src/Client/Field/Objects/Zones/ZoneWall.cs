namespace Larkfield;

/// <summary>An obstacle of a level that the server must know of. It is reported when it becomes active, and withdrawn
/// when it is switched off. Its size is that of the `NavObstacle` beside it.</summary>
public class ZoneWall : Component
{
    bool removedFromServer, check;

    // The object that names and places the wall; set once the wall has been reported.
    Transform? tr;

    /// <summary>Tells the wall whether the server has removed it already and needn't be asked.</summary>
    public void SetFromServer(bool fromServer) => removedFromServer = fromServer;

    protected override void OnEnabled() => LoadingController.AddLoadingDoneEvent(() => check = true);

    protected override void OnUpdate()
    {
        if (!check || !Object.Parent.Alive())
            return;
        check = false;
        var scene = KBattleScript.s_instance.OrNull();
        tr = FindTop(scene.OrNull()?.broot.OrNull()?.Name).Transform;
        var size = GetComponent<NavObstacle>().OrNull()?.Size ?? default;
        scene.OrNull()?.Send(new vq.CMsgCreateWall
        {
            Name = tr.Name,
            Pos = new(tr.LocalPosition),
            SizeX = (int)size.X,
            SizeY = (int)size.Z,
            RotY = (short)(Transform.Euler.Y * 10),
        });
    }

    // The ancestor right below the field's root, or else the topmost one.
    SceneObject FindTop(string? rootName)
    {
        var top = Object;
        while (top.Parent is { } parent && parent.Name != rootName)
            top = parent;
        return top;
    }

    protected override void OnDisabled()
    {
        if (tr.Alive() && !removedFromServer)
            KBattleScript.s_instance.OrNull()?.Send(new vq.CMsgRemoveWall { Name = tr.Name });
    }
}
