namespace Larkfield;

// Moves the hero to the goal of a quest step: an NPC, monsters or another stage. A Lua script handles all other kinds
// of steps.
public partial class DefaultQuestController
{
    const string Script = "QuestConditionChecker", ScriptPrefix = "Q";

    // The Lua script for quest steps that don't lead the hero to an NPC, monsters or another stage. It opens a screen
    // for the step, for example.
    static LuaScript? s_luaQuestConditionChecker;

    [ResetAt(Moment.Title)]
    static void ForgetScript() => s_luaQuestConditionChecker = null;

    bool Fights => quest_info?.FIGHT_YN == "Y";
    int TargetStage => quest_info?.LOC_TARGET_IDX ?? 0;

    public void startChase()
    {
        if (main_quest == null || quest_info is not { } step || IsEndOfStory)
            return;
        if (main_quest.QUEST_TYPE == "MAIN" && step.DP_TYPE == "3" && CurrentStage is { FIELD_TYPE: not "MMO", STAGE_TYPE: not "NORMAL" })
        {
            PopupManager.ToastAlert(L.T("현재 지역에서는 퀘스트를 수행할 수 없습니다."), Toast, 2, false, false);
            Quests.CancelQuest(false);
            return;
        }
        switch (step.PROCESS_TYPE)
        {
            case "NPC":
                findNpc();
                break;
            case "STAGE":
                chaseQuestTarget();
                break;
            case "MOVE":
                enterNow();
                break;
        }
    }

    // --- Moving to an NPC

    public void findNpc()
    {
        if (MainDataProvider.getNpcProvider()?.getInfo(quest_info?.PROCESS_TARGET_IDX ?? 0) is { } npc)
            findNpc(npc.NPC_IDX, false, npc);
    }

    public void findNpc(int npc_idx, bool focus_off, rk.Npc? npc)
    {
        npc ??= MainDataProvider.getNpcProvider()?.getInfo(npc_idx);
        if (npc is not { NPC_IDX: not 0 })
            return;
        if (KBattleScript.GetDistanceToNPCInStage(TargetStage, npc_idx) < 0)
            _directMove();
        else if (!chase_mode)
        {
            chase_mode = true;
            _BeginNpcTrace(npc_idx, focus_off);
        }
    }

    void _BeginNpcTrace(int npc_idx, bool focus_off)
    {
        TraceUtil.StopTrace(false, false);
        TraceUtil.BeginTraceNpc(TargetStage, npc_idx, true, Fights, false, hasArrived => Arrive(npc_idx, focus_off, hasArrived));
    }

    void Arrive(int npc_idx, bool focus_off, bool hasArrived)
    {
        if (!this.Alive())
        {
            // This slot of the quest list was replaced when the hero entered another field. So the slot that now shows
            // the quest step handles the hero's arrival.
            if (hasArrived && Quests.GetNewQuestManager().OrNull()?.GetQuestCtrl(main_quest!.QUEST_IDX) is { } successor
                && successor.main_quest?.QUEST_ORDER == main_quest.QUEST_ORDER)
                successor.Arrive(npc_idx, focus_off, hasArrived);
            return;
        }
        chase_mode = false;
        if ((CurrentStage?.STAGE_IDX ?? 0) != TargetStage)
            return;
        if (hasArrived)
        {
            if (MainDataProvider.getNpcProvider()?.getInfo(npc_idx) is { } npc)
                PopupManager.showNpcPopup(npc, true, main_quest!.QUEST_IDX);
            if (focus_off)
                Quests.CancelQuest(false);
            else if (IsDoneOnAScreen && (!MainSceneItem.IsHome() || PopupManager.IsFieldCovered))   // Not if a mount flies off with him.
                VLUtil.Invoke2(this, OfferAfterScreen, LookEvery, "");
        }
        else
            Quests.CancelQuest(false);
    }

    // --- Moving to monsters

    public void chaseQuestTarget()
    {
        Quests.SELECTED_USER_QUEST = main_quest;
        var prey = GetQuestMobList();
        if (prey == null && CurrentStage is { FIELD_TYPE: "ID" } here && here.STAGE_IDX == TargetStage)
            // The step is to win this dungeon. Its next monsters may be in a room that can't be seen yet, but the server
            // leads a hero who fights alone from room to room.
            Battle.OrNull()?.FightOnAlone(Battle!.ChosenMode);
        else if (KBattleScript.GetDistanceToMobInStage(TargetStage, prey) < 0)
            _directMove();
        else if (!chase_mode)
        {
            chase_mode = true;
            TraceUtil.BeginTraceMob(TargetStage, prey, true, Fights, false);
        }
    }

