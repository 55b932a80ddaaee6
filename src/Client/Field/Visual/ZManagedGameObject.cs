using System.Numerics;

namespace Larkfield;

/// <summary>A visual object whose model is a single prefab instance, such as a projectile, trap or pole. The model is
/// created when the object is first shown, and kept while it is hidden.</summary>
public class ZManagedGameObject : ZManagedGameObjectBase
{
    readonly IBattlePrefabMgr prefabMgr;
    Dictionary<string, Transform>? shortcutAt2;

    public ZManagedGameObject(string name, Transform? root, IBattlePrefabMgr prefabMgr, IVLObjectMaanger? manager,
        bool realized, bool simul) : base(name, root, manager, simul)
    {
        this.prefabMgr = prefabMgr;
        SetHide(!(realized || simul));
    }

    protected override void OnHideChanged()
    {
        if (!IsRealized)
            prefabMgr.GetInstantiated(Install);
    }

    void Install(SceneObject? instance)
    {
        if (!instance.Alive())
            return;
        if (isEnd || IsRealized)
        {
            prefabMgr.ReleaseInstantiated(instance);
            return;
        }
        if (simul)
            instance.SetLayerBelow(MotiveConst.LAYER_UI_UNIT);
        SetRealized(instance);
    }

    protected override void ReleaseInstantiated(SceneObject model) => prefabMgr.ReleaseInstantiated(model);

    protected override void BuildShortCutAt()
    {
        foreach (var shortcut in gameObject!.GetComponentsBelow<ShortCutAtBase>(includeInactive: true))
            shortcut.AddPivotsTo(ref shortcutAt2);
    }

    /// <summary>Finds a position in the model by name: first among the positions named by `ShortCutAtBase` components,
    /// then as the path of an object. If there is none, returns the model's centre or else the object itself.</summary>
    public override Transform? FindPivot(string at)
    {
        if (!rt.Alive())
            return null;
        return shortcutAt2.Find(at).OrNull() ?? gameObject.FindPlace(at).OrNull()
            ?? shortcutAt2.Find("Pivot_Center").OrNull() ?? rtActive;
    }
}

/// <summary>A herb that can be gathered. It can be targeted like a unit.</summary>
public sealed class ZManagedHerbalObject(string name, uint objId, int mobIDX, Transform? root, IBattlePrefabMgr prefabMgr,
    IVLObjectMaanger? manager, bool realized, bool simul)
    : ZManagedGameObject(name, root, prefabMgr, manager, realized, simul), ITargetableObject, IDisplayPosition
{
    public uint getId => objId;
    public int mobIdx => mobIDX;
    public Vector3 displayPosition => currentPosition;
}
