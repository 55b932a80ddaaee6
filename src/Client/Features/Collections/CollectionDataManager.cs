using RC;

namespace Larkfield;

/// <summary>The main hero's item codex: the items that he has found, and the collections whose reward he has
/// taken.</summary>
public class CollectionDataManager : DataManager
{
    const string Counter = "COLLECTION_C_CNT", ItemType = "ITEM";

    public event EventManager.VoidDelegate? onSelectCollection, onUpdateCollection;

    rk.Collection? select_collection;
    List<rk.UserCollectionSummary> userCollectSummary_list = [];
    Dictionary<int, rk.UserCollectionSummary> userCollectSummmary_dic = [];
    Dictionary<int, rk.UserCollection> userCollect_dic = [];
    List<rk.Collection>? allCollectionList, doneCollectionList, rewardDoneCollectionList;

    public override Type getDataType() => typeof(rk.Collection);

    /// <summary>Loads the player's codex: the items found and the rewards received. The login continues only if all
    /// requests succeed.</summary>
    public override void InitUser() => loadUserCollectionSummary(
        () => loadUserCollection(() => InitDoneCollectList(false, base.InitUser), true), true);

    // --- Loading the player's collections and finding the completed ones

    public void loadUserCollectionSummary(Action? cb, bool is_first_request)
        => quest.get_user_collection_summary(Server, is_first_request,
            OnReply<quest.get_user_collection_summary_res>(reply =>
            {
                userCollectSummary_list = [.. reply.list ?? []];
                userCollectSummmary_dic = [];
                foreach (var found in userCollectSummary_list)
                    userCollectSummmary_dic[found.COLLECT_IDX] = found;
                cb?.Invoke();
            }));

    public void loadUserCollection(Action? cb, bool is_first_request)
        => quest.get_user_collection(Server, is_first_request, OnReply<quest.get_user_collection_res>(reply =>
        {
            userCollect_dic = [];
            foreach (var rewarded in reply.list ?? [])
                userCollect_dic[rewarded.COLLECTION_IDX] = rewarded;
            cb?.Invoke();
        }));

    public void InitDoneCollectList(bool isNewAccount, Action? cb)
    {
        (doneCollectionList, rewardDoneCollectionList) = ([], []);
        if (isNewAccount)
            return;
        if (LoadRows() is { } rows)
            foreach (var row in rows.Where(row => row.COLLECT_ITEM_LIST is { Count: > 0 }))
                ListOf(row.REWARD_STATUS)?.Add(row);
        Count();
        onUpdateCollection.Raise();   // the main hero may have changed, and each hero has his own collections
        cb?.Invoke();
    }

    // Loads the main hero's collections and fetches their items in a single query.
    List<rk.Collection>? LoadRows()
    {
        allCollectionList = MainDataProvider.getCollectionProvider()?.getCollectionListAllByType(ItemType);
        if (allCollectionList is not { } rows)
            return null;
        var items = (MainDataProvider.getItemProvider()?.getItemListByIdx(rows.SelectMany(row => row.ITEM_IDX_LIST).Distinct()) ?? [])
            .ToDictionary(item => item.ITEM_IDX);
        foreach (var row in rows)
            row.COLLECT_ITEM_LIST = [.. row.ITEM_IDX_LIST.Where(items.ContainsKey).Select(idx => items[idx])];
        return rows;
    }

    List<rk.Collection>? ListOf(string status)
        => status switch { "DONE" => doneCollectionList ??= [], "REWARD_DONE" => rewardDoneCollectionList ??= [], _ => null };

    void Count() => CountChecker.setCount(Counter, doneCollectionList?.Count(row => row.TYPE == ItemType) ?? 0);

    // --- Queries for the screens

    public bool getCollectItemFlag(int item_idx) => userCollectSummmary_dic.ContainsKey(item_idx);
    public bool getUserCollectionFlag(int collection_idx) => userCollect_dic.ContainsKey(collection_idx);
    public List<rk.Collection>? getDoneCollectionList() => doneCollectionList;
    public List<rk.Collection>? getRewardDoneCollectionList() => rewardDoneCollectionList;

    public rk.Collection? SELECT_COLLECTION
    {
        get => select_collection;
        set
        {
            select_collection = value;
            onSelectCollection.Raise();
        }
    }

