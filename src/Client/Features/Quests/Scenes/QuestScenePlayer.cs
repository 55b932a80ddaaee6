namespace Larkfield;

/// <summary>The base class of the components that play a quest's scene: its cameras, and the overlays that fade the
/// screen. The field's camera is only active while none of the scene's cameras is.</summary>
public abstract class QuestScenePlayer : Component
{
    // When a new fade overlay replaces an old one, both are visible for this many seconds.
    const float Overlap = 0.001f;

    /// <summary>All units that the scene's steps can refer to, by name. Includes units of the field.</summary>
    public readonly Dictionary<string, NPCUnitObject> dialogUnitDic = [];

    public readonly Dictionary<string, PathPlayer> cam_dic = [];
    public readonly Dictionary<string, Camera> motive_cam_dic = [];

    /// <summary>Objects that the scene has created for its cameras. They are destroyed when it ends.</summary>
    public readonly List<SceneObject> remove_list = [];
    [State] public SceneObject? MainCam, fadeInAnimObj, fadeOutAnimObj, fadeInOutAnimObj;

    public abstract void NextScene();

    protected NPCUnitObject? getHeroUnit(string id) => dialogUnitDic.GetValueOrDefault(id);

    /// <summary>Begins the next step, after a delay in seconds if there is one.</summary>
    protected void MoveOn(float delay)
    {
        if (delay > 0)
            VLUtil.Invoke2(this, NextScene, delay, "");
        else
            NextScene();
    }

    // --- Cameras

    public void UnitCamera(UnitCameraWorkController uc)
    {
        if (cam_dic.TryGetValue(uc.CameraID, out var known))
            known.OrNull()?.Object.SetActive(!uc.hide);
        else if (!uc.hide)
            Guard.Run(() => AddCamera(uc, getHeroUnit(uc.ID)));
        ShowMainCamera();
        MoveOn(uc.DelayTime);
    }

    public void CameraPlayer(CameraPlayer cameraPlayer)
    {
        if (cam_dic.GetValueOrDefault(cameraPlayer.CameraID).OrNull() is { } path)
            path.Play();
        MoveOn(cameraPlayer.NextDelayTime);
    }

    public void MotiveCamera(MotiveCameraController ucc)
    {
        Register(ucc.camera, ucc.MotiveCameraId);
        motive_cam_dic.GetValueOrDefault(ucc.MotiveCameraId).OrNull()?.Object.SetActive(!ucc.hide);
        ShowMainCamera();
    }

    protected void Register(Camera? camera, string id)
    {
        if (camera.Alive() && motive_cam_dic.TryAdd(id, camera))
            remove_list.Add(camera.Object);
    }

    // Adds a camera that moves along a path. The path begins at `unit`, or at the position stored in the camera's
    // template if `unit` is null.
    void AddCamera(UnitCameraWorkController step, NPCUnitObject? unit)
    {
        // The camera must turn with the unit, so attach it to the part of the unit that rotates.
        var at = unit?.mgo.rtRotation;
        if (step.ID != "" && !at.Alive())
            Log.Error($"UnitCamera Error: no unit {step.ID}");
        var camera = at.Alive()
            ? VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, step.popup_name, at, true)
            : VLAssetManager.Instantiate2<SceneObject>(VLAssetManager.POPUP, step.popup_name, true);
        if (!camera.Alive())
        {
            Log.Error($"UnitCamera Error: no template {step.popup_name}");
            return;
        }
        remove_list.Add(camera);
        if (at.Alive())
            // Reset the camera's own rotation, so that it turns with the unit.
            camera.Transform.LocalRotation = System.Numerics.Quaternion.Identity;
        if (camera.GetComponentBelow<PathPlayer>(includeInactive: true) is { } path)
            cam_dic[step.CameraID] = path;
    }

    /// <summary>Activates the main camera unless a camera of the scene is active.</summary>
    internal void ShowMainCamera() => GetMainCam().OrNull()?.SetActive(
        !remove_list.Exists(o => o.Alive() && o.ActiveInHierarchy && o.GetComponentBelow<Camera>().Alive()));

    /// <summary>Returns the main camera. It is cached, because an inactive object can't be found by name.</summary>
    protected SceneObject? GetMainCam()
        => MainCam.Alive() ? MainCam : MainCam = World.Find("Main Camera") is { Parent: null } found ? found : null;

    protected void RemoveCameras()
    {
        MainCam.OrNull()?.SetActive(true);
        MainCam = null;
        foreach (var made in remove_list)
            made.Destroy();
        remove_list.Clear();
        cam_dic.Clear();
        motive_cam_dic.Clear();
    }

    // --- Fades. The last event of an overlay's animation continues the scene.

    public void FadeIn(FadeInController? fade) => FadeIn("QuestSceneFadeIn");
    public void FadeOut(FadeOutController? fade) => FadeOut("QuestSceneFadeOut");
    public void FadeInOut(FadeInOutController? fade) => FadeInOut("QuestSceneFadeInOut");

    protected void FadeIn(string template)
    {
        DestroyFadeObjs();
        fadeInAnimObj = MakeFade(template);
    }

    protected void FadeOut(string template)
    {
        fadeOutAnimObj.Destroy();
        fadeOutAnimObj = MakeFade(template);
        VLUtil.Invoke2(this, DestroyFadeObjs2, Overlap, "");
    }

    protected void FadeInOut(string template)
    {
        DestroyFadeObjs();
        fadeInOutAnimObj = MakeFade(template);
    }

    public void FadeInEnd() => NextScene();

    public void FadeOutEnd()
    {
        DestroyFadeObjs();
        NextScene();
    }

    public void FadeInOutEnd() => FadeOutEnd();

    protected void DestroyFadeObjs()
    {
        DestroyFadeObjs2();
        fadeOutAnimObj.Destroy();
        fadeInOutAnimObj.Destroy();
        fadeOutAnimObj = fadeInOutAnimObj = null;
    }

    void DestroyFadeObjs2()
    {
        fadeInAnimObj.Destroy();
        fadeInAnimObj = null;
    }

    // Creates an overlay. If its template is missing, logs an error, and the scene continues without it.
    SceneObject? MakeFade(string template)
    {
        var overlay = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.QUEST_SCENE, template, Transform, true);
        if (overlay.Alive())
            return overlay;
        Log.Error("NO SCENE Prefab : " + template);
        NextScene();
        return null;
    }
}
