using System.Numerics;

namespace Larkfield;

/// <summary>An instance that stays in the field where it was attached.</summary>
public sealed class NoChild : MGOBaseX
{
    /// <summary>Attaches an instance at a world position, so `root` must stand at the origin.</summary>
    public NoChild(Transform? root, IBattlePrefabMgr mgr, Vector3 pos) : base(mgr)
    {
        CreateGameObject2(holder =>
        {
            holder.SetParent(root.OrNull()?.Object);
            holder.Transform.LocalPosition = pos;
        });
    }
}

/// <summary>A screen-space instance that is kept over a fixed point of the field.</summary>
public sealed class NoChildHUD : MGOBaseX, ILateUpdateModule
{
    readonly Camera mainCamera, uiCamera;
    readonly Vector3 followPos;

    public NoChildHUD(IKBattleScript bs, IBattlePrefabMgr mgr, Vector3 followPos, Camera mainCamera, Camera uiCamera)
        : base(mgr)
    {
        (this.mainCamera, this.uiCamera, this.followPos) = (mainCamera, uiCamera, followPos);
        CreateGameObject2(_ => bs.RegisterLateUpdateModule(this));
    }

    public bool LateUpdate()
    {
        if (!rtPos.Alive() || !go.Alive() || !mainCamera.Alive() || !uiCamera.Alive())
        {
            setEnd();   // a floating text destroys itself, and its holder must not stay behind
            return false;
        }
        rtPos.Position = OverField(followPos, mainCamera, uiCamera, float.PositiveInfinity);
        return true;
    }
}