    /// <summary>The collections of the sub-category that is selected in the codex. Without a selection, those of the
    /// first sub-category.</summary>
    public List<rk.Collection>? getCollectionListByType(string type_key) => MainDataProvider.getCollectionProvider()
        ?.getCollectionListByType(type_key, select_collection?.CATEGORY_IDX ?? 0, select_collection?.SUB_CATEGORY_IDX ?? 0);

    /// <summary>Opens the codex at the collection that the item belongs to.</summary>
    public void MoveCollectionUI(int item_idx)
    {
        var place = LoadRows()?.Find(row => row.COLLECT_ITEM_LIST!.Exists(item => item.ITEM_IDX == item_idx));
        if (place != null)
            SELECT_COLLECTION = place;
        OpenCodex("COLLECTION_C", place?.SUB_CATEGORY_IDX ?? 0);
    }

    /// <summary>Opens the codex with the node `subCategory` of the category tree expanded; 0 keeps the tree's
    /// default.</summary>
    internal static void OpenCodex(string tab, int subCategory)
    {
        VLTabManager.setTabMenu("COLLECTION", tab);
        if (subCategory != 0)
            VLTreeview.setFirst(subCategory);
        MainSceneItem.LoadScenes("UI_Collection", true, null, true);
    }

    // --- Newly found items, and rewards for complete collections

    /// <summary>Adds a newly found item to the player's codex. `collect_msg` is the item's record as JSON.</summary>
    public void UpdateCollectionSummary(string? collect_msg)
    {
        if (string.IsNullOrEmpty(collect_msg)
            || VLJson.ToObject<rk.UserCollectionSummary?>(collect_msg) is not { COLLECT_IDX: > 0 } found)
            return;
        var known = userCollectSummary_list.FindIndex(record => record.COLLECT_IDX == found.COLLECT_IDX);
        if (known < 0)
            userCollectSummary_list.Add(found);
        else
            userCollectSummary_list[known] = found;
        userCollectSummmary_dic[found.COLLECT_IDX] = found;
        CollectionRedIconUpdate(found.COLLECT_IDX);
    }

    /// <summary>Updates the player's collections after he has found an item, and tells him about one that has changed,
    /// preferably a completed one.</summary>
    public void CollectionRedIconUpdate(int item_idx)
    {
        rk.Collection? changed = null;
        foreach (var row in allCollectionList ?? LoadRows() ?? [])
        {
            if (row.COLLECT_ITEM_LIST?.Exists(item => item.ITEM_IDX == item_idx) != true)
                continue;
            var status = row.REWARD_STATUS;
            if (ListOf(status) is not { } list)
                continue;
            if (!list.Exists(listed => listed.COLLECTION_IDX == row.COLLECTION_IDX))
            {
                list.Add(row);
                if (changed == null || status == "DONE" && changed.REWARD_STATUS != "DONE")
                    changed = row;
            }
        }
        if (changed == null || MainDataProvider.getDisplayConditionProvider()?.getInfo("SKIN_COLLECTION", 0) is { IS_OPEN: false })
            return;
        var toast = PopupManager.ToastAlert("", "CollectItemDoneToast", 2, false, noDuplicate: true);
        if (toast.Alive() && toast.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(changed);
        Count();
        onUpdateCollection.Raise();
    }

    public void ReceiveCollectionReward(int collection_idx, Action? cb)
    {
        MainDataManager.StartLoading(true, false);
        quest.recieve_user_collection_reward(Server, collection_idx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            if (reply is { ret: true, user_collection: { } rewarded })
            {
                userCollect_dic[collection_idx] = rewarded;
                CollectionRedIconUpdate2(collection_idx);
            }
            cb?.Invoke();
        });
    }

    /// <summary>Moves a collection from the list of waiting rewards to the list of received ones.</summary>
    public void CollectionRedIconUpdate2(int collect_idx)
    {
        if (doneCollectionList?.Find(row => row.COLLECTION_IDX == collect_idx) is not { } row)
            return;
        (rewardDoneCollectionList ??= []).Add(row);
        doneCollectionList.Remove(row);
        Count();
        onUpdateCollection.Raise();
    }
}
