namespace Larkfield;

/// <summary>The category tree for one type of achievement.</summary>
public class AchieveCategoryController : Component
{
    public VLTreeview? SqTreeview;

    /// <summary>The achievement type: "ACHIEVEMENT", "MISSION", or a codex type such as "COLLECTION_F".</summary>
    public string AchieveType = "";
    bool started;

    static QuestDataManager Manager => MainDataManager.getQuestDataManager()!;
    static AchievementProvider Goals => MainDataProvider.getAchievementProvider()!;

    protected override void OnStarted()
    {
        if (SqTreeview.Alive())
            Build(SqTreeview);
        started = true;
        RenewMissions();
    }

    protected override void OnEnabled()
    {
        if (!started)
            return;
        checkFirstList();
        RenewMissions();
    }

    void RenewMissions()
    {
        if (AchieveType == "MISSION")
            Manager.UpdateResetMission(null);
    }

    void Build(VLTreeview tree)
    {
        if (VLTreeview.getFirst() == 0)
            setFirstList();
        var nodes = new Dictionary<long, List<rk.TreeviewNode>> { [0] = [] };
        foreach (var category in Categories())
        {
            nodes[0].Add(tree.getNewNode(category.CATEGORY_IDX, category.CATEGORY_NAME ?? "", category));
            foreach (var sub in Goals.getSubCateAchieveList(category.CATEGORY_IDX).OrderByDescending(row => row.SORT_IDX))
                VLUtil.AddDicList(nodes, category.CATEGORY_IDX,
                    tree.getNewNode(category.CATEGORY_IDX, sub.SUB_CATEGORY_IDX, sub.SUB_CATEGORY_NAME ?? "", sub));
        }
        if (!tree.setMultiDepthTreeview(nodes))
            tree.setFirst();
        VLTreeview.setFirst(0);
    }

    IEnumerable<rk.Achievement> Categories() => AchieveType switch
    {
        "ACHIEVEMENT" or "MISSION" => Manager.getAchievMainCateListByType(AchieveType),
        _ => Manager.getCollectionCateList(AchieveType).OrderBy(row => row.SORT_IDX),
    };

    /// <summary>Selects the current category again, so that the page redraws its lists.</summary>
    public void checkFirstList()
    {
        if (Manager.getSelectedAchieve() is not { } selected || selected.TYPE != AchieveType)
            return;
        Manager.IS_ACHIEVE_ALL = true;
        Manager.setSelectedAchieve(selected, "");
        VLUtil.Invoke2(this, () =>
        {
            if (!Object.ActiveInHierarchy && ReferenceEquals(Manager.getSelectedAchieve(), selected))
                Manager.removeSelectedAchieve();
        }, 1, "");
    }

    void setFirstList()
    {
        Manager.IS_ACHIEVE_ALL = true;
        if (Manager.getSelectedAchieve() is { } selected && selected.TYPE == AchieveType)
        {
            Manager.setSelectedAchieve(selected, "");
            VLTreeview.setFirst(selected.SUB_CATEGORY_IDX);
            return;
        }
        Manager.setSelectedAchieve(null, AchieveType);
        if (FirstNode() is var first and not 0)
            VLTreeview.setFirst(first);
    }

    int FirstNode()
    {
        switch (AchieveType)
        {
            case "ACHIEVEMENT":
                return Categories().FirstOrDefault()?.SUB_CATEGORY_IDX ?? 0;
            case "MISSION":
                return Categories().FirstOrDefault()?.CATEGORY_IDX ?? 0;
            case "COLLECTION_F":
                var here = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0;
                return Goals.hasCollectionStage(here) ? here : Categories().FirstOrDefault()?.SUB_CATEGORY_IDX ?? 0;
            default:
                return 0;
        }
    }
}

/// <summary>Button of the category tree. It selects the row to which it belongs. Without a row, it opens the page for
/// `type_key`: achievements, missions or a part of the codex.</summary>
public class AchieveCateOnClickEventHandler : Component
{
    public string type_key = "";
    public VLTreeview? categoryTab;

    protected override void OnStarted() => Object.GetOrAddComponent<EventTrigger>().onClick.Add(AchieveClick);

    public void AchieveClick()
    {
        var manager = MainDataManager.getQuestDataManager()!;
        if (GetComponentAbove<Table>() is { } table)
            table.Reposition();
        manager.IS_ACHIEVE_ALL = true;
        if (GetComponent<DataMapper>() is { } mapper)
        {
            manager.setSelectedAchieve(mapper.getData<rk.Achievement>(), "");
            return;
        }
        manager.removeSelectedAchieve();
        var goals = MainDataProvider.getAchievementProvider()!;
        rk.Achievement? here = null;
        var (group, tab, first) = ("COLLECTION", type_key, 0L);
        switch (type_key)
        {
            case "ACHIEVEMENT":
                (group, tab, first) = ("QUEST", "Achieve", goals.getFirstSubCateIdx(type_key));
                break;
            case "MISSION":
                (group, tab, first) = ("QUEST", "Mission", manager.getMissionCateList().FirstOrDefault()?.CATEGORY_IDX ?? 0);
                break;
            case "COLLECTION_F" when VLTreeview.getFirst() != 0:
                first = VLTreeview.getFirst();
                break;
            case "COLLECTION_F":
                here = goals.getCollectionStage(MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0);
                first = here?.SUB_CATEGORY_IDX is > 0 and var stage ? stage : goals.getFirstSubCateIdx(type_key);
                break;
            default:
                first = goals.getFirstSubCateIdx(type_key);
                break;
        }
        if (first != 0 && tab != "")
        {
            if (!categoryTab.Alive())   // Otherwise, the tab is already open.
                VLTabManager.setTabMenu(group, tab);
            VLTreeview.setFirst(first);
        }
        manager.setSelectedAchieve(here, type_key);
        if (categoryTab.Alive())
            categoryTab.setFirst();
    }
}
