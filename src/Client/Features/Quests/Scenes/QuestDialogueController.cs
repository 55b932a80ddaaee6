using System.Numerics;

namespace Larkfield;

/// <summary>
/// Plays a dialogue scene. The children of its object are the steps, shown one at a time in their order; those whose
/// names begin with "_" are none. A step's components call the player for the work that they describe, and the player
/// moves on when it is done. Past the last step the scene closes.
///
/// Being disabled is the end of the scene: what it changed is undone, and then the quest hears of it.
/// </summary>
public partial class QuestDialogueController : Component, IQuestDialogue
{
    const string TutorialScene = "TUTORIAL";

    /// <summary>Whether there is a button that skips the scene. The back key does the same.</summary>
    public bool skip = true;

    /// <summary>Whether the field rests while the scene is shown. The server then keeps back what would
    /// disturb.</summary>
    public bool in_peace = true;
    public bool off_auto_attack = true;

    /// <summary>Whether the HUD's quest list then goes on with its focused quest.</summary>
    public bool do_quest;
    public bool hide_hud = true;

    /// <summary>The look of the skip button.</summary>
    public bool CutsceneUI;
    public Vector3 SkipButtonPos = new(0, 0, -10);

    /// <summary>Whether the scene is being tried outside the game, without a quest.</summary>
    public bool is_edit_mode;

    [State] public List<SceneObject>? s_list;
    [State] public DeviceBackController? dbc;
    [State] public int idx;

    /// <summary>The minimap, if it was visible at the beginning of the scene: only then is it shown again.</summary>
    [State] public SceneObject? minimapObj;

    /// <summary>The kind of scene, set by whoever opens it.</summary>
    [State] public string cb_type = "";
    [State] public bool init, onbged;
    [State] public rk.UserQuest? uq;

    readonly StepChain chain = new();
    bool isInCutScene;

    protected override void OnEnabled()
    {
        if (off_auto_attack && KBattleScript.s_instance.OrNull() is { } field
            && field.getNowAttackMode() != PlayerAutoMode.MANUAL)
            field.SetAutoAttack(PlayerAutoMode.MANUAL, true);
        MainSceneItem.UnloadAllUI(true, true);
        if (in_peace)
        {
            isInCutScene = true;
            KBattleScript.s_instance.OrNull()?.SetCutScene(true);
            HoldCameraCutScene();
        }
        if (do_quest)
            MainDataManager.getQuestDataManager()?.DoQuestInCutScene();
    }

    protected override void OnStarted()
    {
        minimapObj = UIOnOffManager.FindObject("SET_MAP", "02_MiniMap");
        if (minimapObj is { ActiveSelf: false })
            minimapObj = null;
        if (hide_hud)
        {
            UIOnOffManager.SetByTag("HIDE_HUD", false);
            VLFindMinimapCamera.MinimapOff();
        }
        LoadingController.AddLoadingDoneEventForCutScene(InitScene);
        VLUtil.Invoke2(this, CheckInitScene, 5, "");
    }

    void CheckInitScene()
    {
        if (init)
            return;
        Log.Error("### NoCalled InitScene");
        InitScene();
    }

    void InitScene()
    {
        if (init || !this.Alive())   // the loading may outlast the scene
            return;
        init = true;
        _Init();
    }

    void _Init()
    {
        if (!is_edit_mode)
            uq = GetComponent<DataMapper>().OrNull()?.getData<rk.UserQuest>();
        s_list = CollectSteps(Object);
        idx = 0;
        if (s_list.Count == 0)
            return;
        chain.Do(() => _GoScene(0));
        if (!this.Alive())
            return;   // none of the scene's steps waited for anything
        VLUtil.Invoke2(this, () =>
        {
            LoadingController.OnBG();
            onbged = true;
        }, 0.1f, "");
        if (skip)
            OfferSkip();
    }

    /// <summary>Returns the steps of a scene, and deactivates them.</summary>
    internal static List<SceneObject> CollectSteps(SceneObject scene)
    {
        var steps = scene.Children.Where(child => !child.Name.StartsWith('_')).ToList();
        foreach (var step in steps)
            step.SetActive(false);
        return steps;
    }

    void OfferSkip()
    {
        InitSkipButton();
        dbc = Object.GetOrAddComponent<DeviceBackController>();
        if (dbc.d_back.back_type == BACK_TYPE.NONE)
            dbc.d_back.back_type = BACK_TYPE.DIALOGUE;
        if (dbc.d_back.event_cb.IsEmpty)
            dbc.d_back.event_cb.Add(() =>
            {
                SkipQuest();
                dbc.OrNull()?.Enabled = false;
            });
        dbc.RefreshSetting();
    }

