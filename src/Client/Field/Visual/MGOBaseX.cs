using System.Numerics;

namespace Larkfield;

/// <summary>An attached template instance inside a holder object. It gets the instance from a template manager, binds
/// its hero widgets to a unit and gives it back at the end.</summary>
public abstract class MGOBaseX(IBattlePrefabMgr prefabMgr) : IMGOInstance
{
    /// <summary>The depth of screen-space instances that must not be seen.</summary>
    public const float HUD_HIDE_Z = -10000000;

    protected readonly IBattlePrefabMgr prefabMgr = prefabMgr;

    /// <summary>The object that holds the instance.</summary>
    public Transform? rtPos;

    /// <summary>The instance of the template, while there is one.</summary>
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

    /// <summary>Requests the instance. `place` positions its holder before `onCreated` is called.</summary>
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
            place(holder);   // first, so that the instance never wakes up at the origin of the field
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

    /// <summary>Finds the HUD's object for screen-space instances, or makes one.</summary>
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

    /// <summary>The position in the HUD for a point of the field; far outside if that is behind the camera or farther
    /// than `farthest`.</summary>
    protected static Vector3 OverField(Vector3 point, Camera mainCamera, Camera uiCamera, float farthest)
    {
        var onScreen = mainCamera.WorldToScreen(point);
        var place = uiCamera.ScreenToWorld(onScreen);
        return onScreen.Z < 0 || onScreen.Z > farthest ? place with { Z = HUD_HIDE_Z } : place;
    }
}
