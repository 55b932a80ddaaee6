namespace Larkfield;

/// <summary>The category tree of the item codex.</summary>
public class CollectionCategoryController : Component
{
    public VLTreeview? treeview;

    static CollectionDataManager Manager => MainDataManager.getCollectionDataManager()!;

    protected override void OnStarted()
    {
        if (!treeview.Alive() || MainDataProvider.getCollectionProvider() is not { } table)
            return;
        var categories = table.getCateCollectionList();
        if (VLTreeview.getFirst() == 0)
            SetFirst(categories);
        var nodes = new Dictionary<long, List<rk.TreeviewNode>> { [0] = [] };
        foreach (var category in categories)
        {
            nodes[0].Add(treeview.getNewNode(category.CATEGORY_IDX, category.CATEGORY_NAME ?? "", category));
            foreach (var sub in table.getSubCateCollectionList(category.CATEGORY_IDX))
                VLUtil.AddDicList(nodes, category.CATEGORY_IDX,
                    treeview.getNewNode(category.CATEGORY_IDX, sub.SUB_CATEGORY_IDX, sub.SUB_CATEGORY_NAME ?? "", sub));
        }
        if (!treeview.setMultiDepthTreeview(nodes))
            treeview.setFirst();
    }

    static void SetFirst(List<rk.Collection> categories)
    {
        if ((Manager.SELECT_COLLECTION ?? categories.FirstOrDefault()) is { SUB_CATEGORY_IDX: not 0 } first)
            VLTreeview.setFirst(first.SUB_CATEGORY_IDX);
    }

    /// <summary>Clears the selection, so that the codex opens at its first page next time. The manager may already be
    /// gone after a logout.</summary>
    protected override void OnDestroyed()
    {
        if (MainDataManager.getCollectionDataManager() is { } manager)
            manager.SELECT_COLLECTION = null;
        VLTreeview.setFirst(0);
    }
}

/// <summary>Handles the buttons of the codex's tree nodes, slots and reward popup. They act on the data that is bound
/// to their object.</summary>
public class CollectionSlotController : Component
{
    static CollectionDataManager Manager => MainDataManager.getCollectionDataManager()!;

    public void ShowCollectionListByCate()
    {
        if (this.Bound<rk.TreeviewNode>() is { } node)
            Manager.SELECT_COLLECTION = node.DATA_OBJECT as rk.Collection;
    }

    public void ShowCollectionListBySubCate()
    {
        if (GetComponent<DataMapper>().Alive())
            Manager.SELECT_COLLECTION = this.Bound<rk.Collection>();
    }

    public void ReceiveRewardPopupOpen()
    {
        if (this.Bound<rk.Collection>() is not { REWARD_STATUS: "DONE" } row
            || PopupManager.showPopup("CollectItemReceivePopup") is not { } popup || !popup.Alive())
            return;
        popup.Bind(row);
        popup.GetOrAddComponent<PopupConfirmHandler>()
            .setOKNoClose(popup.GetOrAddComponent<CollectionSlotController>().ReceiveCollectReward);
    }

    /// <summary>Requests the reward for the completed collection and closes this popup, even if another one is on top
    /// of it.</summary>
    public void ReceiveCollectReward()
    {
        if (this.Bound<rk.Collection>() is not { } row)
            return;
        PopupManager.close(Object);
        Manager.ReceiveCollectionReward(row.COLLECTION_IDX, null);
    }

    public void ShowItemInfo()
    {
        if (this.Bound<rk.Item>() is { } item && MainDataProvider.getItemProvider()?.getInfo(item.ITEM_IDX) is { } row
            && row.ITEM_CATEGORY2 == "COLLECTION")
            PopupManager.showPopup("ItemProvPopup_C2", isFirst: true).Bind(row);
    }
}

/// <summary>The list of collections in the selected sub-category.</summary>
public class CollectionListController : ListController
{
    public string type_key = "ITEM";

    public override List<object?> getListParam() => [type_key];
}

/// <summary>Shows how much of the codex or of the selected sub-category is complete.</summary>
public class CollectInfoController : Component
{
    const string ItemType = "ITEM";

    public Label? TITLE_LABLE, PROGRESS_VALUE_LABLE;
    public ProgressBar? PROGRESS_BAR;
    public bool IS_TOTAL_TOP_INFO;

    rk.Collection? _collection;
    List<rk.Collection>? top_list;
    int top_total_cnt;

    static CollectionDataManager? Manager => MainDataManager.getCollectionDataManager();
    static CollectionProvider? Table => MainDataProvider.getCollectionProvider();

    protected override void OnStarted()
    {
        if (IS_TOTAL_TOP_INFO)
            TopInfoSet();
        else
            CollectionSet();
    }

    public void CollectionSet()
    {
        _collection = Manager?.SELECT_COLLECTION ?? Table?.getCateCollectionList().FirstOrDefault();
        if (_collection is not { } row)
            return;
        if (TITLE_LABLE.Alive())
            TITLE_LABLE.text = L.T(row.SUB_CATEGORY_NAME) ?? "";
        var total = Table?.getCollectionListByType(ItemType, row.CATEGORY_IDX, row.SUB_CATEGORY_IDX).Count ?? 0;
        var done = Manager?.getRewardDoneCollectionList()
            ?.Count(other => (other.CATEGORY_IDX, other.SUB_CATEGORY_IDX) == (row.CATEGORY_IDX, row.SUB_CATEGORY_IDX)) ?? 0;
        Show(done, total, "{0} / {1}");
    }

    public void TopInfoSet()
    {
        top_list ??= Table?.getCollectionListAllByType(ItemType);
        top_total_cnt = top_list?.Count ?? 0;
        Show(Manager?.getRewardDoneCollectionList()?.Count ?? 0, top_total_cnt, "({0} / {1}) 컬렉션 수집 현황 ({2:F0}%)");
    }

    void Show(int done, int total, string format)
    {
        var ratio = total == 0 ? 0 : (float)done / total;
        if (PROGRESS_VALUE_LABLE.Alive())
            PROGRESS_VALUE_LABLE.text = rk.Texts.Fill(format, done, total, ratio * 100);
        if (PROGRESS_BAR.Alive())
            PROGRESS_BAR.value = ratio;
    }
}

/// <summary>Shows how many regions of the codex the player has completed.</summary>
public class CollectionInfoController : Component
{
    public Label? value_label;
    public ProgressBar? slider;
    public bool IsPopup;
    int total_cnt, reward_done_cnt;

    protected override void OnEnabled() => InitCollectionInfo();

    public void InitCollectionInfo()
    {
        total_cnt = MainDataManager.getQuestDataManager()?.TOP_COLLECTION_COUNT ?? 0;
        RewardDoneCountSet();
        if (!value_label.Alive())
            return;
        var ratio = total_cnt == 0 ? 0 : (float)reward_done_cnt / total_cnt;
        value_label.text = rk.Texts.Fill(IsPopup ? "지역 도감 완성도 ({0}/{1})" : "({0}/{1}) 지역 활성화 ({2:F0}%)",
            reward_done_cnt, total_cnt, ratio * 100);
        if (slider.Alive())
            slider.value = IsPopup ? 0 : ratio;
    }

    public void RewardDoneCountSet() => reward_done_cnt = MainDataManager.getQuestDataManager()?.getCollectionRewardDoneList()
        .Count(record => record.ACHIEVEMENT != null && record.ORDER_BY_SORT_IDX < 0) ?? reward_done_cnt;
}
