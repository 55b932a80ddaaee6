using System.Numerics;

namespace Larkfield;

/// <summary>One quest in the quest list of the field. It plays the scenes of a step, starts the step when the player
/// selects it, and completes it. The order is: Start3 (after each load) → start scene → tutorial → doQuest → EndScene →
/// the server completes the step → result scene → the list draws the next step. To hide the slot, its scale is set to
/// 0: deactivating it would stop its work.</summary>
public partial class DefaultQuestController : Component
{
    public SceneObject? QuestLayer, FocusLayer, StatusLayer, InitialLayer;
    public QuestConditionInfoController? qcic;
    public bool TutorialAlwaysPlay, q_log;

    [State] public string default_name = "";
    [State] public rk.UserQuest? main_quest;
    [State] public rk.Quest? quest_info;

    // --- How far the step is

    enum Completion
    {
        Open,      // The player still has to do the step.
        Ending,    // Its end scene plays, or the server is completing it. `NewQuestManager.EndQuest` will then be called.
        Refused,   // The server has refused to complete it. The player's next tap tries again.
    }

    Completion completion;
    internal bool IsEnding => completion == Completion.Ending;

    // Whether the hero must first travel to another stage. The quest step starts when he arrives.
    bool wait;

    // Whether the hero's level was too low for the quest step when its start was due.
    bool waitsForLevel;

    // Whether the step's tutorial is postponed until a fight has ended and the messages about new levels and features
    // are closed.
    bool isLessonHeld;
    const float LookEvery = 0.25f;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;
    static rk.Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
    static rk.UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.getMainUnit();
    static KBattleScript? Battle => KBattleScript.s_instance.OrNull();

    NewQuestManager? List => Object.Parent.OrNull()?.GetComponent<NewQuestManager>().OrNull();
    internal bool IsEndOfStory => quest_info?.OPEN_CONDITION_TYPE == "END";
    bool IsStoryType => main_quest?.QUEST_TYPE is "MAIN" or "HERO";
    public rk.UserQuest? getUserQuest() => main_quest;

    protected override void OnCreated()
    {
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.AddNoResetEvent(Start3);
    }

    protected override void OnEnabled()
    {
        if (waitsForLevel)
            LvUp();   // The hero may have reached it while a screen hid the HUD.
    }

    protected override void OnDestroyed()
    {
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.RemoveNoResetEvent(Start3);
    }

    protected override void OnStarted()
    {
        if (!wait)
            Start2();
    }

    // --- Showing the quest in this slot, and starting its current step

    public void StartQuest(rk.UserQuest quest, bool focused)
    {
        (main_quest, quest_info) = (quest, quest.QUEST);
        ReloadInfo();
        SetFocus(focused);
        wait = MoveStageNow();
    }

    public void ReloadInfo()
    {
        if (quest_info != null && GetComponent<DataMapper>() is { } shown)
            shown.setData(quest_info);
    }

    /// <summary>Called when the main hero has reached a new level. Starts the quest step if it had to wait for that
    /// level.</summary>
    public void LvUp()
    {
        ReloadInfo();
        if (!waitsForLevel || main_quest?.IS_LV_DOABLE != true)
            return;
        waitsForLevel = false;
        // Not at once: if the player has changed his hero, the list is about to replace this slot, and the new one starts it.
        VLUtil.Invoke2(this, Start2, 0, "");
    }

    // Sends a new player directly to the stage of the first quest. Returns whether it did.
    bool MoveStageNow()
    {
        if (MainHero is not { UNIT_SEQ: not 0, LEVEL: 1, EXP: 0 } || quest_info is not { REQUIRE_LV: <= 1, ENTER_NOW: "Y" } step
            || step.LOC_TARGET_IDX == CurrentStage?.STAGE_IDX)
            return false;
        WarpToOtherStage(main_quest!.QUEST_IDX);
        return true;
    }

    void Start2()
    {
        if (!this.Alive() || KBattleScript.GetLandingStatus())
            return;   // nothing to do yet: `Start3` runs by itself when the level has loaded
        Start3();
    }

    void Start3()
    {
        SetQuestSlotMode();
        if (!this.Alive() || main_quest == null)
            return;   // `SetQuestSlotMode` may have removed the slot
        if (IsEndOfStory)
        {
            SetFocus(false);
            StoryTale.Tell(main_quest);
            return;
        }
        ReloadInfo();
        SetQuestCondition();
        NewQuestSceneManager.CloseOldTutorial(main_quest);
        if (main_quest.QUEST_STATUS != "DONE" && StartScene())
        {
            VLUtil.Invoke2(this, _Start, 1, "");
            return;
        }
        LoadingController.OnBG();
        _Start();
        MainDataManager.getCashProductDataManager()?.ProcessStoreKitCashProduct();
    }

