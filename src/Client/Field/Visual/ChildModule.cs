namespace Larkfield;

/// <summary>An instance of a prefab that is attached to a pivot of a visual object and follows it.</summary>
public sealed class ChildModule(IBattlePrefabMgr prefabMgr, ZManagedGameObjectBase mgo, string defaultPivot)
    : MGOBaseX(prefabMgr), IMGOModule
{
    // Turns an attached prefab instance like the field's camera, so that it faces the viewer.
    sealed class LookAtCameraXMOD(ChildModule mod, IKBattleScript script) : ILateUpdateModule
    {
        public bool LateUpdate()
        {
            if (!script.Alive() || !mod.go.Alive() || !script.mainCamera.Alive())
                return false;
            mod.go.Transform.Rotation = script.mainCamera.Transform.Rotation;
            return true;
        }
    }

    // Keeps a widget on the HUD above the pivot in the field to which it belongs.
    sealed class HUDXMOD(ChildModule mod, Transform followTo, Camera mainCamera, Camera uiCamera) : ILateUpdateModule
    {
        const float FarthestShown = 70;

        public bool LateUpdate()
        {
            if (!mainCamera.Alive() || !uiCamera.Alive() || !mod.go.Alive() || !followTo.Alive())
                return false;
            // This HUD element isn't hidden together with the object that it follows. Move it out of view instead.
            var farthest = followTo.Object.ActiveInHierarchy ? FarthestShown : float.NegativeInfinity;
            mod.go.Transform.Position = OverField(followTo.Position, mainCamera, uiCamera, farthest);
            return true;
        }
    }

    readonly Queue<ILateUpdateModule> modules = [];

    public void OnVisibleObject(bool visible)
    {
        if (visible)
        {
            Show();
            return;
        }
        ClearGameObject();
        while (modules.TryDequeue(out var module))
            mgo.manager.OrNull()?.UnregisterLateUpdateModule(module);
    }

    void Show()
    {
        if (go.Alive() || mgo.IsHide || !mgo.IsRealized
            || mgo.FindPivot(prefabMgr.GetPivotAt(defaultPivot)).OrNull() is not { } parent)
            return;
        var scene = (mgo.manager as IKBattleScript).OrNull();
        if (!prefabMgr.isUILayer)
            CreateGameObject2(holder => holder.SetParent(parent.Object));
        else if (scene.Alive())
            CreateGameObject2(_ => FollowOnScreen(scene, parent));
        if (go.Alive() && scene.Alive() && scene.mainCamera.Alive() && go.GetComponent<LookAtCamera>() is { } facing)
        {
            facing.Enabled = false;
            modules.Enqueue(new LookAtCameraXMOD(this, scene));
        }
        foreach (var module in modules)
            mgo.manager.OrNull()?.RegisterLateUpdateModule(module);
    }

    void FollowOnScreen(IKBattleScript scene, Transform pivot)
    {
        if (scene.mainCamera.Alive() && UICamera is { } uiCamera)
            modules.Enqueue(new HUDXMOD(this, pivot, scene.mainCamera, uiCamera));
    }

    public override void setEnd()
    {
        OnVisibleObject(false);
        base.setEnd();
        mgo.RemoveModule(this);
    }
}