    /// <summary>Returns the monsters that the player must still defeat for this quest step, or null if there are
    /// none.</summary>
    public HashSet<int>? GetQuestMobList()
    {
        var conditions = qcic.OrNull()?.getQuestConditionList() is { Count: > 0 } shown ? shown
            : MainDataProvider.getQuestConditionProvider()?.getConditionList(main_quest!.QUEST_IDX, main_quest.QUEST_ORDER) ?? [];
        HashSet<int> prey = [];
        foreach (var condition in conditions)
            if (!condition.CHECK_CONDITION)
                prey.UnionWith(condition.CONDITION_TYPE?.ToUpperInvariant() switch
                {
                    "MOB" => [condition.CONDITION_IDX],
                    "MOB_CATEGORY" => MainDataProvider.getMonsterProvider()?.getMonsterListByCategory(condition.CONDITION_IDX)
                        .Select(monster => monster.MOB_IDX) ?? [],
                    "ITEM" => condition.MOB_IDX_LIST,
                    "BEAT_HERO" => [TraceUtil.Heroes],
                    _ => [],
                });
        return prey.Count == 0 ? null : prey;
    }

    /// <summary>Leads the hero to the next open condition of the quest after he has fulfilled one.</summary>
    public void rechaseQuest()
    {
        if (!IS_FOCUSED())
            return;
        stopChase(false);
        BeginUnasked();
        if (quest_info?.PROCESS_TYPE != "ALL")
            chaseQuestTarget();
        else if (!quest_info.IS_QUEST_DONE)
            checkAllType();
    }

    // --- Moving to another stage

    public void enterNow()
    {
        if (TargetStage == CurrentStage?.STAGE_IDX || quest_info?.ENTER_NOW != "Y")
            _directMove();
        else
            WarpToOtherStage(main_quest!.QUEST_IDX);
    }

    public void directMoveToStage() => _directMove();

    void _directMove()
    {
        if (KBattleScript.GetDistanceToNPCInStage(TargetStage, 0) < 0)
            WarpToOtherStage(quest_info?.ENTER_NOW == "Y" ? main_quest!.QUEST_IDX : 0);
        else if (!chase_mode)
        {
            chase_mode = true;
            TraceUtil.BeginTraceNpc(TargetStage, 0, true, Fights, false, _ => chase_mode = false);
        }
    }

    public void WarpToOtherStage(int quest_idx)
    {
        if (MainDataProvider.getStageProvider()?.getInfo(TargetStage) is not { } stage)
            return;
        // Only if the player has selected this quest, the hero continues it in the new stage.
        var isFollowed = IS_FOCUSED();
        var by = Lead.By;   // The journey resets it.
        if (CurrentStage?.IS_NOW == stage.IS_NOW)
        {
            Enter();
            return;
        }
        MainDataManager.getUserInfoDataManager()?.InitLastBg();
        var scene = PopupManager.showQuestScene(stage.IS_NOW == "Y" ? "Scene_Warp_Past_Now" : "Scene_Warp_Now_Past", true);
        if (scene.Alive())
            scene.GetOrAddComponent<WarpEndController>().cb = Enter;

        void Enter() => MainDataManager.getUserInfoDataManager()?.EnterField(stage, () =>
        {
            Start2();
            if (isFollowed)
                LoadingController.AddLoadingDoneEvent(() => GoOnThere(by));
        }, false, quest_idx);
    }

    // Continues this quest in the new field, whose quest list has a new slot for it.
    void GoOnThere(Wish by)
    {
        if (Quests.GetNewQuestManager().OrNull()?.GetQuestCtrl(main_quest!.QUEST_IDX) is { main_quest.QUEST_STATUS: "OPEN" } successor
            && !successor.IS_FOCUSED())
            successor.SelectFor(by);
    }

    // --- Quest steps for which a Lua script leads the player to the goal

