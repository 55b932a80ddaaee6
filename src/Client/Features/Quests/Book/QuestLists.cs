namespace Larkfield;

// The lists on the quest screens.

/// <summary>Shows the chapters of one quest type as a tree.</summary>
[UnusedHere]
public class QuestChapterController : Component
{
    public VLTreeview? SqTreeview;
    public string QuestType = "";

    protected override void OnStarted()
    {
        if (!SqTreeview.Alive())
            return;
        var chapters = (MainDataManager.getQuestDataManager()?.getQuestChapterList(QuestType) ?? [])
            // Skip chapter 0, because the tree view uses the number 0 for its root.
            .FindAll(chapter => chapter.CHAPTER_IDX != 0);
        var tree = new Dictionary<long, List<rk.TreeviewNode>>
        {
            [0] = [.. chapters.Select(row => SqTreeview.getNewNode(0, row.CHAPTER_IDX, row.CHAPTER_TITLE ?? "", row))]
        };
        if (SqTreeview.setMultiDepthTreeview(tree))
            return;
        Log.Error("setFirst");
        SqTreeview.setFirst();
    }
}

/// <summary>Lists the quests that have the same type and chapter as the quest shown by `prevDataMapper`.</summary>
[UnusedHere]
public class QuestListController : ListController
{
    public override List<object?> getListParam()
        => prevDataMapper.OrNull()?.getData<rk.Quest>() is { } quest ? [quest.QUEST_TYPE, quest.CHAPTER_IDX] : [];
}

/// <summary>Lists the chapters of the quests with the type `filterValue`. Then selects one of the player's quests of
/// this type, preferably an open one.</summary>
[UnusedHere]
public class QuestChapterListController : ListController
{
    public override void drawList()
    {
        base.drawList();
        if (filterValue != null)
            MainDataManager.getQuestDataManager()?.setQuestSelectedByType(filterValue);
    }
}

[UnusedHere]
public class HeroQuestChapterListController : ListController
{
    public override void drawList()
    {
        base.drawList();
        filterValue = "HERO";
        MainDataManager.getQuestDataManager()?.setQuestSelectedByType(filterValue);
    }
}

[UnusedHere]
public class NpcQuestListController : ListController;

/// <summary>Shows the stats of an item that is a quest reward.</summary>
public class QuestRewardItemController : Component
{
    [State] public rk.Item? item;

    protected override void OnEnabled()
    {
        if (GetComponentAbove<DataMapper>().OrNull()?.getData<rk.Reward>() is not { REWARD_TYPE: "ITEM" } reward)
            return;
        item = MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE);
        if (item is not { ITEM_IDX: not 0 })
            Log.Error($"CRASHED : REWARD IS NONE : REWARD_SEQ[{reward.REWARD_SEQ}]");
        else if (item.ITEM_OPTION_LIST is { Length: > 0 } options)
            GetComponent<ItemCrystalListController>().OrNull()?.drawCrystal(options);
    }
}

/// <summary>A banner with a quest's title. It removes itself after `delayTime` seconds.</summary>
[UnusedHere]
public class QuestTitleController : Component
{
    public float delayTime = 3;

    protected override void OnEnabled() => VLUtil.Invoke2(this, Object.Destroy, delayTime, "");
}

/// <summary>Registers this slot with the quest list above it, so that the list can scroll to the slot.</summary>
[UnusedHere]
public class QeustGridPosController : Component
{
    protected override void OnStarted() => GetComponentAbove<QuestFocusListController>().OrNull()?.AddQuestSlot(Object);
}
