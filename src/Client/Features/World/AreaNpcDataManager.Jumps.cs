namespace Larkfield;

// Opens the screen from which a stage can be entered.
public partial class AreaNpcDataManager
{
    const string ModeTabs = "MODE_LIST";

    readonly List<string?> type_mode = ["RAID", "HERO_RAID", "DUNGEON", "HERO_DUNGEON", "ANCIENT"];
    readonly List<string?> type_chg = ["EXPDUNGEON", "GOLDDUNGEON", "WEEKDUNGEON", "INFINITE", "ESCORT2"];

    static readonly string[] leftBeforeJump =
        ["NORMAL", "DUNGEON", "HERO_DUNGEON", "RAID", "HERO_RAID", "CLASH_ROYAL", "GUILD_SIEGE", "SINGLE", "ANCIENT"];

    public void MoveUI(rk.Stage? stage)
    {
        Log.Info("### MoveUI");
        if (stage is null or { STAGE_IDX: 0 })
            Log.Error("stage is null");
        else if (type_mode.Contains(stage.STAGE_TYPE))
            MoveToMode(stage);
        else if (type_chg.Contains(stage.STAGE_TYPE))
            MoveToChallenge(stage);
        else
            Log.Error("not in list : " + stage.STAGE_TYPE);
    }

    public void MoveToMode(rk.Stage stage)
    {
        if (ModeTabOf(stage) is not { } tab || TellIfLocked(stage.STAGE_TYPE, 0))
            return;
        if (stage.RAID_INFO is { RAID_IDX: not 0 } raid)
            ModeSlotController.setSelectMode(new(raid.MODE_TYPE, raid.RAID_IDX, raid.TYPE));
        else if (stage.DUNGEON_INFO is { DUNGEON_IDX: not 0 } dungeon)
            ModeSlotController.setSelectMode(new(dungeon.MODE_TYPE, dungeon.DUNGEON_IDX, dungeon.TYPE));
        VLTabManager.setTabMenu(ModeTabs, tab);
        MainSceneItem.OpenOnTop("UI_Raid");
    }

    // Returns the tab for a stage's mode: empty if it has none, or null if the mode's table row is missing.
    static string? ModeTabOf(rk.Stage stage)
    {
        if (stage.STAGE_TYPE is "RAID" or "HERO_RAID")
        {
            if (MainDataProvider.getRaidProvider()?.getStageRaidInfo(stage.STAGE_IDX) is { } raid)
                return "RAID_" + raid.TYPE;
            Log.Error("No Raid Info");
            return null;
        }
        if (stage.STAGE_TYPE is not ("DUNGEON" or "HERO_DUNGEON" or "ANCIENT"))
            return "";
        var dungeons = MainDataProvider.getDungeonProvider();
        if ((dungeons?.getStageDungeonInfo(stage.STAGE_IDX)
            ?? dungeons?.getStageDungeonInfo(stage.BASE_STAGE_IDX)) is { } dungeon)
            return "DUNGEON_" + dungeon.TYPE;
        Log.Error("No Dungeon Info");
        return null;
    }

    public void MoveToChallenge(rk.Stage stage)
    {
        if (TellIfLocked(stage.STAGE_TYPE, 0))
            return;
        ChallengeInfoController2.SELECTED_CHALLENGE = MainDataProvider.getChallengeProvider()?.getInfoByStageIdx(stage.STAGE_IDX);
        VLTabManager.setTabMenu(ModeTabs, stage.STAGE_TYPE switch
        {
            "WEEKDUNGEON" => "WEEK_DUNGEON",
            "ESCORT2" => "ITEMDUNGEON",
            var type => type ?? "",
        });
        MainSceneItem.OpenOnTop("UI_Challenge2");
    }

    /// <summary>Runs `callback` unless a menu, map or mode is still locked. `type` and `key` identify it, for example
    /// "MAP" and the index of a stage. `stage` is ignored.</summary>
    public void Check(rk.Stage? stage, string type, int key, Action? callback)
    {
        if (!TellIfLocked(type, key))
            LeaveInstanceFirst(leftBeforeJump, callback);
    }

    /// <summary>Shows the player why a feature is locked. Returns false if it is open, or if there is no text to show.
    /// `type` and `key` identify the feature's display condition.</summary>
    internal static bool TellIfLocked(string? type, int key)
        => DisplayConditionProvider.TellIfLocked(MainDataProvider.getDisplayConditionProvider()?.getInfo(type, key));

    /// <summary>If the player is in a stage of one of these types, asks whether he wants to leave it, and runs `then`
    /// if he agrees. Otherwise runs `then` immediately.</summary>
    internal void LeaveInstanceFirst(string[] stageTypes, Action? then)
    {
        if (IsIDStage() && stageTypes.Contains(curStage!.STAGE_TYPE))
            MainUIManager.instance.OrNull()?.ExitStage(then);
        else
            then?.Invoke();
    }
}
