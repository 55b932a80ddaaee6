using RC;

namespace Larkfield;

// Synchronizes the items with the server: loads the whole list once, and then only what has changed since the latest
// LAST_AT.
public partial class ItemDataManager
{
    const float RetryDelay = 0.5f, CatchUpDelay = 1;
    const int CatchUpTries = 3;

    readonly Dictionary<long, rk.UserItem> userItemDic = [];

    // The items that the player hasn't seen yet: the ITEM_IDX of stackable items, and the ITEM_SEQ of all others.
    readonly HashSet<long> newItemSeqList = [];

    // The loaded recipes that turn an item into its masterpiece version. The key is "MASTERPIECE_" and the item's id.
    readonly Dictionary<string, rk.Recipe> mprcp_dic = [];
    readonly HashSet<int> mp_hash = [];

    long ts_last_load;
    bool is_doing, isCatchingUp;

    // Whether the items are out of date. The next access to a bag then starts a sync.
    bool inven_update;

    /// <summary>The time stamp of the last change to the items. Lists compare it with that of their last
    /// redraw.</summary>
    public long getItemListTime() => ts_last_load;

    public void setInvenUpdateStatus(bool inven_update) => this.inven_update = inven_update;
    public bool getInvenUpdateStatus() => inven_update;

    public void loadItemListWithOptNoLoading() => loadItemListWithOpt(null, false, false);

    /// <summary>Loads the items, then their options, and then calls `cb`. If either request fails, shows the error and
    /// calls `failed` instead.</summary>
    public void loadItemListWithOpt(Action? cb, bool hero_changed, bool showLoading, Action? failed = null)
    {
        if (hero_changed)
            ts_last_load = ts_opt_last_load = 0;
        loadItemList(LoadOptions, false, showLoading, failed);

        void LoadOptions()
        {
            if (hero_changed)
                // 0 makes the next request load the options of all items. Set it again, because a late reply for the
                // previous hero may have changed it.
                ts_opt_last_load = 0;
            loadItemOptList(cb, showLoading, failed);
        }
    }

    public void loadItemList(Action? cb, bool e_fire, bool showLoading, Action? failed = null)
    {
        if (ts_last_load > 0)
        {
            updateItemList(cb, e_fire, showLoading, failed);
            return;
        }
        item.get_item_list(Server, OnCoveredReply<item.get_item_list_res>(reply =>
        {
            if (reply.list != null)
                ReplaceItems(reply.list);
            if (e_fire)
                TellListChanged();
            cb?.Invoke();
        }, () => SyncFailed(failed), isCovered: showLoading));
    }

    /// <summary>Loads the changes since the last sync. If another request is still running, waits for it
    /// first.</summary>
    public void updateItemList(Action? cb, bool e_fire, bool showLoading, Action? failed = null)
    {
        if (is_doing)
        {
            RetryLater(showLoading, () => updateItemList(cb, e_fire, showLoading, failed));
            return;
        }
        is_doing = true;
        item.get_changed_item_list(Server, ts_last_load, OnCoveredReply<item.get_changed_item_list_res>(reply =>
        {
            if (reply.list == null)
            {
                failed?.Invoke();
                return;
            }
            MergeItems(reply.list);
            if (e_fire)
                TellListChanged();
            MainDataManager.userInfoMgr?.Fire("onResourceINVUpdate");
            cb?.Invoke();
        }, () => SyncFailed(failed), ended: () => is_doing = inven_update = false, isCovered: showLoading));
    }

    // Called when loading the changed items has failed. Tries again in the background, because the items have already
    // changed on the server.
    void SyncFailed(Action? failed)
    {
        if (!isCatchingUp)
            CatchUp(CatchUpTries);
        failed?.Invoke();
    }

    // Retries loading the items, their options and the worn items. Each failure shows an error message, so the number
    // of tries is small.
    void CatchUp(int tries)
    {
        isCatchingUp = tries > 0;
        if (isCatchingUp)
            Later(CatchUpDelay, () => loadItemListWithOpt(LoadWorn, false, false, Retry));

        void LoadWorn() => Heroes?.loadUnitEquipSetList(() => isCatchingUp = false, failed: Retry);
        void Retry() => CatchUp(tries - 1);
    }

    static bool IsInOpenField => MainSceneItem.IsHome() && !PopupManager.IsFieldCovered;

    // Runs a sync again that had to wait for another one. With `showLoading`, the screen or dialog in front stays covered in
    // the meantime. Otherwise a second click could repeat the command whose result is being loaded. The open field isn't
    // covered, because the player may be fighting.
    void RetryLater(bool showLoading, Action sync)
    {
        var isCovered = showLoading && !IsInOpenField;
        if (isCovered)
            MainDataManager.StartLoading(true, false);
        Later(RetryDelay, () =>
        {
            if (isCovered)
                MainDataManager.StartLoading(false, false);
            sync();
        });
    }

    void Later(float delay, Action action)
    {
        if (MainDataManager.instance.Alive() && MainDataManager.itemMgr == this)
            VLUtil.Invoke2(MainDataManager.instance, action, delay, "");
    }

