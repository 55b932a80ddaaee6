namespace Larkfield;

/// <summary>A shortcut in the quest list that appears when the player can collect rewards of the codex.</summary>
public abstract class CodexShortcut : Component
{
    public SceneObject? SlotLayer;

    protected abstract string Content { get; }
    protected abstract string Hint { get; }
    protected abstract int WaitingCount { get; }
    bool hasStarted;

    protected override void OnStarted()
    {
        hasStarted = true;
        if (SlotLayer.Alive())
            SlotLayer.SetActive(false);
        CheckCollectionDone();
    }

    // Updates the shortcut each time it becomes visible, because the player may have collected the codex's rewards
    // since.
    protected override void OnEnabled()
    {
        if (hasStarted && MainDataManager.instance.Alive())
            CheckCollectionDone();
    }

    public void CheckCollectionDone()
    {
        if (!SlotLayer.Alive())
            return;
        var wasShown = SlotLayer.ActiveSelf;
        var condition = MainDataProvider.getDisplayConditionProvider()?.getInfo(Content, 0);
        if (MainDataManager.getAreaNpcDataManager()?.IsTutoStage() == true || condition is { IS_OPEN: false })
        {
            SlotLayer.SetActive(false);
            return;
        }
        var isWaiting = WaitingCount > 0;
        SlotLayer.SetActive(isWaiting);
        if (isWaiting)
            TellOnce(condition);
        if (isWaiting != wasShown && Object.Parent.Alive() && Object.Parent.GetComponent<NewQuestManager>() is { } list && list.Alive())
            list.TableReposition();
    }

    void TellOnce(rk.DisplayCondition? condition)
    {
        var key = $"COLLECTION_{MainDataManager.getUnitDataManager()?.MAIN_UNIT?.UNIT_SEQ}";
        if (KeyValueStore.Has(key))
            return;
        if (condition == null)
        {
            Log.Info("No DisplayCondition");
            return;
        }
        KeyValueStore.Set(key, "True");
        AnnouncementTurn.DropUnless(PopupManager.ToastAlert(L.T(Hint), "CollectionDoneStaticToast", 2, false, noDuplicate: true),
            () => WaitingCount > 0);
    }

    public abstract void doQuest();
}

/// <summary>Opens the item codex at a collection with an available reward.</summary>
public class CollectItemQuestSlotController : CodexShortcut
{
    static List<rk.Collection>? Waiting => MainDataManager.getCollectionDataManager()?.getDoneCollectionList();

    protected override string Content => "SKIN_COLLECTION";
    protected override string Hint => "컬렉션 도감을 확인해주세요.";
    protected override int WaitingCount => Waiting?.Count ?? 0;

    public override void doQuest()
    {
        MainDataManager.getQuestDataManager()!.IS_ACHIEVE_ALL = true;
        if (Waiting?.FirstOrDefault() is not { } first)
            return;
        MainDataManager.getCollectionDataManager()!.SELECT_COLLECTION = first;
        CollectionDataManager.OpenCodex("COLLECTION_C", first.SUB_CATEGORY_IDX);
    }
}

/// <summary>Opens the codex at the pages about regions.</summary>
public class CollectDoneQuestSlotController : CodexShortcut
{
    protected override string Content => "MAIN_COLLECT";
    protected override string Hint => "도감을 확인해주세요.";
    protected override int WaitingCount => MainDataManager.getQuestDataManager()?.getCollectionDoneList().Count ?? 0;

    public override void doQuest()
    {
        var manager = MainDataManager.getQuestDataManager()!;
        if (manager.getCollectionDoneList().FirstOrDefault()?.ACHIEVEMENT is not { } row)
            return;
        manager.IS_ACHIEVE_ALL = false;
        manager.setSelectedAchieve(row, "");
        CollectionDataManager.OpenCodex(row.TYPE ?? "", row.SUB_CATEGORY_IDX);
    }
}

/// <summary>Takes the player to the stage or game mode in which the displayed monster appears.</summary>
public class CollectMonsterInfoController : Component
{
    public void DirectGo()
    {
        if (MainDataManager.getAreaNpcDataManager()?.CheckAvailFieldForTeleport() != true
            || this.Bound<rk.StageMonster>() is not { } monster)
            return;
        Log.Info("도감에서 선택된 몹있음_" + monster.MOB_SEQ);
        if (monster.MOB_SEQ == 0 || MainDataProvider.getStageProvider()?.getInfo(monster.STAGE_IDX) is not { } stage)
            return;
        var (condition, key, go) = stage.STAGE_TYPE switch
        {
            "DUNGEON" => ("DUNGEON", 0, Page("UI_Raid", "DUNGEON_NORMAL")),
            "HERO_DUNGEON" => ("HARDMODE", 0, Page("UI_Raid", "DUNGEON_HARD")),
            "RAID" => ("RAID", 0, Page("UI_Raid", "RAID_NORMAL")),
            "HERO_RAID" => ("HARDMODE", 0, Page("UI_Raid", "RAID_HARD")),
            "SINGLE" => ("SINGLEDUNGEON", 0, Page("UI_Challenge2", "SINGLE")),
            _ => ("MAP", stage.STAGE_IDX, () => StageEnter(stage)),
        };
        Check(stage, condition, key, go);
    }

    static Action Page(string scene, string tab) => () =>
    {
        VLTabManager.setTabMenu("MODE_LIST", tab);
        MainSceneItem.OpenOnTop(scene);
        PopupManager.close(isAll: false);
    };

    public void Check(rk.Stage stage, string type, int key, Action go)
    {
        if (!DisplayConditionProvider.TellIfLocked(MainDataProvider.getDisplayConditionProvider()?.getInfo(type, key)))
            LeaveAndGo(go);
    }

    public void Check(rk.Stage stage, Action go)
    {
        if (MainDataProvider.getDisplayConditionProvider()?.CheckStage(stage.STAGE_IDX, false) != false)
            LeaveAndGo(go);
    }

    static void LeaveAndGo(Action go)
    {
        var here = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        var mustLeave = here?.FIELD_TYPE == "ID" && here.STAGE_TYPE
            is "NORMAL" or "DUNGEON" or "HERO_DUNGEON" or "RAID" or "HERO_RAID" or "CLASH_ROYAL" or "GUILD_SIEGE";
        if (mustLeave && World.FindComponent<MainUIManager>() is { } hud && hud.Alive())
            hud.ExitStage(go);
        else
            go();
    }

    public void StageEnter(rk.Stage stage)
    {
        if (GetComponent<BattleStartController>() is not { } entry)
            return;
        if (stage.IS_CURRENT_STAGE)
        {
            MainDataManager.Toast(L.T("현재 위치한 지역입니다."));
            return;
        }
        // Forget which stage the player last tried to enter. Otherwise, he couldn't try again after the server refused
        // to let him in.
        MainDataManager.userInfoMgr?.ClearEnterFieldStageIdx();
        entry.Object.Bind(stage);
        entry.startStageBattle();
    }

    public void drawMonster() { }
}