    public void checkAllType()
    {
        if (quest_info is not { } step)
            return;
        if (step.COMPLETE_TYPE is "DIALOGUE_END" or "ITEM_RETURN")
        {
            DialogueScene();
            return;
        }
        if (GetQuestMobList() == null)
        {
            if (IsPlayerBusy)
            {
                // A screen would interrupt him now.
                List.OrNull()?.Deselect(this);
                return;
            }
            if (FightsFirst())
                return;
            isOffered = false;
        }
        Quests.loadQuestCondition(main_quest!);   // The server then replaces the materials that the player lacks for the step.
        var condition = MainDataProvider.getQuestConditionProvider()?.getConditionByAllType(step.QUEST_IDX, step.QUEST_ORDER) ?? new();
        Guard.Run(() =>
        {
            s_luaQuestConditionChecker ??= VLLuaUtil.GetLuaScript(Script, ScriptPrefix);
            s_luaQuestConditionChecker["This"] = this;
            s_luaQuestConditionChecker.Call("Check", condition);
        });
        if (!chase_mode)
        {
            NextLead.SelectAfterReturn(main_quest!, main_quest!.QUEST_ORDER + 1);
            if (KBattleScript.IsInFight)
                FieldCover.Expect();
            VLUtil.Invoke2(this, OfferAfterScreen, LookEvery, "");
        }
        RepeatTaskOnScreen(step);
    }

    // Offers the step again when the player has closed its screen without having done it. The hero would just stand there.
    void OfferAfterScreen()
    {
        if (!IS_FOCUSED() || !IsDoneOnAScreen || IsAboutToBegin)
            return;
        if (!MainSceneItem.IsHome() || PopupManager.IsFieldCovered || SeeksMatch)
            VLUtil.Invoke2(this, OfferAfterScreen, LookEvery, "");
        else if (quest_info is { IS_QUEST_DONE: false })
            Offer();
    }

    // Pauses the fight until the screen or popup that has just opened is closed. Also shows the step's task as a toast
    // if a screen covers the quest list.
    static void RepeatTaskOnScreen(rk.Quest step)
    {
        const float opened = 0.25f, toRead = 4;
        VLUtil.Invoke2(MainDataManager.instance!, () =>
        {
            if (MainSceneItem.IsHome())
            {
                if (PopupManager.IsFieldCovered)
                    PopupManager.LastPopup().OrNull()?.GetOrAddComponent<FieldCover>();
                return;
            }
            if (MainSceneItem.Top is not { } screen)
            {
                RepeatTaskOnScreen(step);   // The screen is still loading.
                return;
            }
            screen.Object.GetOrAddComponent<FieldCover>();
            if (!string.IsNullOrEmpty(step.PURPOSE))
                PopupManager.ToastAlert(step.PURPOSE, Toast, toRead, false, false);
        }, opened, "");
    }

    // How long the hero fights before a window opens nevertheless, in seconds. New attackers may come without end, and
    // the window pauses the fight.
    const double LongestFight = 5;

    // Lets the hero defeat his attackers before the quest step opens a screen, which would cover the fight. Returns
    // true if the step must wait for that.
    bool FightsFirst()
    {
        if (KBattleScript.IsInFight)
        {
            if (opensAt == null)
                PopupManager.ToastAlert(L.T("싸움이 끝나면 이어 갑니다."), 2f);
            opensAt ??= Clock.GameTime + LongestFight;
            if (Clock.GameTime < opensAt)
            {
                FightOn();
                return true;
            }
            stopChase(false);
        }
        else if (chase_mode && opensAt != null)
        {
            stopChase(false);
            // the step's text appears only now, after the fight, so the time to read it starts again
            StoryTale.WaitAnew();
            DoWhenNewsIsTold(hasWaited: true);
            return true;
        }
        opensAt = null;
        return false;
    }

    // Sends the hero against his attackers, and soon tries again to do the quest step.
    void FightOn()
    {
        if (!TraceUtil.IsUnderWay)
            TraceUtil.FightBack();
        chase_mode = true;
        VLUtil.Invoke2(this, () =>
        {
            if (chase_mode && IS_FOCUSED())
                checkAllType();
        }, LookEvery, "");
    }

    public void RefreshLuaScript() => VLLuaUtil.RemoveLuaScript(Script, ScriptPrefix);

    /// <summary>Preselects a dungeon or raid for the screen that the script opens.</summary>
    public void SetMode(rk.QuestCondition qc)
    {
        if (MainDataProvider.getStageProvider()?.getInfo(qc.CONDITION_IDX) is not { } stage)
            return;
        var key = stage.BASE_STAGE_IDX >= 1 ? stage.BASE_STAGE_IDX : stage.STAGE_IDX;
        if (qc.CHECK_TYPE is "DUNGEON" or "HERO_DUNGEON"
            && MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(key) is { } dungeon)
            ModeSlotController.setSelectMode(new("DUNGEON", dungeon.DUNGEON_IDX, dungeon.TYPE));
        else if (qc.CHECK_TYPE is "RAID" or "HERO_RAID" && MainDataProvider.getRaidProvider()?.getStageRaidInfo(key) is { } raid)
            ModeSlotController.setSelectMode(new("RAID", raid.RAID_IDX, raid.TYPE));
    }
}
