namespace Larkfield;

/// <summary>Runs a quest scene that is built as a state machine. The scene's states, animation clips and buttons call
/// methods of this class by name. Each child object is one step of the scene, as in a dialogue scene.</summary>
public partial class QuestStagehandController : Component
{
    /// <summary>Whether the scene is being tested outside the game.</summary>
    public bool is_edit_mode;
    [State] public List<SceneObject>? s_list;
    [State] public int idx;
    [State] public SceneObject? MainCam, fadeInAnimObj, fadeOutAnimObj, fadeInOutAnimObj;

    /// <summary>The units that were created for this cut scene. They are removed when it ends.</summary>
    public readonly List<NPCUnitObject> new_list = [];
    public readonly List<SceneObject> remove_list = [];
    public readonly Dictionary<string, NPCUnitObject> dialogUnitDic = [];
    public readonly Dictionary<string, PathPlayer> cam_dic = [];
    public readonly Dictionary<string, Camera> motive_cam_dic = [];

    readonly StepChain chain = new();

    protected override void OnStarted()
    {
        UIOnOffManager.SetByTag("HIDE_HUD", false);
        LoadingController.AddLoadingDoneEvent(InitScene);
    }

    void InitScene()
    {
        if (this.Alive())
            _Init();
    }

    void _Init()
    {
        s_list = QuestDialogueController.CollectSteps(Object);
        idx = 0;
        if (s_list.Count > 0)
            chain.Do(() => _GoScene(0));
    }

    public void NextScene() => chain.Do(() => _GoScene(idx + 1));

    public void GeScene(SceneObject go)
    {
        if (s_list?.IndexOf(go) is { } step and >= 0)
            chain.Do(() => _GoScene(step));
    }

    void _GoScene(int i)
    {
        if (s_list == null || !this.Alive())
            return;
        if (i >= s_list.Count)
        {
            Close();
            return;
        }
        if (i > 0)
            QuestDialogueController.Leave(s_list[idx]);
        idx = i;
        s_list[i].SetActive(true);
    }

    // Closes the popup that contains this quest scene.
    void Close()
    {
        for (var o = Object; o.Alive(); o = o.Parent)
            if (PopupManager.list.Contains(o))
            {
                PopupManager.close(o);
                return;
            }
        PopupManager.close(isAll: false);
    }

    void MoveOn(float delay)
    {
        if (delay > 0)
            VLUtil.Invoke2(this, NextScene, delay, "");
        else
            NextScene();
    }

    public void DelayNext(ShutterController sc) => CallLater(nameof(NextScene), sc.delayTime);

    public void HideHero(MyUnitDisplayer ud)
    {
        if (MainDataProvider.instance.Alive())
            KBattleScript.HideMyUnits(ud.hide);
        NextScene();
    }

    public void HideObject(string tag)
    {
        UIOnOffManager.SetByTag(tag, true);
        NextScene();
    }

    // --- Switching and moving the scene's cameras

    SceneObject? GetMainCam() => MainCam.Alive() ? MainCam : MainCam = SceneCameras.FindMain();

    public void UnitCamera(UnitCameraWorkController uc)
    {
        if (cam_dic.TryGetValue(uc.CameraID, out var known))
            known.OrNull()?.Object.SetActive(!uc.hide);
        else if (!uc.hide)
            Guard.Run(() => SceneCameras.Add(uc, getHeroUnit(uc.ID), cam_dic, remove_list));
        SceneCameras.ShowMain(GetMainCam(), remove_list);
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
        SceneCameras.ShowMain(GetMainCam(), remove_list);
    }

    // --- Fades

    public void FadeIn(FadeInController? fade)
    {
        DestroyFadeObjs();
        fadeInAnimObj = SceneFades.Make("QuestSceneFadeIn", this, NextScene);
    }

    public void FadeOut(FadeOutController? fade)
    {
        fadeOutAnimObj.Destroy();
        fadeOutAnimObj = SceneFades.Make("QuestSceneFadeOut", this, NextScene);
        VLUtil.Invoke2(this, DestroyFadeObjs2, 0.001f, "");
    }

    public void FadeInOut(FadeInOutController? fade)
    {
        DestroyFadeObjs();
        fadeInOutAnimObj = SceneFades.Make("QuestSceneFadeInOut", this, NextScene);
    }

    public void FadeInEnd() => NextScene();

    public void FadeOutEnd()
    {
        DestroyFadeObjs();
        NextScene();
    }

    public void FadeInOutEnd() => FadeOutEnd();

    void DestroyFadeObjs()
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

    protected override void OnDisabled()
    {
        if (VLSceneManager.IsLeaving)
            return;
        UIOnOffManager.SetByTag("SHOW_HUD", false);
        // "SHOW_HUD" only brings back the bars above the units, so show the rest of the HUD as well.
        MainUIManager.OnMainUI();
        foreach (var unit in new_list)
            Guard.Run(unit.setEnd);
        new_list.Clear();
        dialogUnitDic.Clear();
        MainCam.OrNull()?.SetActive(true);
        MainCam = null;
        foreach (var made in remove_list)
            made.Destroy();
        remove_list.Clear();
        cam_dic.Clear();
        motive_cam_dic.Clear();
    }
}