    void SetQuestSlotMode()
    {
        if (main_quest == null)
            return;
        var isShown = Quests.CheckQuestSlotByStage(main_quest);
        var scale = isShown ? Vector3.One : Vector3.Zero;
        var changed = Transform.LocalScale != scale;
        Transform.LocalScale = scale;
        var list = List;
        if (!isShown && main_quest.QUEST_TYPE == "STAGE")
            list.OrNull()?.RemoveQuest(main_quest);
        if (changed)
            list.OrNull()?.TableResetReposition();
    }

    string Group => main_quest?.QUEST_TYPE is "MAIN" or "RANDOM" or "HERO" ? "00" : "01";

    // Lists the step's conditions in the slot if the hero can fulfil them here.
    void SetQuestCondition()
    {
        if (quest_info is not { } step || main_quest is not { } held)
            return;
        var here = CurrentStage;
        var isInStage = here != null && (step.LOC_TARGET_IDX == here.STAGE_IDX || held.QUEST_TYPE == "STAGE"
            && MainDataProvider.getStageProvider()?.getInfo(step.LOC_TARGET_IDX)?.BASE_STAGE_IDX == here.BASE_STAGE_IDX);
        Object.Name = default_name;
        waitsForLevel = !held.IS_LV_DOABLE;
        if (!qcic.Alive())
            return;
        var wasShown = qcic.Object.ActiveSelf;
        var countsHere = MainHero?.LEVEL >= step.REQUIRE_LV && (step.PROCESS_TYPE == "ALL" || isInStage);
        if (countsHere)
        {
            qcic.setUserQuest(step);
            Object.Name = $"{Group}_999_{default_name}";
            qcic.Object.SetActive(true);
            qcic.setController(Object);
        }
        else
            qcic.Object.SetActive(held.QUEST_TYPE == "REPEAT"
                && MainDataProvider.getQuestProvider()?.getQuestInfo(held.QUEST_IDX, held.QUEST_ORDER + 1) == null);
        if (qcic.Object.ActiveSelf != wasShown)
            List.OrNull()?.TableReposition2();
    }

    /// <summary>Sorts this quest into the quest list. The higher its progress `cnt`, the nearer it is to the top of its
    /// group.</summary>
    public void setOrder(int cnt, bool isRedrawn = false)
    {
        var before = Rank();
        Object.Name = $"{Group}_{999 - cnt:000}_{default_name}";
        // lays out the list only if a slot has changed, because measuring all slots is slow
        if (isRedrawn || Rank() != before)
            List.OrNull()?.TableReposition2();
    }

    // Returns the slot's index in the quest list.
    int Rank()
    {
        var rank = 0;
        if (List is { } list)
            foreach (var other in list.Object.Children)
                rank += list.CompareRows(other, Object) < 0 ? 1 : 0;
        return rank;
    }

    void _Start()
    {
        if (!this.Alive() || main_quest == null)
            return;
        PlayAni();
        QuestLayer.OrNull()?.SetActive(true);
        if (quest_info?.COMPLETE_TYPE == "ITEM_RETURN")
            doQuest();
        List.OrNull()?.TableReposition();
        if (main_quest.QUEST_TYPE == "MAIN" || IS_FOCUSED())
            StoryTale.Tell(main_quest);
        checkDoneElsewhere();
        if (!IS_FOCUSED())
            return;
        if (!main_quest.IS_LV_DOABLE)
        {
            FocusLayer!.SetActive(false);
            return;
        }
        List.OrNull()?.SetFocus(main_quest);
        DoWhenNewsIsTold();
    }

    void PlayAni()
    {
        if (!InitialLayer.Alive())
            return;
        InitialLayer.SetActive(true);
        InitialLayer.GetComponent<UIAnimationController>().OrNull()?.UITweenerON();
    }

    // --- Playing the start scene, the tutorial and the dialogue of a quest step

    /// <summary>Whether the slot still has to play the start scene of the quest's current step.</summary>
    internal bool WillPlayStartScene(rk.UserQuest uq) => main_quest?.QUEST_ORDER == uq.QUEST_ORDER && !IsEndOfStory
        && main_quest.QUEST_STATUS != "DONE" && uq.IS_LV_DOABLE && !checkQuestAlreadyDone();

    bool StartScene() => !checkQuestAlreadyDone() && main_quest!.IS_LV_DOABLE
        && NewQuestSceneManager.SetQuestStartScene(main_quest, TutorialScene);

    bool checkQuestAlreadyDone() => quest_info is { COMPLETE_TYPE: "SUMMARY", PROCESS_TYPE: "STAGE", IS_QUEST_DONE: true } step
        && step.LOC_TARGET_IDX == CurrentStage?.STAGE_IDX;

