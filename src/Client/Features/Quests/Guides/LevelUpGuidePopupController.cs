using System.Collections;

namespace Larkfield;

/// <summary>Lists sources of experience for the main hero in four tabs. Each tab is redrawn when it is
/// opened.</summary>
public class LevelUpGuidePopupController : Component
{
    public DataMapper? ContentsDM, ConflictDM, RepeatQuestDM, UnitDM;
    public UIGrid? dungeonChallengeGrid, contentsGrid;

    /// <summary>The prefabs for the entries of the list: one for dungeons and raids, the other for
    /// challenges.</summary>
    public string dungeonChildKey = "", challengeChildKey = "";

    // One source of experience: a mode or a challenge.
    sealed record EXP_MODE(int EXP, rk.Mode? mode, rk.Challenge? challenge);

    // The popup opens on the tab with monsters to hunt. If there are none for this level, switches to the dungeon tab.
    protected override void OnCreated()
    {
        if (MainDataManager.getQuestDataManager()?.getLevelupGuideMobList() is { Count: 0 })
            VLTabManager.setTabMenu("LEVEL_UP", "DUNGEON_CHALLENGE");
    }

    protected override void OnEnabled()
    {
        if (MainDataManager.getUnitDataManager()?.MAIN_UNIT is { } hero)
            UnitDM.OrNull()?.setData(hero);
    }

    public void checkChangeTab(string now_tabKey)
    {
        switch (now_tabKey)
        {
            case "DUNGEON_CHALLENGE": DrawDungeonAndChallengeList(); break;
            case "HUNT": DrawHuntList(); break;
            case "REPEAT_QUEST": DrawRepeatList(); break;
            case "CONTENTS": DrawContentsList(); break;
        }
    }

    public void DrawHuntList() => ConflictDM.OrNull()?.setData(new rk.LvUpConflictStage());
    public void DrawRepeatList() => RepeatQuestDM.OrNull()?.setData(new rk.LvUpSubQuest());

    public void DrawDungeonAndChallengeList()
    {
        if (!dungeonChallengeGrid.Alive())
            return;
        VLUtil.DestroyAllChildren(dungeonChallengeGrid);
        StartRoutine(Draw());
    }

    IEnumerator Draw()
    {
        yield return new WaitEndOfFrame();
        yield return new WaitEndOfFrame();
        foreach (var way in Best().OrderByDescending(way => way.EXP))
            DrawSlot(way.mode?.MODE_TYPE ?? way.challenge!.CHALLENGE_TYPE, (object?)way.mode ?? way.challenge!);
        dungeonChallengeGrid!.Reposition();
        VLUtil.ResetPosition(dungeonChallengeGrid);
    }

    // Returns the best sources of experience: at most one dungeon, one raid and one challenge of each type.
    static IEnumerable<EXP_MODE> Best()
    {
        List<EXP_MODE> ways = [];
        if (Highest(MainDataProvider.getDungeonProvider()?.getList(), row => row.TYPE != "HARD" && row.IS_OPEN,
            row => row.ORDER) is { } dungeon)
            ways.Add(new(dungeon.EXP, new(dungeon.MODE_TYPE, dungeon.DUNGEON_IDX, dungeon.TYPE), null));
        if (Highest(MainDataProvider.getRaidProvider()?.getList(), row => row.TYPE != "HARD" && row.IS_OPEN,
            row => row.ORDER) is { } raid)
        {
            var mode = new rk.Mode(raid.MODE_TYPE, raid.RAID_IDX, raid.TYPE);
            ways.Add(new(mode.MODE_EXP, mode, null));
        }
        ways.AddRange((MainDataProvider.getChallengeProvider()?.getLevelUpGuideList() ?? []).Where(IsPlayable)
            .GroupBy(row => row.CHALLENGE_TYPE)
            .Select(kind => kind.OrderByDescending(row => row.DP_ORDER).ThenByDescending(row => row.DIFFICULTY).First())
            .Select(row => new EXP_MODE(row.CHALLENGE_EXP, null, row)));
        return ways.Where(way => way.EXP > 0);
    }

    static T? Highest<T>(IEnumerable<T>? rows, Func<T, bool> isOpen, Func<T, int> order) where T : class
        => (rows ?? []).Where(isOpen).MaxBy(order);

