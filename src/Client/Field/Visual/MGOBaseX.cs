using System.Numerics;

namespace Larkfield;

/// <summary>Puts an instance of a prefab, such as an effect or a text, into the field and connects its widgets to a
/// unit. At the end, the instance goes back to `prefabMgr`.</summary>
public abstract class MGOBaseX(IBattlePrefabMgr prefabMgr) : IMGOInstance
{
    /// <summary>To hide a prefab instance on the HUD, it is moved to this Z position.</summary>
    public const float HUD_HIDE_Z = -10000000;

    protected readonly IBattlePrefabMgr prefabMgr = prefabMgr;

    /// <summary>The holder object, which is the parent of the prefab instance `go`.</summary>
    public Transform? rtPos;

    /// <summary>The object created from the prefab of `prefabMgr`, or null while there is none.</summary>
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

    /// <summary>Creates an instance of the prefab and a parent object for it. `place` sets the position of this
    /// parent.</summary>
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

    /// <summary>Sets `hudRoot`, the parent of all prefab instances that appear in the HUD and not in the 3D field.
    /// Creates it if there is none.</summary>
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
