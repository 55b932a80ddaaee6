using System.Collections;

namespace Larkfield;

/// <summary>Shows the scenes of quest steps. A step can have a scene for its start, tutorial, dialogue, end and
/// result. The callback runs after the scene, or immediately if the step has none.
/// - Each type of scene plays once per step until the step is reset. Further requests are ignored.
/// - Only one scene plays at a time. A new scene first closes the current one and runs its callback.</summary>
public static class NewQuestSceneManager
{
    const string Start = "START", Tutorial = "TUTORIAL", Dialogue = "DIALGOUE", End = "END", Result = "RESULT";
    static readonly string[] Kinds = [Start, Tutorial, End, Dialogue, Result];

    /// <summary>Whether to log when a quest scene is requested and when it ends.</summary>
    [State] public static bool q_log;

    // What to do at the end of each quest scene, by the kind of scene and the quest step. Entries stay afterwards,
    // because they also tell which scenes the player has seen.
    static Dictionary<PairKey<string, PairKey<int, int>>, Action> actionDic = [];

    // The quest scene file that is currently loaded, with its quest and the kind of scene.
    static (rk.UserQuest? Quest, string Kind, string Name) loaded = (null, "", "");
    static Scene? loadedScene;

    // Seconds from the end of a scene's loading until its first picture, for example that of a movie.
    const float UntilSceneIsShown = 0.3f;

    static bool in_cut_scene;
    static SceneObject? pop;

    // The quest step whose tutorial `pop` is, and its key in `actionDic`. Null if `pop` is another kind of scene.
    static (int Quest, int Order, PairKey<string, PairKey<int, int>> Key)? taught;

