using RC;

namespace Larkfield;

// Shows the result of a match. Afterwards, for most game modes, reopens the screen on which the player chose the mode.
public partial class MatchDataManager
{
    const string ModeTabs = "MODE_LIST";

    /// <summary>Shows the result. `isStage` is true for a stage against monsters, and false for a PvP match.</summary>
    public void GetResult(bool isStage, int result, string? resultType, string? key, string? reward_msg)
    {
        LeaveScreens();
        var rewards = Read<List<rk.Reward>>(reward_msg) ?? [];
        match.get_result(Server, key, OnReply<match.get_result_res>(reply => Tell(reply.result), () => Tell(null)));

        // Shows the result even without statistics, because the player can only leave the stage with the result's
        // buttons.
        void Tell(string? statistics)
        {
            if (isStage)
            {
                MainDataManager.userInfoMgr?.setLastReward(rewards);
                MainDataManager.userInfoMgr?.resultStage(result, resultType, statistics);
            }
            else
                MainDataManager.pvpMgr?.resultPvp(result, resultType, statistics, rewards);
        }
    }

    public void GetResultAhead(string? key, Action<string?> cb)
    {
        LeaveScreens();
        match.get_result(Server, key, OnReply<match.get_result_res>(reply => cb(reply.result), () => cb(null)));
    }

    /// <summary>Closes the screens that the player has opened since the fight ended. The HUD shows the result, but hears
    /// nothing while a screen covers it.</summary>
    internal static void ReturnToField()
    {
        if (!MainSceneItem.IsHome())
            LeaveScreens();
    }

    static void LeaveScreens()
    {
        PopupManager.close(true);
        MenuChangeChecker.ClearChecker();
        MainSceneItem.ClearOnHome();
        MainSceneItem.UnloadAllUI(false, true);
        UIOnOffManager.SetByTag("SET_NORMAL", true);
    }

    /// <summary>After the next stage has loaded, opens the screen and tab on which the player chose this game
    /// mode.</summary>
    public void ReturnModeLoadUI()
    {
        var (screen, tab) = MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_TYPE switch
        {
            "DUNGEON" => ("UI_Raid", "DUNGEON_NORMAL"),
            "HERO_DUNGEON" => ("UI_Raid", "DUNGEON_HARD"),
            "RAID" => ("UI_Raid", "RAID_NORMAL"),
            "HERO_RAID" => ("UI_Raid", "RAID_HARD"),
            "ANCIENT" => ("UI_Raid", "DUNGEON_ANCIENT"),
            "WEEKDUNGEON" => ("UI_Challenge2", "WEEK_DUNGEON"),
            "ESCORT2" => ("UI_Challenge2", "ITEMDUNGEON"),
            "SINGLE" or "INFINITE" or "EXPDUNGEON" or "GOLDDUNGEON"
                => ("UI_Challenge2", MainDataManager.areaNpcMgr.CURRENT_STAGE.STAGE_TYPE),
            _ => default,
        };
        if (screen == null)
            return;
        VLTabManager.setTabMenu(ModeTabs, tab!);
        LoadingController.SetAfterLoadingScene(screen);
    }

    /// <summary>Clears the match queue if the player has entered the stage of the match.</summary>
    public void CheckMatchedStage(rk.Stage? stage)
    {
        if (stage == null || matchedMode == null)
            return;
        var matchedStage = matchedMode.MODE_TYPE switch
        {
            "RAID" => matchedMode.RAID?.STAGE_IDX,
            "PVP" => matchedMode.PVP?.STAGE_IDX,
            "DUNGEON" => matchedMode.DUNGEON?.STAGE_IDX,
            _ => null,
        };
        if (matchedStage == stage.STAGE_IDX)
            waitings.Clear();
        MatchingPopup = null;
        onWaitingsUpdate.Raise();
    }
}
