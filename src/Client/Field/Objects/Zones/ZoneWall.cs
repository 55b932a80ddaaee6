namespace Larkfield;

/// <summary>An obstacle that the server also needs to know. It is reported to the server when enabled and removed there
/// when disabled. The `NavObstacle` on the same object defines its size.</summary>
[UnusedHere]
public class ZoneWall : Component
{
    bool removedFromServer, check;

    // The object whose name identifies the wall to the server. Null until the client has reported the wall.
    Transform? tr;

    /// <summary>Sets whether the server has already removed this wall. If so, the client doesn't ask the server to
    /// remove it.</summary>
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

    // Returns the ancestor directly below the object named `rootName`, or the topmost ancestor if there is none.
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
