namespace Larkfield;

/// <summary>An entry of the level-up guide. Its button takes the player to the content it shows.</summary>
public class LevelUpGuideController : Component
{
    public DataMapper? dm;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();

    T? Shown<T>(string missing) where T : class
    {
        if (!dm.Alive())
            Log.Error("No Data Mapper");
        else if (dm.getData<T>() is { } shown)
            return shown;
        else
            Log.Error(missing);
        return null;
    }

    public void MoveDungeon()
    {
        if (Shown<rk.Mode>("No Mode") is not { MODE_TYPE: "DUNGEON" or "RAID" } mode)
            return;
        if (mode.MODE_TYPE == "DUNGEON")
        {
            if (MainDataProvider.getDungeonProvider()?.getInfo(mode.MODE_IDX) is { DUNGEON_IDX: not 0 } dungeon)
                ModeSlotController.setSelectMode(new(dungeon.MODE_TYPE, dungeon.DUNGEON_IDX, dungeon.TYPE));
        }
        else if (MainDataProvider.getRaidProvider()?.getInfo(mode.MODE_IDX) is { RAID_IDX: not 0 } raid)
        {
            ModeSlotController.setSelectMode(new(raid.MODE_TYPE, raid.RAID_IDX, raid.TYPE));
        }
        Open("UI_Raid", mode.MODE_TYPE + "_NORMAL");
    }

    public void MoveChallenge()
    {
        if (Shown<rk.Challenge>("No Challenge") is
            { CHALLENGE_TYPE: "SINGLE" or "WEEK_DUNGEON" or "EXPDUNGEON" or "GOLDDUNGEON" or "ITEMDUNGEON" } challenge)
            Open("UI_Challenge2", challenge.CHALLENGE_TYPE);
    }

    static void Open(string scene, string tab)
    {
        PopupManager.close(isAll: true);   // also closes the hero's card, from which the guide was opened
        VLTabManager.setTabMenu("MODE_LIST", tab);
        MainSceneItem.OpenOnTop(scene);
    }

    public void TraceMob()
    {
        if (Shown<rk.StageMonster>("No StageMonster") is { } monster)
            MainDataProvider.getStageMonsterProvider()?.MobTraceHelper(monster, PopupManager.CloserOfAll());
    }

    /// <summary>Moves the hero to the NPC or board that gives the quest, which isn't always in the stage of the
    /// quest.</summary>
    public void DoRepeatQuest()
    {
        if (Shown<rk.Quest>("No Quest") is { } quest && MainDataProvider.getNpcProvider()?.getInfo(quest.NPC_IDX) is { } giver)
            PopupManager.showConfirmPopup("바로가기", "해당 지역으로 이동하시겠습니까?", () => NpcVisit.BeginAtNearestPlace(giver));
    }
}
