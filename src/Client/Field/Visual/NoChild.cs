using System.Numerics;

namespace Larkfield;

/// <summary>A visual object that stays where it was created, instead of moving with a unit.</summary>
public sealed class NoChild : MGOBaseX
{
    /// <summary>Creates the object at the position `pos`, relative to `root`.</summary>
    public NoChild(Transform? root, IBattlePrefabMgr mgr, Vector3 pos) : base(mgr)
    {
        CreateGameObject2(holder =>
        {
            holder.SetParent(root.OrNull()?.Object);
            holder.Transform.LocalPosition = pos;
        });
    }
}

/// <summary>A UI object, such as a text, that is shown above a fixed point in the field.</summary>
public sealed class NoChildHUD : MGOBaseX, ILateUpdateModule
{
    readonly Camera mainCamera, uiCamera;
    readonly Vector3 followPos;

    public NoChildHUD(IKBattleScript bs, IBattlePrefabMgr mgr, Vector3 followPos, Camera mainCamera, Camera uiCamera)
        : base(mgr)
    {
        (this.mainCamera, this.uiCamera, this.followPos) = (mainCamera, uiCamera, followPos);
        CreateGameObject2(holder =>
        {
            holder.Transform.Position = OverField(followPos, mainCamera, uiCamera, float.PositiveInfinity);
            bs.RegisterLateUpdateModule(this);
        });
    }

    public bool LateUpdate()
    {
        if (!rtPos.Alive() || !go.Alive() || !mainCamera.Alive() || !uiCamera.Alive())
        {
            setEnd();   // the attached instance has been destroyed, so remove the object that holds it
            return false;
        }
        rtPos.Position = OverField(followPos, mainCamera, uiCamera, float.PositiveInfinity);
        return true;
    }
}
