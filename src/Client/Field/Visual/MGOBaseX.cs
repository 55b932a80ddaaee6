using System.Numerics;

namespace Larkfield;

/// <summary>An attached prefab instance with a holder object as its parent. Gets the instance from a prefab manager,
/// connects its widgets to a unit, and returns it to the manager at the end.</summary>
public abstract class MGOBaseX(IBattlePrefabMgr prefabMgr) : IMGOInstance
{
    /// <summary>To hide a prefab instance on the HUD, it is moved to this Z position.</summary>
    public const float HUD_HIDE_Z = -10000000;

    protected readonly IBattlePrefabMgr prefabMgr = prefabMgr;

    /// <summary>The parent object of the prefab instance.</summary>
    public Transform? rtPos;

    /// <summary>The current instance of the prefab, or null.</summary>
    public SceneObject? go;

    Action<SceneObject>? onCreated;
    Quaternion? q;
    ZUnitObject? unit;

    public bool isEnd { get; private set; }

    /// <summary>The camera that draws the HUD.</summary>
    internal static Camera? UICamera
    {
        get
        {
            var events = hudRoot.Alive() ? EventCamera.Find(hudRoot.Layer) : null;
            return (events.OrNull() ?? EventCamera.Main).OrNull()?.Camera;
        }
    }

    static ref SceneObject? hudRoot => ref ZManagedGameObjectBase.hudRoot;

    public void SetOnCreate(Action<SceneObject>? onCreated)
    {
        this.onCreated = onCreated;
        if (go.Alive())
            onCreated?.Invoke(go);
    }

    public void SetRotation(Quaternion q)
    {
        this.q = q;
        if (rtPos.Alive())
            rtPos.LocalRotation = q;
    }

    public void SetUnit(ZUnitObject? unit)
    {
        if (unit == this.unit)
            return;
        this.unit = unit;
        BindWidgets();
    }

    void BindWidgets()
    {
        if (!go.Alive() || unit == null)
            return;
        foreach (var widget in go.ActiveParts<XUIHeroElement>())
            widget.OnSetHero(unit);
    }

    public virtual void setEnd()
    {
        isEnd = true;
        ClearGameObject();
    }

    /// <summary>Puts an instance of the prefab into the scene. `place` sets the position of its parent
    /// object.</summary>
    protected void CreateGameObject2(Action<SceneObject> place)
    {
        if (isEnd)
            return;
        prefabMgr.GetInstantiated(instance =>
        {
            if (!instance.Alive())
                return;
            if (isEnd)
            {
                prefabMgr.ReleaseInstantiated(instance);
                return;
            }
            go = instance;
            var holder = MakeHolder(instance);
            // Place the holder before the instance becomes its child. Otherwise, the instance would be active at the
            // field's origin for a moment.
            place(holder);
            instance.SetParent(holder);
            BindWidgets();
            onCreated?.Invoke(instance);
        });
    }

    SceneObject MakeHolder(SceneObject instance)
    {
        var holder = new SceneObject(instance.Name + "_") { Layer = instance.Layer };
        if (MotiveConst.isUILayer(instance.Layer))
        {
            CreateHUDRoot(instance.Layer);
            holder.SetParent(hudRoot);
        }
        rtPos = holder.Transform;
        rtPos.LocalRotation = q ?? Quaternion.Identity;
        return holder;
    }

    protected void ClearGameObject()
    {
        if (go.Alive())
        {
            foreach (var widget in go.ActiveParts<XUIHeroElement>())
                widget.Clear();
            prefabMgr.ReleaseInstantiated(go);
        }
        go = null;
        if (rtPos.Alive())
            rtPos.Object.Destroy();
        rtPos = null;
    }

    /// <summary>Finds the HUD object that is the parent of all screen-space instances, or creates one.</summary>
    public static void CreateHUDRoot(int layer)
    {
        if (hudRoot.Alive())
            return;
        hudRoot = UIOnOffManager.FindObject("SHOW_HUD", "HUD");
        if (hudRoot.Alive())
            return;
        var root = UIRoot.All.LastOrDefault(r => r.Name == "UI Root (Main)").OrNull() ?? UIRoot.All.FirstOrDefault();
        hudRoot = new SceneObject("HUD", root.OrNull()?.Object) { Layer = layer };
    }

    /// <summary>Returns the HUD position above a point in the field. If the point is behind the camera or farther away
    /// than `farthest`, returns a position that isn't visible.</summary>
    protected static Vector3 OverField(Vector3 point, Camera mainCamera, Camera uiCamera, float farthest)
    {
        var onScreen = mainCamera.WorldToScreen(point);
        var place = uiCamera.ScreenToWorld(onScreen);
        return onScreen.Z < 0 || onScreen.Z > farthest ? place with { Z = HUD_HIDE_Z } : place;
    }
}
