namespace Larkfield;

// The player's entries in events that trade items for rewards: those of the general event, and others under their keys.
public partial class ItemDataManager
{
    readonly Dictionary<string, List<rk.UserEventItemChange>?> itemChangeEventListDic = [];
    internal readonly Dictionary<int, int> itemChangeEventCountDic = [];
    List<rk.UserEventItemChange>? userItemChangeEventList;

    public bool IsAddEventChangeItem, IsEventOn;

    /// <summary>Stores the entries of events. A key is filled once; without a key the entries are added to those that
    /// are there.</summary>
    public void InitEventItemChangeInfo(rk.UserWorldSummary[]? wsArr, string? str)
    {
        List<rk.UserEventItemChange>? entries = wsArr is not { Length: > 0 }
            ? null : [.. wsArr.Select(summary => new rk.UserEventItemChange
        {
            EVENT_SEQ = summary.EVENT_INFO?.EVENT_SEQ ?? 0,
            RECEIVE_GOAL = summary.USER_EVENT?.RECEIVE_GOAL ?? 0,
            MAX_GOAL = summary.EVENT_INFO?.MAX_VALUE ?? 0,
            REWARD_LIST = [.. summary.REWARDS ?? []],
        })];
        if (!string.IsNullOrEmpty(str))
            itemChangeEventListDic.TryAdd(str, entries);
        else if (entries != null)
            (userItemChangeEventList ??= []).AddRange(entries);
    }

    public List<rk.UserEventItemChange>? getUserEventItemChangeList(string? strvalue)
        => string.IsNullOrEmpty(strvalue) ? userItemChangeEventList : itemChangeEventListDic.GetValueOrDefault(strvalue);

    /// <summary>All entries; null before any has been loaded.</summary>
    public List<rk.UserEventItemChange>? getAllUserEventItemChangeList()
        => userItemChangeEventList == null && itemChangeEventListDic.Count == 0 ? null
            : [.. userItemChangeEventList ?? [], .. itemChangeEventListDic.Values.SelectMany(entries => entries ?? [])];

    public void updateUserEventItemChange(int event_seq)
    {
        if (userItemChangeEventList?.Find(entry => entry.EVENT_SEQ == event_seq) is { } made)
            made.RECEIVE_GOAL++;
    }

    public int getEventChangeItemCount(int idx) => itemChangeEventCountDic.GetValueOrDefault(idx);

    public void AddEventChangeItem(int idx, int count)
    {
        if (!itemChangeEventCountDic.ContainsKey(idx))
            return;
        itemChangeEventCountDic[idx] += count;
        IsAddEventChangeItem = true;
        onChangeEventItemUpdate.Raise();
    }

    public void resetEventChangeItemCount()
    {
        foreach (var idx in itemChangeEventCountDic.Keys.ToArray())
            itemChangeEventCountDic[idx] = 0;
        IsAddEventChangeItem = false;
        onChangeEventItemUpdate.Raise();
    }

    public bool getEventOnCheck() => IsEventOn;

    public void setEventOnCheck(bool state)
    {
        IsEventOn = state;
        if (!state)
            onChangeEventItemUpdate.Raise();
    }
}
