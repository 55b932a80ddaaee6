using System.Collections;

namespace Larkfield;

// The scene's cameras. The field's camera is only active while none of them is.
public partial class QuestDialogueController
{
    public readonly Dictionary<string, PathPlayer> cam_dic = [];
    public readonly Dictionary<string, Camera> motive_cam_dic = [];

    /// <summary>Objects that the scene has created for its cameras. They are destroyed when it ends.</summary>
    public readonly List<SceneObject> remove_list = [];
    [State] public SceneObject? MainCam;

    /// <summary>The camera that draws the scene. Steps of the scene can change the colour saturation of its
    /// picture.</summary>
    [State] public Camera? cam;

    public void UnitCamera(UnitCameraWorkController uc)
    {
        if (cam_dic.TryGetValue(uc.CameraID, out var known))
            known.OrNull()?.Object.SetActive(!uc.hide);
        else if (!uc.hide)
            Guard.Run(() => SceneCameras.Add(uc, getHeroUnit(uc.ID), cam_dic, remove_list));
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
        SceneCameras.Register(ucc.camera, ucc.MotiveCameraId, motive_cam_dic, remove_list);
        motive_cam_dic.GetValueOrDefault(ucc.MotiveCameraId).OrNull()?.Object.SetActive(!ucc.hide);
        ShowMainCamera();
    }

    public void MotiveCameraCorrection(MotiveCameraCorrectionController ucc)
    {
        if (!ucc.useMainCamera)
            SceneCameras.Register(ucc.camera, ucc.MotiveCameraId, motive_cam_dic, remove_list);
        cam = ucc.useMainCamera ? GetMainCam().OrNull()?.GetComponent<Camera>()
            : motive_cam_dic.GetValueOrDefault(ucc.MotiveCameraId);
        if (cam.OrNull()?.GetComponent<ColorCorrection>() is not { } colors)
        {
            NextScene();
            return;
        }
        colors.Enabled = true;
        StartRoutine(StartRutine(colors, ucc.start, ucc.to, ucc.duration));
    }

    IEnumerator StartRutine(ColorCorrection colors, float start, float to, float duration)
    {
        for (var end = Clock.GameTime + duration; colors.Alive();)
        {
            var left = (float)(end - Clock.GameTime);
            colors.saturation = left > 0 ? float.Lerp(start, to, Math.Clamp(1 - left / duration, 0, 1)) : to;
            if (left <= 0)
                break;
            yield return null;
        }
        NextScene();
    }

    /// <summary>Activates the main camera unless a camera of the scene is active.</summary>
    internal void ShowMainCamera() => SceneCameras.ShowMain(GetMainCam(), remove_list);

    // The main camera, cached because an inactive object can't be found by name.
    SceneObject? GetMainCam() => MainCam.Alive() ? MainCam : MainCam = SceneCameras.FindMain();

    void RemoveCameras()
    {
        MainDataManager.ClearCamera(cam);
        MainCam.OrNull()?.SetActive(true);
        MainCam = null;
        foreach (var made in remove_list)
            made.Destroy();
        remove_list.Clear();
        cam_dic.Clear();
        motive_cam_dic.Clear();
    }
}

/// <summary>Camera functions shared by the classes that play quest scenes.</summary>
static class SceneCameras
{
    public static SceneObject? FindMain() => World.Find("Main Camera") is { Parent: null } found ? found : null;

    public static void ShowMain(SceneObject? main, List<SceneObject> others)
        => main.OrNull()?.SetActive(!others.Exists(o => o.Alive() && o.ActiveInHierarchy && o.GetComponentBelow<Camera>().Alive()));

    /// <summary>Adds a camera that moves along a path. The path begins at `unit`, or at the position stored in the
    /// camera's template if `unit` is null.</summary>
    public static void Add(UnitCameraWorkController step, NPCUnitObject? unit, Dictionary<string, PathPlayer> paths,
        List<SceneObject> made)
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
        made.Add(camera);
        if (at.Alive())
            // Reset the camera's own rotation, so that it turns with the unit.
            camera.Transform.LocalRotation = System.Numerics.Quaternion.Identity;
        if (camera.GetComponentBelow<PathPlayer>(includeInactive: true) is { } path)
            paths[step.CameraID] = path;
    }

    public static void Register(Camera? camera, string id, Dictionary<string, Camera> cameras, List<SceneObject> made)
    {
        if (camera.Alive() && cameras.TryAdd(id, camera))
            made.Add(camera.Object);
    }
}
