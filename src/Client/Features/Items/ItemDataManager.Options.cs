using RC;

namespace Larkfield;

// The sockets and random options of the owned items, and the equip scores that include them.
public partial class ItemDataManager
{
    // Sockets and random options by the ITEM_SEQ of their item.
    readonly Dictionary<long, List<rk.UserItemOpt>> item_opt_list_dic = [], item_rand_opt_list_dic = [];

    // The same sockets and random options by their id, OPT_SEQ.
    readonly Dictionary<long, rk.UserItemOpt> item_opt_dic = [];

    readonly Dictionary<long, int> dicEquipScore = [];
    long ts_opt_last_load;
    bool is_opt_doing;

    /// <summary>Returns an item's sockets, or null if it has none. The list is the manager's own, not a copy.</summary>
    public List<rk.UserItemOpt>? getItemOptionList(long item_seq) => item_opt_list_dic.GetValueOrDefault(item_seq);
    public List<rk.UserItemOpt>? getItemRandomOptionList(long item_seq) => item_rand_opt_list_dic.GetValueOrDefault(item_seq);
    public rk.UserItemOpt? getUserItemOpt(long opt_seq) => item_opt_dic.GetValueOrDefault(opt_seq);

    public void loadItemOptList(Action? cb, bool showLoading, Action? failed = null)
    {
        if (ts_opt_last_load > 0)
        {
            updateItemOptList(cb, showLoading, failed);
            return;
        }
        item.get_item_opt_list(Server, OnCoveredReply<item.get_item_opt_list_res>(reply =>
        {
            if (reply.list != null)
            {
                item_opt_list_dic.Clear();
                item_rand_opt_list_dic.Clear();
                item_opt_dic.Clear();
            }
            MergeOptions(reply.list ?? [], cb);
        }, () => SyncFailed(failed), isCovered: showLoading));
    }

    public void updateItemOptList(Action? cb, bool showLoading, Action? failed = null)
    {
        if (is_opt_doing)
        {
            RetryLater(showLoading, () => updateItemOptList(cb, showLoading, failed));
            return;
        }
        is_opt_doing = true;
        item.get_changed_item_opt_list(Server, ts_opt_last_load, OnCoveredReply<item.get_changed_item_opt_list_res>(reply =>
        {
            if (reply.list == null)
                failed?.Invoke();
            else
                MergeOptions(reply.list, cb);
        }, () => SyncFailed(failed), ended: () => is_opt_doing = false, isCovered: showLoading));
    }

    internal void MergeOptions(rk.UserItemOpt[] records, Action? cb)
    {
        foreach (var option in records)
        {
            FileOption(option);
            ts_opt_last_load = Math.Max(ts_opt_last_load, option.LAST_AT);
        }
        foreach (var option in records)
            if (getUserItemInfo(option.ITEM_SEQ) is { } owner)
            {
                // Discard the item's cached bonus stats, because the server may have changed them.
                owner.ResetRandOption();
                UpdateEquipScore(owner);
            }
        ResetBestEquip();
        cb?.Invoke();
        onItemOptionChanged.Raise();
        TellListChanged();
    }

    // Stores an item's option from the server, or removes it if it was deleted.
    void FileOption(rk.UserItemOpt option)
    {
        var lists = option.SLOT_IDX < 0 ? item_rand_opt_list_dic : item_opt_list_dic;
        if (!lists.TryGetValue(option.ITEM_SEQ, out var list))
            lists[option.ITEM_SEQ] = list = [];
        var at = list.FindIndex(held => held.OPT_SEQ == option.OPT_SEQ);
        if (option.DELETED == "Y")
        {
            item_opt_dic.Remove(option.OPT_SEQ);
            if (at >= 0)
                list.RemoveAt(at);
            return;
        }
        item_opt_dic[option.OPT_SEQ] = option;
        if (at >= 0)
            list[at] = option;
        else
            list.Add(option);
    }

    /// <summary>Returns an owned item's score, including its crystals and random options. Returns `defaultScore` for
    /// other items.</summary>
    public int GetEquipScore(long seq, int defaultScore) => dicEquipScore.GetValueOrDefault(seq, defaultScore);

    internal void UpdateEquipScore(rk.UserItem? owned)
    {
        if (owned is { ITEM_SEQ: not 0 and var seq })
            dicEquipScore[seq] = owned.ITEM_EQUIP_SCORE + ScoreOf(getItemOptionList(seq)) + ScoreOf(getItemRandomOptionList(seq));
    }

    int ScoreOf(List<rk.UserItemOpt>? options) => options == null ? 0 : HeldIn(options).Sum(held => held.ITEM_EQUIP_SCORE_SUM);

    // Returns the items that give another item its bonuses: the crystals in its sockets, and a hidden item for each
    // random bonus.
    IEnumerable<rk.UserItem> HeldIn(List<rk.UserItemOpt>? options)
        => Owned((options ?? []).Select(option => option.OPT_ITEM_SEQ));

    IEnumerable<rk.UserItem> Owned(IEnumerable<long> seqs) => seqs.Select(getUserItemInfo).OfType<rk.UserItem>();
}
