using System.Numerics;

namespace Larkfield;

// Effects, bars and markers that are attached to the object's pivots.
public abstract partial class ZManagedGameObjectBase
{
    /// <summary>Stands for an effect, bar or marker that couldn't be created, so that callers needn't check for
    /// null.</summary>
    public sealed class Dummy : IMGOInstance
    {
        public bool isEnd => true;
        public void setEnd() { }
        public void SetUnit(ZUnitObject? unit) { }
        public void SetRotation(Quaternion q) { }
        public void SetOnCreate(Action<SceneObject>? onCreated) { }
    }

    public static readonly Dummy dummy = new();

    /// <summary>The parent of all prefab instances that are shown on the HUD, such as health bars.</summary>
    public static SceneObject? hudRoot;

    protected HashSet<IMGOModule>? modules;

    /// <summary>Attaches an instance of the manager's prefab at a pivot. With `asChild`, it follows the pivot.
    /// Otherwise it stays where the pivot is now.</summary>
    public IMGOInstance Insert3At(Transform? root, string? at, IBattlePrefabMgr mgr, bool asChild)
    {
        if (isEnd)
            return dummy;
        at ??= "";
        if (asChild)
        {
            var child = new ChildModule(mgr, this, at);
            AddModule(child);
            return child;
        }
        var pivot = FindPivot(mgr.GetPivotAt(at));
        if (!pivot.Alive())
            return dummy;
        if (!mgr.isUILayer)
            return new NoChild(root, mgr, new PivotPos(pivot, root).position);
        if (hudRoot.Alive() && hudRoot.ActiveInHierarchy && manager is IKBattleScript scene
            && scene.mainCamera.Alive() && MGOBaseX.UICamera is { } uiCamera)
            return new NoChildHUD(scene, mgr, pivot.Position, scene.mainCamera, uiCamera);
        return dummy;
    }

    public void AddModule(IMGOModule module)
    {
        (modules ??= []).Add(module);
        if (IsRealized)
            module.OnVisibleObject(true);
    }

    public void RemoveModule(IMGOModule module)
    {
        if (modules == null)
            return;
        modules.Remove(module);
        module.OnVisibleObject(false);
    }

    protected void ShowModules(bool visible)
    {
        if (modules is not { Count: > 0 })
            return;
        // iterate over a copy, because a callback may attach or end other modules
        foreach (var module in modules.ToArray())
            module.OnVisibleObject(visible);
    }

    void EndModules()
    {
        var attached = modules;
        modules = null;
        foreach (var module in attached ?? [])
            module.setEnd();
    }
}