    static bool IsPlayable(rk.Challenge row)
    {
        if (row.USER_TRY_CNT.REMAIN_CNT <= 0 && row.CHARGE_TRY_CNT_INFO.REMAIN_CNT <= 0)
            return false;
        if (row.CHALLENGE_TYPE != "WEEK_DUNGEON")
            return row.ADMISSION;
        return MainDataManager.getDungeonDataManager()?.getChallengeInfo(row.CHALLENGE_SEQ) is { IS_OPEN: true } today
            && TimerUtil.getLeftToResetTime(today.OPEN_AT) <= TimeSpan.Zero
            && TimerUtil.getLeftToResetTime(today.CLOSE_AT) >= TimeSpan.Zero;
    }

    public void DrawSlot(string? key, object value)
    {
        var template = key switch
        {
            "DUNGEON" or "RAID" => dungeonChildKey,
            "SINGLE" or "WEEK_DUNGEON" or "ITEMDUNGEON" or "EXPDUNGEON" or "GOLDDUNGEON" => challengeChildKey,
            _ => null,
        };
        if (template == null)
        {
            Log.Error("Dungeon Type Miss : " + key);
            return;
        }
        var slot = PrefabMananger.SlotInstantiateToParentLocalZero(template, dungeonChallengeGrid!.Transform);
        if (!slot.Alive())
            return;
        slot.SetActive(false);
        slot.GetComponent<DataMapper>().OrNull()?.setDataObject(value);
        slot.SetActive(true);
    }

    public void DrawContentsList()
    {
        ContentsDM.OrNull()?.setData(new rk.LvUpContents());
        if (!contentsGrid.Alive())
            return;
        // Temporarily moves hidden rows out of the grid, so that it lays out the visible ones without gaps.
        var hidden = contentsGrid.Object.Children.Where(row => !row.ActiveInHierarchy).ToList();
        hidden.ForEach(row => row.SetParent(contentsGrid.Object.Parent));
        contentsGrid.Reposition();
        hidden.ForEach(row => row.SetParent(contentsGrid.Object));
    }

    // --- What the popup's buttons do, and the helpers that they share

    static void Say(string? text) => PopupManager.ToastAlert(text, "ToastAlertPopup", 2, false, false);

    static void Go(string scene, params (string Group, string Tab)[] tabs)
    {
        if (scene == CostUtil.StoreScene && CostUtil.TellIfStoreIsClosed())
            return;
        PopupManager.close(isAll: true);
        foreach (var (group, tab) in tabs)
            VLTabManager.setTabMenu(group, tab);
        MainSceneItem.OpenOnTop(scene);
    }

    public void DoExpScroll()
    {
        var contents = new rk.LvUpContents();
        if (!contents.HAVE_GUILD)
            Say("길드에 속해 있어야 합니다.");
        else if (contents.AVAIL_SCROLL_CNT <= 0)
            Say("오늘은 더 이상 구매할 수 없습니다.");
        else
            Go("UI_Store", ("MARKET", "STORE"), ("STORE", "STORE_GUILD_TK"));
    }

    public void DoDailyMission()
    {
        if (DisplayConditionProvider.TellIfLocked(MainDataProvider.getDisplayConditionProvider()?.getInfo("ACHIEVEMENT", 0)))
            return;
        if (new rk.LvUpContents().AVAIL_MISSION_CNT < 1)
            Say("오늘의 미션을 모두 수행했습니다.");
        else
            Go("UI_Quest", ("QUEST", "Mission"));
    }

    public void DoConflictStage()
    {
        if (new rk.LvUpConflictStage().PLAY_POSSIBLE)
            Go("UI_Conflict");
        else
            Say(MainDataProvider.getDisplayConditionProvider()?.getInfo("MAIN_CONFLICT", 0)?.LOCKED_STRING_DP);
    }

    public void DoExpBooster()
    {
        if (new rk.LvUpContents().AVAIL_EXP_BOOSTER_CNT < 1)
            Say("오늘은 더 이상 구매할 수 없습니다.");
        else
            Go("UI_Store", ("MARKET", "STORE"), ("STORE", "STORE_USEITEM"));
    }
}
