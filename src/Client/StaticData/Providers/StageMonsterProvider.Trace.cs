namespace Larkfield;

// Takes the player to a monster after a confirmation: opens the screen of its game mode, or makes the hero walk there.
public partial class StageMonsterProvider
{
    // The screen of a game mode: the feature that must be unlocked, the tab of the mode list, and the scene to open.
    sealed record Page(string Content, string Tab, string Scene, Func<rk.Stage, rk.Mode?> Mode);

    static readonly Dictionary<string, Page> pages = new()
    {
        ["DUNGEON"] = new("DUNGEON", "DUNGEON_NORMAL", "UI_Raid", DungeonOf),
        ["HERO_DUNGEON"] = new("HARDMODE", "DUNGEON_HARD", "UI_Raid", DungeonOf),
        ["RAID"] = new("RAID", "RAID_NORMAL", "UI_Raid", RaidOf),
        ["HERO_RAID"] = new("HARDMODE", "RAID_HARD", "UI_Raid", RaidOf),
        ["SINGLE"] = new("SINGLEDUNGEON", "SINGLE", "UI_Challenge2", _ => null),
    };

    static rk.Mode? DungeonOf(rk.Stage stage)
        => stage.DUNGEON_INFO is { DUNGEON_IDX: > 0 } row ? new(row.MODE_TYPE, row.DUNGEON_IDX, row.TYPE) : null;
    static rk.Mode? RaidOf(rk.Stage stage)
        => stage.RAID_INFO is { RAID_IDX: > 0 } row ? new(row.MODE_TYPE, row.RAID_IDX, row.TYPE) : null;

    static rk.Stage? StageOf(rk.StageMonster? row)
        => IsNullOrEmpty(row) ? null : MainDataProvider.getStageProvider()?.getInfo(row!.STAGE_IDX);

    public void MobTraceHelper(rk.StageMonster? row, Action? callback = null)
    {
        if (StageOf(row) is not { } stage)
            return;
        var hasPage = pages.ContainsKey(stage.STAGE_TYPE ?? "");
        if (!hasPage && MainDataProvider.getDisplayConditionProvider()?.CheckStage(stage.STAGE_IDX, noToast: false) == false)
            return;
        var message = hasPage ? rk.Texts.Fill("해당 [{0}]페이지로 이동하시겠습니까?", stage.STAGE_TYPE_DP)
            : L.T("해당 몬스터에게 이동하시겠습니까?")!;
        var achievement = AchievementInfoController.Asking;
        PopupManager.showConfirmPopup(L.T("바로가기")!, message, () =>
        {
            doMobTrace(row!, achievement);
            callback?.Invoke();
        }, () => PopupManager.close(false), "TraceConfirmPopup", false);
    }

    static void doMobTrace(rk.StageMonster row, int achievement)
    {
        if (MainDataManager.getAreaNpcDataManager()?.CheckAvailFieldForTeleport() == false || StageOf(row) is not { } stage)
        {
            PopupManager.close(false);
            return;
        }
        if (pages.TryGetValue(stage.STAGE_TYPE ?? "", out var page))
        {
            traceCheck(page.Content, 0, () => Open(page, stage));
            return;
        }
        if (MainSceneItem.sceneStack.Count >= 2)
            MainSceneItem.UnloadAllUI(true, true);
        PopupManager.close(false);
        traceCheck("MAP", stage.STAGE_IDX, () => TraceUtil.TravelTo(row.STAGE_IDX, () =>
        {
            if (!TraceUtil.BeginTraceMob(row.STAGE_IDX, [row.MOB_IDX], false, false, true))
                return;
            TraceUtil.HuntedFor = achievement;
            MainDataManager.areaNpcMgr?.TellIfAway(row);
        }));
    }

    static void Open(Page page, rk.Stage stage)
    {
        if (page.Mode(stage) is { } mode)
            ModeSlotController.setSelectMode(mode);
        VLTabManager.setTabMenu("MODE_LIST", page.Tab);
        MainSceneItem.OpenOnTop(page.Scene);
        PopupManager.close(false);
    }

    // Calls `go` if the display condition (`content`, `key`) is met and the player agrees to leave his current dungeon
    // or match.
    static void traceCheck(string content, int key, Action go)
    {
        if (DisplayConditionProvider.TellIfLocked(MainDataProvider.getDisplayConditionProvider()?.getInfo(content, key)))
            return;
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is
            {
                FIELD_TYPE: "ID",
                STAGE_TYPE: "NORMAL" or "DUNGEON" or "HERO_DUNGEON" or "RAID" or "HERO_RAID" or "CLASH_ROYAL"
                    or "GUILD_SIEGE" or "SINGLE",
            } && MainUIManager.instance.Alive())
            MainUIManager.instance.ExitStage(go);
        else
            go();
    }
}