    internal void ReplaceItems(rk.UserItem[] records)
    {
        var list = WithRows(records);
        userItemDic.Clear();
        dicEquipScore.Clear();
        ts_last_load = records.Max(record => (long?)record.LAST_AT) ?? 0;
        foreach (var owned in list)
            userItemDic[owned.ITEM_SEQ] = owned;
        userItemList = list;
        FinishSync(list);
    }

    internal void MergeItems(rk.UserItem[] records)
    {
        var (mainBag, collectionBag) = (MainBag, CollectionBag);
        var known = WithRows(records);
        foreach (var record in known)
        {
            var held = userItemDic.GetValueOrDefault(record.ITEM_SEQ);
            if (record.DELETED == "Y")
            {
                if (held == null)
                    continue;
                userItemList.Remove(held);
                userItemDic.Remove(record.ITEM_SEQ);
                newItemSeqList.Remove(record.STACK_TYPE_FOR_NEW_CHECK);
                continue;
            }
            var hasArrived = held == null
                ? record.INVEN_TYPE == mainBag || record.INVEN_TYPE == collectionBag
                : record.IsStack && held.ITEM_CNT < record.ITEM_CNT;
            if (hasArrived)
                newItemSeqList.Add(record.STACK_TYPE_FOR_NEW_CHECK);
            record.IS_NEW = newItemSeqList.Contains(record.STACK_TYPE_FOR_NEW_CHECK);
            if (held == null)
                userItemList.Add(record);
            else
                userItemList[userItemList.IndexOf(held)] = record;
            userItemDic[record.ITEM_SEQ] = record;
        }
        foreach (var record in records)
            ts_last_load = Math.Max(ts_last_load, record.LAST_AT);
        FinishSync(known.FindAll(record => record.DELETED != "Y"));
    }

    // Links the records to their rows in the item table, and drops records without a row.
    static List<rk.UserItem> WithRows(rk.UserItem[] records)
    {
        var table = MainDataProvider.getItemProvider();
        return table?.setItem([.. records.Where(record => table.IsExists(record.ITEM_IDX))]) ?? [];
    }

    void FinishSync(List<rk.UserItem> received)
    {
        MatchRecipes(received);
        makeInvenSlot();
        // An item's score includes the crystals in it, which may arrive after the item. So calculate the scores only
        // now, when everything has arrived.
        received.ForEach(owned => dicEquipScore.Remove(owned.ITEM_SEQ));
        received.ForEach(UpdateEquipScore);
        ResetBestEquip();
    }

    void MatchRecipes(List<rk.UserItem> received)
    {
        if (received.Count == 0 || MainDataProvider.getRecipeProvider() is not { } recipes)
            return;
        var rows = received.Select(owned => owned.ITEM!).Distinct().ToList();
        var unseen = rows.Where(row => row.IS_EQUIP_ITEM && mp_hash.Add(row.ITEM_IDX)).Select(row => row.ITEM_IDX).ToList();
        foreach (var (key, recipe) in recipes.getMasterPieceRecipeCheck(unseen))
            mprcp_dic.TryAdd(key, recipe);
        var tiers = recipes.getTierRecipeCheck(
            rows.Where(row => row.AVAIL_TIERUP == "Y").Select(row => row.ITEM_TIER_GROUP_IDX).Distinct());
        var fusions = recipes.getFusionRecipeCheck(rows.Where(row => row.AVAIL_FUSION == "Y").Select(row => row.ITEM_IDX));
        foreach (var owned in received)
        {
            owned.setTabType();
            owned.MASTER_RECIPE = mprcp_dic.GetValueOrDefault($"MASTERPIECE_{owned.ITEM_IDX}");
            owned.TIER_UP_RECIPE = tiers.GetValueOrDefault($"TIER_{owned.ITEM!.ITEM_TIER_GROUP_IDX}_{owned.TIER}");
            owned.FUSION_RECIPE = fusions.GetValueOrDefault($"FUSION_{owned.ITEM_IDX}_{owned.FUSION_LV}");
        }
    }

    /// <summary>Removes the "new" marks from the items of the tabs that the player has opened.</summary>
    public void UpdateItemListToOld(List<string> OpenedTabList)
    {
        foreach (var owned in userItemList)
            if (owned.IS_NEW && owned.ContainsTab(OpenedTabList))
                owned.IS_NEW = false;
        newItemSeqList.Clear();
    }

    /// <summary>Loads an item and its options, but doesn't add the item to the player's list of items.</summary>
    public void loadUserItemBySeq(long item_seq, Action<rk.UserItem>? cb)
        => item.get_user_item_by_item_seq(Server, item_seq, OnReply<item.get_user_item_by_item_seq_res>(reply =>
        {
            if (reply.userItem is not { ITEM_SEQ: not 0 } found)
            {
                Log.Warning("NO ITEM");
                return;
            }
            // This reply contains the options of only one item, so the time of the last sync must stay unchanged.
            // Otherwise, the next sync would miss changes to other items.
            foreach (var option in reply.userItemOpt ?? [])
                FileOption(option);
            cb?.Invoke(found);
        }));

    public void loadItemByHero(int hero_idx, Action<List<rk.UserItem>>? cb) => item.get_equip_items_by_hero(Server, hero_idx,
        OnReply<item.get_equip_items_by_hero_res>(reply => cb?.Invoke([.. reply.list ?? []])));
}