    static rk.Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        Clear();
        (loaded, loadedScene, pop) = ((null, "", ""), null, null);
    }

    static void Trace(string text)
    {
        if (q_log)
            Log.Info("q_log " + text);
    }

    static PairKey<string, PairKey<int, int>> Key(string kind, rk.UserQuest uq) => PairKey.N(kind, uq.Q_KEY);

    /// <summary>Plays the start scene of a quest step. Returns false if the step has none in this stage; the callback
    /// is then ignored.</summary>
    public static bool SetQuestStartScene(rk.UserQuest uq, Action start_done_cb)
    {
        Trace($"[SetQuestStartScene] {uq.QUEST?.START_SCENE_LOC_IDX} {CurrentStage?.STAGE_IDX}");
        if (uq.QUEST is not { } step || CurrentStage?.STAGE_IDX != step.START_SCENE_LOC_IDX)
            return false;
        SetQuestScene(uq, step.START_SCENE_IDX, start_done_cb, Start);
        return true;
    }

    public static void SetQuestTutorialScene(rk.UserQuest uq, Action tutorial_done_cb)
        => SetQuestScene(uq, uq.QUEST?.TUTORIAL_SCENE_IDX ?? 0, tutorial_done_cb, Tutorial);
    public static void SetQuestDialogueScene(rk.UserQuest uq, Action dial_done_cb)
        => SetQuestScene(uq, uq.QUEST?.DIALOGUE_IDX ?? 0, dial_done_cb, Dialogue);
    public static void SetQuestEndScene(rk.UserQuest uq, Action end_done_cb)
        => SetQuestScene(uq, uq.QUEST?.END_SCENE_IDX ?? 0, end_done_cb, End);
    public static void SetQuestResultScene(rk.UserQuest uq, Action done_cb)
        => SetQuestScene(uq, uq.QUEST?.RESULT_DP_TYPE ?? 0, done_cb, Result);

    public static void SetQuestScene(rk.UserQuest uq, int scene_idx, Action done_cb, string cb_type)
    {
        var key = Key(cb_type, uq);
        var wasShown = actionDic.ContainsKey(key);
        Trace($"[SetQuestScene] {cb_type} {wasShown}");
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT;
        if (wasShown || uq.OWNER_HERO_IDX >= 1 && hero != null && hero.HERO_IDX != uq.OWNER_HERO_IDX)
        {
            LoadingController.OnBG();
            return;
        }
        var scene = scene_idx < 1 ? null : MainDataProvider.getSceneProvider()?.getInfo(scene_idx);
        var type = scene?.TYPE?.ToUpperInvariant();
        if (scene is not { SCENE_IDX: not 0 } || string.IsNullOrEmpty(type))
        {
            LoadingController.OnBG();   // hides the loading screen, which may still cover the field
            GoOn(uq, done_cb, cb_type);
            return;
        }
        ForceCloseQuestScene();
        if (type == "TOAST")
        {
            LoadingController.OnBG();
            var toast = PopupManager.ToastPopup(scene.RESOURCE_NAME ?? "", 3);
            toast.OrNull()?.GetComponent<DataMapper>().OrNull()?.setData(uq);
            // Who has gone on to the reward needn't come back to the result.
            AnnouncementTurn.DropUnless(toast, () => !DefaultQuestController.IsRewardOffered(uq.QUEST_IDX));
            GoOn(uq, done_cb, cb_type);
            return;
        }
        actionDic[key] = done_cb;
        Trace($"[ADD CALLBACK] {cb_type} {uq.QUEST?.PURPOSE} {scene_idx} {scene.RESOURCE_NAME} {scene.TYPE}");
        in_cut_scene = true;
        if (type == "PREFAB" && cb_type == Tutorial)
            MainSceneItem.AddOnHomeEvent(() => TutorialHoldController.AfterOthers(() =>
            {
                // In another field, the quest may have asked for its tutorial anew.
                if (ReferenceEquals(actionDic.GetValueOrDefault(key), done_cb))
                    SetQuestPrefabScene(scene, uq, cb_type);
            }));
        else if (type == "PREFAB")
            MainSceneItem.AddOnHomeEvent(() => SetQuestPrefabScene(scene, uq, cb_type));
        else if (type == "SCENE")
            MainSceneItem.AddOnHomeEvent(() => LoadScene(scene, uq, cb_type));
    }

    static void GoOn(rk.UserQuest uq, Action done_cb, string cb_type)
    {
        done_cb();
        if (cb_type == Result)
            ResetQuestScene(uq);
    }

    /// <summary>Opens a quest scene that is stored as a prefab. The quest continues when the prefab's
    /// `QuestDialogueController` reports the end or, if it has none, when the scene is closed.</summary>
    public static SceneObject? SetQuestPrefabScene(rk.Scene scene, rk.UserQuest uq, string cb_type)
    {
        PopupManager.CloseToast();
        var popup = cb_type == Tutorial ? PopupManager.showTutorialPopup(scene.RESOURCE_NAME ?? "")
            : PopupManager.showQuestScene(scene.RESOURCE_NAME ?? "", true);
        (pop, taught) = (popup, cb_type == Tutorial ? (uq.QUEST_IDX, uq.QUEST_ORDER, Key(cb_type, uq)) : null);
        if (!popup.Alive())
        {
            LoadingController.OnBG();
            QuestSceneDone(uq, cb_type);
            return null;
        }
        var player = popup.GetComponent<QuestDialogueController>();
        if (player.Alive())
            player.cb_type = cb_type;
        else
            popup.GetOrAddComponent<SceneEndController>();
        if (popup.GetComponent<SceneEndController>() is { } end)
            end.cb_type = cb_type;
        if (!player.Alive())
        {
            if (!popup.GetComponent<TutorialCloser>().Alive())
                Log.Error("No QuestDialogue Popup " + popup.Name);
            LoadingController.OnBG();
        }
        popup.GetOrAddComponent<DataMapper>().setData(uq);
        return popup;
    }

    /// <summary>Loads a quest scene that is a scene file, not a prefab. The scene calls `UnloadQuestScene` when it
    /// ends.</summary>
    public static void LoadScene(rk.Scene scene, rk.UserQuest uq, string cb_type)
    {
        var name = scene.RESOURCE_NAME ?? "";
        (loaded, loadedScene) = ((uq, cb_type, name), null);
        var cover = CoverField();
        var load = VLAssetBundleManager.LoadSceneAsync(name, LoadSceneMode.Additive);
        if (load == null)
            LoadFailed();
        else
            load.Done += change =>
            {
                cover.OrNull()?.DestroyAfter(UntilSceneIsShown);
                if (change.Scene == null)
                    LoadFailed();
                else if (loaded == (uq, cb_type, name))
                    loadedScene = change.Scene;
            };

        // Continues the quest without its scene.
        void LoadFailed()
        {
            cover.Destroy();
            if (loaded != (uq, cb_type, name))
                return;
            Log.Error("NO SCENE : " + name);
            loaded = (null, "", "");
            LoadingController.OnBG();
            QuestSceneDone(uq, cb_type);
        }
    }

    // Covers the field until a scene has loaded, but for `Longest` seconds at most. Otherwise, the field would flash up
    // between two scenes.
    static SceneObject? CoverField()
    {
        const float Longest = 3;
        if (PopupManager.NoticeLayer is not { } layer || VLAssetManager.InstantiateToParentZeroPos<SceneObject>(
            VLAssetManager.POPUP, "SceneCover", layer.Transform, true) is not { } cover)
            return null;
        cover.DestroyAfter(Longest);
        return cover;
    }

    /// <summary>Ends the loaded scene. The skip button, the back key and the scene itself may all call this; only the
    /// first call has an effect.</summary>
    public static void UnloadQuestScene()
    {
        Trace($"[UnLoadQuestScene] {loaded.Name}");
        var ended = loaded;
        if (ended.Name == "" || MainDataManager.instance is not { } hub || !hub.Alive())
            return;
        loaded = (null, "", "");
        if (loadedScene is { IsLoaded: false })
            return;   // The player left the stage during the scene. The quest list of the new stage plays it again.
        hub.StartRoutine(Unload());

        IEnumerator Unload()
        {
            yield return Scenes.Unload(ended.Name);
            Trace($"[UnloadQuestSceneAsync] Done {ended.Name}");
            QuestSceneDone(ended.Quest, ended.Kind);
            MainDataManager.ClearMemory();
        }
    }

    /// <summary>Closes the current quest scene, whether it is a popup or a scene file.</summary>
    public static void ForceCloseQuestScene()
    {
        if (pop.Alive())
            PopupManager.close(pop);
        UnloadQuestScene();
    }

    /// <summary>Closes the tutorial of an earlier step of this quest. The player can do a step without its tutorial, but
    /// the next step waits until no tutorial is open, and the hero would stand idle and die.</summary>
    internal static void CloseOldTutorial(rk.UserQuest uq)
    {
        if (!pop.Alive() || taught is not { } old || old.Quest != uq.QUEST_IDX || old.Order >= uq.QUEST_ORDER)
            return;
        actionDic[old.Key] = () => { };   // The earlier step must not go on.
        pop.Destroy();
    }

    public static void QuestSceneDone(rk.UserQuest? uq, string cb_type)
    {
        if (VLSceneManager.IsLeaving)
            return;   // the game is leaving the field; the quest scene plays again in the next session
        in_cut_scene = false;
        Trace($"[QuestSceneDone] {cb_type} {uq?.QUEST?.PURPOSE}");
        if (uq == null || !actionDic.TryGetValue(Key(cb_type, uq), out var done))
            return;
        pop = null;
        Trace($"[REMOVE CALLBACK] {uq.QUEST?.PURPOSE} {cb_type}");
        Guard.Run(done);
        if (cb_type == Result)
            ResetQuestScene(uq);
        KBattleScript.s_instance.OrNull()?.CancelNPCCamera();
        MainDataManager.ClearMemory();
    }

    public static void QuestSceneDelayDone(rk.UserQuest uq, string cb_type)
        => VLUtil.Invoke2(MainDataManager.instance!, () => QuestSceneDone(uq, cb_type), 1, "");

    /// <summary>Allows the scenes of this quest step to be shown again.</summary>
    public static void ResetQuestScene(rk.UserQuest uq)
    {
        foreach (var kind in Kinds)
            actionDic.Remove(Key(kind, uq));
        in_cut_scene = false;
    }

    public static void ResetQuestSceneAll(int quest_idx, int order)
    {
        for (var i = 1; i <= order; i++)
            ResetQuestScene(new() { QUEST_IDX = quest_idx, QUEST_ORDER = i });
    }

    public static bool InCutScene() => in_cut_scene;

    /// <summary>Whether a quest scene that is a scene file is loading or on show.</summary>
    internal static bool IsSceneFileOpen => loaded.Name != "" && loadedScene is not { IsLoaded: false };

    /// <summary>Whether a movie, cut scene or talk is on show. Unlike `InCutScene`, it leaves out a scene that still waits for
    /// something or has just ended, and tutorials, without which a step can be done: whatever waits for them could wait for
    /// ever.</summary>
    internal static bool IsSceneShown => IsSceneFileOpen || PopupManager.IsDialogueOpen;

    public static void Clear() => (actionDic, in_cut_scene) = ([], false);
}

/// <summary>Reports the end of a quest scene when its object is closed. For scenes without a
/// `QuestDialogueController`.</summary>
public class SceneEndController : Component
{
    public string cb_type = "";

    protected override void OnDisabled()
        => NewQuestSceneManager.QuestSceneDone(GetComponent<DataMapper>().OrNull()?.getData<rk.UserQuest>(), cb_type);
}