    void TutorialScene()
    {
        if (!this.Alive() || main_quest == null)
            return;
        var wasHeld = isLessonHeld;
        isLessonHeld = quest_info is { START_SCENE_IDX: 0, TUTORIAL_SCENE_IDX: > 0 } && (AnnouncementTurn.IsTellingUrgentNews
            || KBattleScript.IsInFight && !TeachesToFight(quest_info));
        if (isLessonHeld)
        {
            VLUtil.Invoke2(this, TutorialScene, LookEvery, "");
            return;
        }
        var wasSelected = IS_FOCUSED();
        var isNew = CheckTutorial();
        var isInterrupted = wasSelected && !IS_FOCUSED();
        if (wasHeld && isInterrupted)
            stopChase(false);   // A tap may have sent the hero off while the tutorial was waiting. Stop him now.
        if (isNew)
            NewQuestSceneManager.SetQuestTutorialScene(main_quest, () => _TutorialScene(isInterrupted));
        else if (IsStoryType)
            MainDataManager.getCashProductDataManager()?.ProcessStoreKitCashProduct();
    }

    // Whether the step's tutorial must be shown even during a fight.
    static bool TeachesToFight(rk.Quest step)
        => step.PROCESS_TYPE == "SCENE" || MainDataManager.getAreaNpcDataManager()?.IsTutoStage() == true;

    // Whether to open the step's tutorial. Most tutorials are shown only once per hero.
    bool CheckTutorial()
    {
        if (quest_info is not { } step || step.COMPLETE_TYPE == "MOVE" || step.START_SCENE_IDX != 0 || step.TUTORIAL_SCENE_IDX < 1)
            return true;
        if (MainDataProvider.getSceneProvider()?.getInfo(step.TUTORIAL_SCENE_IDX) is not { } scene)
            return false;
        if (scene.TYPE != "PREFAB" || step.PROCESS_TYPE == "SCENE")
            return true;
        var key = $"{main_quest!.USER_SEQ}_{main_quest.OWNER_HERO_IDX}_{scene.RESOURCE_NAME}";
        if (KeyValueStore.GetText(key) == "Y" && !TutorialAlwaysPlay)
            return false;
        KeyValueStore.Set(key, "Y");
        SetFocus(false);
        return true;
    }

    // Called after the tutorial. `isInterrupted` tells whether the quest led the hero until then.
    void _TutorialScene(bool isInterrupted)
    {
        if (!this.Alive() || quest_info is not { } step || main_quest == null)
            return;
        switch (step.PROCESS_TYPE)
        {
            case "SCENE":
                EndScene(main_quest);
                break;
            case "MOVE":
                if (step.COMPLETE_TYPE == "MOVE" && step.PROCESS_TARGET_IDX == CurrentStage?.STAGE_IDX)
                    EndScene(main_quest);
                break;
            default:
                if (IsStoryType)
                    MainDataManager.getCashProductDataManager()?.ProcessStoreKitCashProduct();
                if (IS_FOCUSED() && step.IS_QUEST_FIELD == "Y" && step.COMPLETE_TYPE != "ALL")
                    doQuest();
                else if (isInterrupted)
                    MainSceneItem.AddOnHomeEvent(GoOnAfterLesson);
                break;
        }
    }

    // Lets the quest lead the hero again after a tutorial, unless the player has taken over or selected another quest.
    void GoOnAfterLesson()
    {
        if (!this.Alive() || IS_FOCUSED() || List.OrNull()?.IsStillSelected(this) != true)
            return;
        SetFocus(true);
        List.OrNull()?.SetFocus(main_quest);
        DoWhenNewsIsTold();
    }

    public void DialogueScene()
    {
        if (main_quest != null)
            NewQuestSceneManager.SetQuestDialogueScene(main_quest, _DialogueScene);
    }

    void _DialogueScene()
    {
        if (this.Alive() && main_quest != null && quest_info?.COMPLETE_TYPE is "DIALOGUE_END" or "ITEM_RETURN")
            EndScene(main_quest);
    }

    // --- Helpers called by layouts and the condition script

    public void LoadScene(string sceneName) => MainSceneItem.LoadScenes(sceneName, true, null, true);
    public void EnterGuildTown()
    {
        var by = Lead.By;   // The journey resets it.
        MainDataManager.userInfoMgr?.EnterGuild(check: true, () => LoadingController.AddLoadingDoneEvent(() => GoOnThere(by)));
    }

    public void TableReposition() => VLUtil.Invoke2(this, () => List.OrNull()?.TableReposition(), 0.1f, "");
    public void checkChaseQuestTarget() { }
    public void continueQuest() { }

    public void CheckStageQuest()
    {
        if (main_quest?.QUEST_TYPE != "STAGE")
            return;
        Transform.LocalScale = Vector3.Zero;
        List.OrNull()?.TableReposition();
    }
}
