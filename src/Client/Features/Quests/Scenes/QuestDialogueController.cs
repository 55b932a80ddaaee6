using System.Numerics;

namespace Larkfield;

/// <summary>Plays a dialogue scene. Its child objects are the steps, which are shown one at a time in order. Children
/// whose names begin with "_" are skipped. The components of a step call this player to do their work, and the player
/// then continues with the next step. The scene closes after the last one.
///
/// Disabling this component ends the scene: it undoes the scene's changes and then notifies the quest.</summary>
public partial class QuestDialogueController : QuestScenePlayer, IQuestDialogue
{
    const string TutorialScene = "TUTORIAL";

    /// <summary>Whether the player can skip the quest scene, with a button or the back key.</summary>
    public bool skip = true;

    /// <summary>Whether the field is paused during the scene. The server then holds back messages that would interrupt
    /// it.</summary>
    public bool in_peace = true;
    public bool off_auto_attack = true;

    /// <summary>Whether the hero continues the selected quest when the scene begins, as if the player had tapped the
    /// quest in the HUD.</summary>
    public bool do_quest;
    public bool hide_hud = true;

    /// <summary>Whether the skip button is `Button_QuestSkip_CUI`, the one for cut scenes, instead of
    /// `Button_QuestSkip`.</summary>
    public bool CutsceneUI;
    public Vector3 SkipButtonPos = new(0, 0, -10);

    /// <summary>Whether the scene is being tested outside the game, without a quest.</summary>
    public bool is_edit_mode;

    [State] public List<SceneObject>? s_list;
    [State] public DeviceBackController? dbc;
    [State] public int idx;

    /// <summary>The minimap, if it was visible before this dialogue. It is then shown again afterwards.</summary>
    [State] public SceneObject? minimapObj;

    /// <summary>The occasion on which the quest shows this scene, such as "START" or "END". Passed to `QuestSceneDone`
    /// when the scene ends.</summary>
    [State] public string cb_type = "";
    [State] public bool init, onbged;
    [State] public rk.UserQuest? uq;

    readonly StepChain chain = new();
    bool isInCutScene;

    protected override void OnEnabled()
    {
        if (skip)
            TakeBackKey();   // Until the scene offers to skip it, the key has no effect.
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
        if (UIOnOffManager.getCurrentTag() == WorldmapController.Tag)
            UIOnOffManager.SetByTag("SET_NORMAL", true);   // The map would hide the scene.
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
        if (init || !this.Alive())   // The scene may have been closed before the loading finished.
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
            return;   // The scene has already ended, because none of its steps took any time.
        VLUtil.Invoke2(this, () =>
        {
            LoadingController.OnBG();
            onbged = true;
        }, 0.1f, "");
        if (skip)
            OfferSkip();
    }

    /// <summary>Deactivates all steps of a scene and returns them.</summary>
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
        TakeBackKey();
        if (dbc!.d_back.event_cb.IsEmpty)
            dbc.d_back.event_cb.Add(() =>
            {
                SkipQuest();
                dbc.OrNull()?.Enabled = false;
            });
    }

    void TakeBackKey()
    {
        dbc = Object.GetOrAddComponent<DeviceBackController>();
        if (dbc.d_back.back_type == BACK_TYPE.NONE)
            dbc.d_back.back_type = BACK_TYPE.DIALOGUE;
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

    // --- Moving from one step of the scene to another

    /// <summary>Shows the next line of the dialogue. After the last line, shows the next step of the scene.</summary>
    public override void NextScene() => chain.Do(() =>
    {
        if (!this.Alive())
            return;
        if (dialogue_list != null && ShowsLine())
            return;
        dialogue_list = null;
        _GoScene(idx + 1);
    });

    /// <summary>Jumps to a step of this scene. Does nothing if the object isn't one of its steps.</summary>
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

    // Closes the scene. A tutorial's scene isn't opened as a popup, so it is simply destroyed.
    void Close()
    {
        if (cb_type == TutorialScene || !PopupManager.list.Contains(Object))
            Object.Destroy();
        else
            PopupManager.close(Object);
    }

    /// <summary>Skips the rest of the scene, but still hides the heroes and removes the monsters that the skipped steps
    /// would have hidden or removed.</summary>
    public void SkipQuest()
    {
        foreach (var closer in Object.GetComponentsBelow<HeroCloser>(includeInactive: true).ToArray())
            Guard.Run(() => HideUnit(closer.ID, closer.hide));
        foreach (var clear in Object.GetComponentsBelow<NpcClear>(includeInactive: true).ToArray())
            RemoveServerNpc(clear.NPC_KEY);
        Close();
    }

    public System.Collections.IEnumerator WaitAndNextDialogue(float waitTime)
    {
        yield return new WaitSeconds(waitTime);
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

    // --- Pausing messages, and the end of the scene

    /// <summary>Asks the server to send no match invitations and guild messages while a quest's scene plays.</summary>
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
            // The game is shutting down or returning to the title, so the quest must not count the scene as finished.
            return;
        if (!onbged)
            Guard.Run(LoadingController.OnBG);
        Guard.Run(ForgetServerNpcs);
        Guard.Run(ShowHudAgain);
        if (hide_hero)
            KBattleScript.HideMyUnits(false);
        Guard.Run(RemoveUnits);
        Guard.Run(() => MainDataManager.ClearCamera(cam));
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
        // Report the end of the scene last, because the quest may start its next scene at once.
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

/// <summary>An alias of the base class, because scene templates use both names.</summary>
[UnusedHere]
public class QuestSceneController : QuestDialogueController;
