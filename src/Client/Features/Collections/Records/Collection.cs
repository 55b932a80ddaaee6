using Larkfield;

namespace rk;

// Display properties of a collection, a set of items that the player must find to get a reward.
public partial class Collection
{
    const string ItemType = "ITEM";

    List<int>? item_idx_list;
    List<Item>? collect_item_list;

    // The hero and level that the cached values belong to. Each hero has a separate codex, and rewards depend on the
    // level.
    (int Hero, int Level) cachedFor;

    static CollectionDataManager? Manager => MainDataManager.getCollectionDataManager();
    static CollectionProvider? Table => MainDataProvider.getCollectionProvider();

    void DropStaleCaches()
    {
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT;
        if (cachedFor == (hero?.HERO_IDX ?? 0, hero?.LEVEL ?? 0))
            return;
        cachedFor = (hero?.HERO_IDX ?? 0, hero?.LEVEL ?? 0);
        (reward_list, main_list, main_total_cnt, sub_total_cnt) = (null, null, 0, 0);
    }

    // --- The items that the player must find to complete the collection

    public List<int> ITEM_IDX_LIST => item_idx_list ??= [.. COL_ITEM_IDX_LIST ?? []];
    public List<Item>? COLLECT_ITEM_LIST
    {
        get => collect_item_list ??= MainDataProvider.getItemProvider()?.getItemListByIdx(ITEM_IDX_LIST);
        set => collect_item_list = value;
    }

    public Item? ITEM_01 => At(0);
    public Item? ITEM_02 => At(1);
    public Item? ITEM_03 => At(2);
    public Item? ITEM_04 => At(3);
    public Item? ITEM_05 => At(4);
    public Item? ITEM_06 => At(5);
    public Item? ITEM_07 => At(6);
    public Item? ITEM_08 => At(7);

    Item? At(int place) => COLLECT_ITEM_LIST?.ElementAtOrDefault(place);

    // --- Status and reward

    /// <summary>"OPEN" while items are missing, "DONE" when complete, and "REWARD_DONE" after the reward was
    /// taken.</summary>
    public string REWARD_STATUS => (COLLECT_ITEM_LIST ?? []).Exists(item => !item.IS_COLLECTED_ITEM) ? "OPEN"
        : Manager?.getUserCollectionFlag(COLLECTION_IDX) == true ? "REWARD_DONE" : "DONE";

    public List<Reward> COLLECTION_REWARD_LIST
    {
        get
        {
            DropStaleCaches();
            return reward_list ??= MainDataProvider.getRewardProvider() is not { } table ? []
                : [.. table.getList("COLLECTION", $"{COLLECTION_IDX}").OrderBy(reward => reward.ACHIEVE_REWARD_SORT_IDX)
                    .Select(reward => table.GetCalcedReward(reward)!)];
        }
    }

    // --- The order in which lists show the collections

    public Item? SORT_ITEM { get => field ??= COLLECT_ITEM_LIST?.FirstOrDefault(); set; }

    /// <summary>The sort key of a collection, made of the type and the grade of its first item.</summary>
    public int SORT_IDX => SORT_ITEM is not { } first ? 0 : first.GRADE + first.ITEM_TYPE switch
    {
        "PET" => 200,
        "RIDE" => 300,
        { } type when type.StartsWith("SKIN_", StringComparison.Ordinal) => 100,
        _ => 0,
    };

    /// <summary>The sort key for lists: collections with an available reward come first, those with a received reward
    /// last.</summary>
    public int DRAW_SORT_IDX => SORT_BASE_IDX + REWARD_STATUS switch
    {
        "DONE" => 100_000,
        "OPEN" => 200_000,
        "REWARD_DONE" => 300_000,
        _ => 0,
    };

    // --- The category and subcategory of this collection, and the player's progress in them

    public string CATEGORY_NAME_DP
    {
        get
        {
            DropStaleCaches();
            if (main_total_cnt == 0)
                main_total_cnt = (main_list = Table?.getSubCateCollectionList(CATEGORY_IDX))?.Count ?? 0;
            return Texts.Fill("{0} ({1} / {2})", CATEGORY_NAME,
                main_list?.Count(row => main_complete(row.SUB_CATEGORY_IDX)) ?? 0, main_total_cnt);
        }
    }

    public bool main_complete(int sub_category_idx)
        => Table?.getCollectionListByType(ItemType, CATEGORY_IDX, sub_category_idx) is { Count: > 0 } collections
            && collections.TrueForAll(row => Manager?.getUserCollectionFlag(row.COLLECTION_IDX) == true);

    public string SUB_CATEGORY_NAME_DP
    {
        get
        {
            DropStaleCaches();
            if (sub_total_cnt == 0)
                sub_total_cnt = Table?.getCollectionListCntByType(ItemType, CATEGORY_IDX, SUB_CATEGORY_IDX) ?? 0;
            return Texts.Fill("{0}\n({1} / {2})", SUB_CATEGORY_NAME,
                Manager?.getRewardDoneCollectionList()?.Count(IsBesideThis) ?? 0, sub_total_cnt);
        }
    }

    bool IsBesideThis(Collection row) => (row.CATEGORY_IDX, row.SUB_CATEGORY_IDX) == (CATEGORY_IDX, SUB_CATEGORY_IDX);

    public string CATEGORY_NEW_DP => HasReward(row => row.CATEGORY_IDX == CATEGORY_IDX);
    public string SUB_CATEGORY_NEW_DP => HasReward(IsBesideThis);

    static string HasReward(Predicate<Collection> isHere)
        => MainDataProvider.getDisplayConditionProvider()?.getInfo("SKIN_COLLECTION", 0) is not { IS_OPEN: false }
            && Manager?.getDoneCollectionList()?.Exists(isHere) == true ? "Y" : "N";
}
