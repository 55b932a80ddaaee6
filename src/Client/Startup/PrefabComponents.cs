/*
 * Creates templates under scene objects and switches the login layer on. VLPrefabLoader does its
 * work at the start or at the end of that frame, and passes its close action to the new popup;
 * AttachPrefab waits for a set delay, and ResourceLoader acts when showLoginLayer is called.
 */
using System.Collections;

namespace Larkfield;

/// <summary>Replaces the children of this object with a template when it starts.</summary>
[UnusedHere]
public class VLPrefabLoader : Component
{
    /// <summary>
    /// The numeric value is the index into `bundles`, so both lists must keep the same order. POPUP
    /// is 5 and selects `bundles[5]`, which is VLAssetManager.POPUP.
    /// </summary>
    public enum prefabType { RES, SOUNDSET, UNIT, PREFAB, MENU, POPUP, SLOT, QUEST_SCENE, TUTORIAL, PREF_UNIT, LUA, PREF_EFFECT }

    static readonly string[] bundles =
    [
        VLAssetManager.RES, VLAssetManager.SOUNDSET, VLAssetManager.UNIT, VLAssetManager.PREFAB, VLAssetManager.MENU,
        VLAssetManager.POPUP,
        VLAssetManager.SLOT, VLAssetManager.QUEST_SCENE, VLAssetManager.TUTORIAL, VLAssetManager.PREF_UNIT,
        VLAssetManager.LUA, VLAssetManager.PREF_EFFECT,
    ];

    public string prefabName = "";

    /// <summary>Whether to create the prefab only after the current frame has been drawn.</summary>
    public bool delaySet;
    public prefabType selectPT;
    public Action? onPopupClose;

    protected override void OnStarted()
    {
        if (delaySet)
            StartRoutine(setLater());
        else
            setPrefab();
    }

    IEnumerator setLater()
    {
        yield return WaitEndOfFrame.One;
        setPrefab();
    }

    /// <summary>
    /// Can be called again to rebuild the content, since the old children are removed first. They
    /// are gone even if the new prefab cannot be created.
    /// </summary>
    public void setPrefab()
    {
        Object.DestroyChildren();
        // A value outside the list gives an empty bundle name instead of an exception.
        var bundle = bundles.ElementAtOrDefault((int)selectPT) ?? "";
        var made = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(bundle, prefabName, Transform, true);
        if (made.Alive())
            LinkClose(made);
        else
            Log.Error("No Prefab : " + prefabName);
    }

    void LinkClose(SceneObject made)
    {
        if (made.GetComponent<IPopupCloseLinker>() is not { } linker)
            return;
        if (onPopupClose == null)
            Log.Error("No After Popup Close Action");
        else
            linker.closeAction = () => onPopupClose?.Invoke();
    }
}

/// <summary>A popup that calls `closeAction` when it is closed.</summary>
[UnusedHere]
public interface IPopupCloseLinker
{
    Action? closeAction { get; set; }
}

/// <summary>Adds a template as a child of this object, `delay` seconds after the start.</summary>
[UnusedHere]
public class AttachPrefab : Component
{
    public string bundleName = "", prefabName = "";
    public float delay;
    [State] public SceneObject? go;

    /// <summary>
    /// The method is scheduled by its name, and `go` stays null until it has run.
    /// </summary>
    protected override void OnStarted() => CallLater(nameof(loadPrefab), delay);

    void loadPrefab() => go = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(bundleName, prefabName, Transform, true);
}

[UnusedHere]
public class ResourceLoader : Component
{
    public SceneObject? LoginLayer;

    public void showLoginLayer() => VLUtil.Invoke2(this, () =>
    {
        // The layer is optional; this object is hidden with or without it.
        if (LoginLayer.Alive())
            LoginLayer.SetActive(true);
        Object.SetActive(false);
    }, 2, "");
}