    void InitSkipButton()
    {
        var name = CutsceneUI ? "Button_QuestSkip_CUI" : "Button_QuestSkip";
        if (VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.SLOT, name, Transform, SkipButtonPos, true)
            is not { } button)
            return;
        var handler = button.GetComponentBelow<UIButtonHandler>(includeInactive: true).OrNull()
            ?? button.AddComponent<UIButtonHandler>();
        handler.handler = SkipQuest;
    }

    // --- Steps

    /// <summary>Shows the next line of the dialogue, or else the next step.</summary>
    public void NextScene() => chain.Do(() =>
    {
        if (!this.Alive())
            return;
        if (dialogue_list != null && ShowsLine())
            return;
        dialogue_list = null;
        _GoScene(idx + 1);
    });

    /// <summary>Goes to a step of this scene. Does nothing when the object is no step of it.</summary>
    public void GeScene(SceneObject go)
    {
        if (s_list?.IndexOf(go) is { } step and >= 0)
            chain.Do(() => _GoScene(step));
    }

    void _GoScene(int i)
    {
        if (s_list == null || !this.Alive() || !Object.Alive())
            return;
        if (i >= s_list.Count)
        {
            Close();
            return;
        }
        if (i > 0)
            Leave(s_list[idx]);
        idx = i;
        s_list[i].SetActive(true);
    }

    internal static void Leave(SceneObject step)
    {
        if (step.Alive() && !step.GetComponent<AlwayDpConfig>().Alive())
            step.SetActive(false);
    }

    // Closes the scene. Scenes of tutorials are not in the list of popups, so they are destroyed.
    void Close()
    {
        if (cb_type == TutorialScene || !PopupManager.list.Contains(Object))
            Object.Destroy();
        else
            PopupManager.close(Object);
    }

    /// <summary>Skips the scene, and hides at once what it would have hidden by its end.</summary>
    public void SkipQuest()
    {
        foreach (var closer in Object.GetComponentsBelow<HeroCloser>(includeInactive: true).ToArray())
            Guard.Run(() => HideUnit(closer.ID, closer.hide));
        Close();
    }

    public System.Collections.IEnumerator WaitAndNextDialogue(float waitTime)
    {
        yield return new WaitSeconds(waitTime);
        NextScene();
    }

    // Begins the next step, after a delay in seconds if there is one.
    void MoveOn(float delay)
    {
        if (delay > 0)
            VLUtil.Invoke2(this, NextScene, delay, "");
        else
            NextScene();
    }

    public void DelayNext(ShutterController sc) => VLUtil.Invoke2(this, NextScene, sc.delayTime, "");

    public void HideHero(MyUnitDisplayer ud)
    {
        if (MainDataProvider.instance.Alive())
        {
            hide_hero = ud.hide;
            KBattleScript.HideMyUnits(ud.hide);
        }
        NextScene();
    }

    public void HideObject(string tag_name)
    {
        if (tag_name != "SHOW_ALL" || MainSceneItem.IsHome())
            UIOnOffManager.SetByTag(tag_name, true);
        else
            Log.Warning("Dialogue End, Not Active UI // sceneName : " + MainSceneItem.peek_scene());
        NextScene();
    }

    // --- Holds and the end

    /// <summary>Asks the server to keep back matches that get ready, and news of the guild.</summary>
    internal static void HoldCameraCutScene()
    {
        MainDataManager.getMatchDataManager()?.SetHoldAllReadyMatch(0, null);
        MainDataManager.getGuildDataManager()?.SetHoldGuildMessage(0, null);
    }

    internal static void ReleaseCameraCutScene()
    {
        MainDataManager.getMatchDataManager()?.ReleaseHoldAllReadyMatch();
        MainDataManager.getGuildDataManager()?.ReleaseHoldGuildMessage();
    }

    protected override void OnDisabled()
    {
        if (VLSceneManager.IsLeaving || !MainDataManager.instance.Alive())
            return;   // the session is over, not the scene
        if (!onbged)
            Guard.Run(LoadingController.OnBG);
        Guard.Run(ForgetServerNpcs);
        Guard.Run(ShowHudAgain);
        if (hide_hero)
            KBattleScript.HideMyUnits(false);
        Guard.Run(RemoveUnits);
        Guard.Run(RemoveCameras);
        DestroyFadeObjs();
        SoundObj.Destroy();
        heroDialogueUI.Destroy();
        if (isInCutScene)
        {
            isInCutScene = false;
            Guard.Run(ReleaseCameraCutScene);
            Guard.Run(() => KBattleScript.SetCutSceneMode(false));
        }
        // last, because the quest may start its next scene at once, which has holds of its own
        if (uq is not { } quest)
            return;
        uq = null;
        NewQuestSceneManager.QuestSceneDone(quest, cb_type);
    }

    void ShowHudAgain()
    {
        if (hide_hud || !minimapObj.Alive())
            MainUIManager.OnMainUI();
        if (!minimapObj.Alive())
            return;
        minimapObj = null;
        MainUIManager.OnMainUIWithMiniMap();
        VLFindMinimapCamera.MinimapOn();
    }
}

/// <summary>Another name for the same class, used by scene templates.</summary>
public class QuestSceneController : QuestDialogueController;
