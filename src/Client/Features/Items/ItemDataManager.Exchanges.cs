namespace Larkfield;

// Events in which the player exchanges items for rewards, and how often he has already done so.
public partial class ItemDataManager
{
    readonly Dictionary<string, List<rk.UserEventItemChange>?> itemChangeEventListDic = [];
    internal readonly Dictionary<int, int> itemChangeEventCountDic = [];
    List<rk.UserEventItemChange>? userItemChangeEventList;

    public bool IsAddEventChangeItem, IsEventOn;

    /// <summary>Stores the player's progress in events that trade items for rewards. `str` is the key of a special
    /// event, or empty for all others.</summary>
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

    /// <summary>Returns the player's progress in all events that trade items for rewards, or null if none has been
    /// loaded yet.</summary>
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
